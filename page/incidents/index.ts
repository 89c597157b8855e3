export { IncidentPage } from './IncidentPage';
export { useIncidentStore } from './incidentStore';
