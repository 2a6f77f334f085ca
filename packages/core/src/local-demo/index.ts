export { isLocalCannabisDemoEmail, isLocalDemoEmail, localDemoEntryPath } from './demo-sign-in';
export {
  clearLocalDemoSession,
  createLocalDemoSession,
  DEMO_BUSINESS_NAMES,
  getLocalDemoSession,
  installLocalDemoSession,
  isDemoBusinessType,
  isLocalDemoActive,
  LOCAL_DEMO_EXPIRES_AT,
  localDemoStorageKey,
  parseLocalDemoSession,
  resetLocalDemoSession,
  startLocalDemoSession,
  subscribeLocalDemoSession,
  type DemoBusinessType,
  type LocalDemoSession,
} from './local-demo-session';
