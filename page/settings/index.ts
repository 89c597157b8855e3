export { GithubTokenPanel } from './GithubTokenPanel';
export { SettingsPage } from './SettingsPage';
