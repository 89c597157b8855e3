export * from './access';
export * from './login';
export * from './teamProfile';
