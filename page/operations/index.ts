export { DashboardPage } from './DashboardPage';
export { DeployPage } from './DeployPage';
export { deploymentReports } from './deploymentReports';
export { WorkflowBanner } from './WorkflowBanner';
export { WorkflowToggle } from './WorkflowToggle';
export { useWorkflowControlStore } from './workflowControlStore';
