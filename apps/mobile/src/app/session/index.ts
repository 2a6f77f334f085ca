export { accountProfileOf, fullName } from './account-profile';
export { confirmSignOut, signOutBlocker } from './confirm-sign-out';
export {
  clearMobileSession,
  clearUnlessSignedIn,
  followExpiry,
  forgetPerson,
  forgetServiceCookies,
  keepRegisterPastExpiry,
  subscribeToDemoSignOuts,
} from './sign-out';
export { clearMirroredWebSession, mirrorWebSession, prepareNativeRecoveryWorkspace } from './web-session-mirror';
