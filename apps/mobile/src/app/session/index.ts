export { accountProfileOf, fullName } from './account-profile';
export { clearMobileSession } from './clear-mobile-session';
