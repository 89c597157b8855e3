export * from './CopyLink';
export * from './comments';
export * from './DetailPanel';
export * from './parts';
