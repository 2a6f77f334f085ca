export { AdminPinGatePrompt, useAdminPinGate } from './admin-pin-gate';
export { AdminPinModal, type AdminPinModalProps } from './admin-pin-modal';
export { Fact } from './fact';
export { useFlow } from './flows/use-flow';
export { useFlowInstance } from './flows/use-flow-instance';
export { useLatest } from './flows/use-latest';
export { useRunningFlow } from './flows/use-running-flow';
export { openMobileGuidedHelp } from './guided-help';
export { createHostedOnlyScreen, type HostedPageOptions } from './hosted-only-screen';
export { menuBoardNavigationRef } from './navigation-handle';
export { ABOVE_TAB_BAR, WITHOUT_HEADER } from './navigator-options';
export { openLink } from './open-link';
export {
  createSharedProductionScreen,
  handInWebShellScreen,
  NativeProductSurfaceProvider,
  shouldUseSharedProductUi,
  useNativeProductSurface,
  type HostedRoute,
} from './product-surface';
export type * from './routes';
export { onlyInFront, screensOf, type ScreenProps, type ScreenTable } from './screen-table';
export { useAppNavigation } from './use-app-navigation';
