export { MeetingImportPage } from './MeetingImportPage';
