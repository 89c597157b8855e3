export { registerMobilePairingHandlers } from './handlers';
export { cancelMobilePairingBeforeQuit } from './pairing';
export { ensureMobileCompanionRuntime, stopMobileCompanionRuntime } from './runtime';
