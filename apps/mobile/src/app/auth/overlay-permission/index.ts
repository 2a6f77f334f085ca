export { nativeOverlayPermission, type OverlayPermissionStatus } from './native-overlay-permission';
export { OverlayPermissionPrompt, type OverlayPermissionPromptProps } from './overlay-permission-prompt';
export { type OverlayPromptMode } from './overlay-permission-storage';
