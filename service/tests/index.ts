export { registerTestHandlers, resolveTestBackend } from './handlers';
export * from './runs';
export * from './testCentre';
