export { IncidentPage } from './IncidentPage';
export { useIncidentStore } from './incidentStore';
export { MonitorPage } from './MonitorPage';
export { productionErrorReports } from './productionErrorReports';
export { projectHealthSchedule } from './projectHealthSchedule';
export { projectNotifications } from './projectNotifications';
