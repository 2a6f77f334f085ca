export { subscribeToMenuBoardPairingLinks } from './pairing-links';
export { NativeRootNavigator } from './root-navigator';
