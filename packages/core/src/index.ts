export { createStore, type ReadableStore, type Store } from './store';
export { useStore } from './use-store';
export * from './languages';
export * from './theme';
export * from './account';
export { buildAppSections, type AppSection, type BusinessProfile } from './app-sections';
export { buildSettings, hasServiceAddress } from './build-settings';
export { createChangeSignal, type ChangeSignal } from './change-signal';
export * from './device-state';
export * from './local-demo';
export { mobileBuildConfig, runsOnSmartReader, supportsTapToPay } from './mobile-build-config';
export * from './owner-scope';
export { askToConfirm, CANCEL_BUTTON, choose, tell, type Question } from './questions';
export { randomBase36 } from './random-base36';
export * from './register';
export {
  canManageBrivelTenants,
  canManagePaymentMethods,
  isDoorDashPilotTenant,
  isRavevureVovedoTenant,
  normalizeDoorDashTenantSlug,
  type TenantStaff,
} from './roles/tenant-rights';
export * from './rules';
export {
  createExclusive,
  createLatest,
  createWriteChain,
  finishAll,
  pause,
  type Exclusive,
  type Latest,
  type WriteChain,
  readPatiently,
} from './sequencing';
export { tenantSettings, type KitchenModifierRules, type TenantSettings } from './tenant-settings';
