export * from './cardSelection';
export * from './changeNotices';
export * from './columns';
export * from './dragPlan';
export * from './filters';
