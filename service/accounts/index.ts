export * from './login';
export * from './setupBundle';
export * from './teamConfig';
export * from './userManagement';
