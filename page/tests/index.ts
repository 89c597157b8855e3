export type * from './testState';
export * from './testStore';
