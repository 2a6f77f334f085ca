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
export { tellNextPersonOfUnsentSales } from './unsent-sales';
export {
  clearMirroredWebSession,
  mirrorWebSession,
  prepareNativeRecoveryWorkspace,
  webSessionMirrored,
} from './web-session-mirror';
