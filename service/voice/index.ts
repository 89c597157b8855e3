export * from './voicevox';
