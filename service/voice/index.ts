export * from './questionContext';
export * from './questionService';
export * from './questions';
export * from './voicevox';
