export * from './AiUsageSection';
export * from './aiUsageStore';
export * from './claudeAccounts';
export * from './codexAccounts';
export * from './codexOrder';
export * from './figures';
export * from './Remaining';
export * from './usageRefresh';
