export * from './handlers';
export * from './runs';
