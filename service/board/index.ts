export * from './boardCache';
export * from './boardRecords';
export * from './detail';
export * from './handlers';
export * from './lookups';
export * from './ticketServer';
export * from './writes';
