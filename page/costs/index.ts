export { formatCostDollars } from './amounts';
export { CostPage } from './CostPage';
export { useCostStore } from './costStore';
export { monthEndCosts } from './forecast';
