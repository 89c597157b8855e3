export { registerMonitorHandlers } from './cloudRunErrors';
export * from './handlers';
export * from './lane';
export { registerHealthHandlers } from './operationalHealth';
