export { GithubTokenPanel } from './GithubTokenPanel';
export { SettingsPage } from './SettingsPage';
export { TeamSettingsPage } from './TeamSettingsPage';
export { UserManagementPage } from './UserManagementPage';
