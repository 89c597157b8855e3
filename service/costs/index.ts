export * from './githubBilling';
