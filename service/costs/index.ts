export { fetchCostSnapshotForCompanion } from './costSnapshot';
export { fetchGithubBillingWithFallback, NO_ORGANISATION, organisationOf } from './githubBilling';
export { registerCostHandlers } from './handlers';
