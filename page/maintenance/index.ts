export { MaintenancePage } from './MaintenancePage';
export { useDataMaintenanceStore } from './maintenanceStore';
