export { exchangeDemoUrl, subscribeToDemoLinks } from './demo-links';
export {
  assertDemoServiceUp,
  DEMO_API_PATHS,
  demoBusinessDisplayName,
  isTerminalDemoProvisioningStatus,
  normalizeDemoBusinessType,
  postPublicly,
  unwrapDemoApiResponse,
} from './demo-service';
export { activateDemoRuntimeSession, activateDemoSession } from './enter-demo';
export { normalizeMobileDemoExchange } from './exchange-reply';
export { exitDemoAndRestoreProductionSession } from './exit-demo';
export { isDemoSessionExpired, type DemoAuth, type DemoWorkspace, type MobileDemoSession } from './mobile-demo-session';
export { exchangeDemoToken } from './remote-demo';
export {
  requestDemoSessionActivation,
  resetMobileDemoSession,
  startLocalMobileDemoSession,
  subscribeToDemoSessionActivations,
} from './start-demo';
export { clearDemoSession, DEMO_MOBILE_STORAGE_KEYS, readDemoSession } from './stored-demo';
