import { registerDeviceHandlers } from './devices';
import { registerPairingHandlers } from './pairing';

export { cancelMobilePairingBeforeQuit } from './pairing';
export { ensureMobileCompanionRuntime, stopMobileCompanionRuntime } from './runtime';

export function registerMobilePairingHandlers(): void {
  registerPairingHandlers();
  registerDeviceHandlers();
}
