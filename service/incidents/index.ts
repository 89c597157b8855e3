export * from './handlers';
export * from './lane';
