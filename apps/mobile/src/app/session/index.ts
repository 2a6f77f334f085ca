export { accountProfileOf, fullName } from './account-profile';
export { confirmSignOut } from './confirm-sign-out';
export {
  clearMobileSession,
  clearUnlessSignedIn,
  followExpiry,
  forgetServiceCookies,
  keepRegisterPastExpiry,
  subscribeToDemoSignOuts,
} from './sign-out';
export { clearMirroredWebSession, mirrorWebSession, prepareNativeRecoveryWorkspace } from './web-session-mirror';
