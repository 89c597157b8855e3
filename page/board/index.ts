export * from './boardEvents';
export * from './boardStore';
export * from './cardSelection';
export * from './changeNotices';
export * from './columns';
export * from './copyIssues';
export * from './dragPlan';
export * from './filters';
