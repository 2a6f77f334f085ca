export { loginWithTypedPassword } from './account/sign-in';
export { AuthNavigator } from './auth-navigator';
export { configureGoogleSignIn } from './google';
export {
  OverlayPermissionPrompt,
  markOverlayPostPinPromptPending,
  nativeOverlayPermission,
} from './overlay-permission';
