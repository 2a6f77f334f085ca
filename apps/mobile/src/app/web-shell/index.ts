export { WebShellScreen } from './shell/web-shell-screen';
export { AndroidStartupFrame, useAndroidStartupFrame } from './start-up/startup-frame';
export { NativeStorageBootFrame } from './start-up/storage-boot-frame';
export { DualSurfaceRootNavigator, usesWebSurface } from './surfaces/dual-surface-root';
