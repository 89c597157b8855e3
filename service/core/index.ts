export * from './companionDevices';
export * from './files';
export * from './outside';
export * from './settings';
export * from './ticketsClient';
export * from './tokens';
