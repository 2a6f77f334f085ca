export { loginWithTypedPassword } from './account/sign-in';
export { changeAccount } from './login/staff-sign-in';
export { AuthNavigator } from './auth-navigator';
export { configureGoogleSignIn } from './google';
export { OverlayPermissionPrompt, nativeOverlayPermission } from './overlay-permission';
