export { IncidentPage } from './IncidentPage';
export { useIncidentStore } from './incidentStore';
export { MonitorPage } from './MonitorPage';
