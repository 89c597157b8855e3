export { MobilePairingModal } from './MobilePairingModal';
