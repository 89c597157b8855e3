export * from './CopyLink';
export * from './comments';
export * from './DetailPanel';
export * from './parts';
export { RunLogViewer } from './RunLogViewer';
export { rescuePreparation } from './rescuePreparation';
