export type * from './campaignActions';
export * from './cases';
export * from './figures';
export * from './runBudget';
export * from './specCases';
export * from './stages';
export type * from './testState';
export * from './testStore';
