// The rules of this room that touch nothing of the device, for the pure rooms. The room's index passes them on.

export {
  chooseSingleStoreId,
  decideBootGate,
  readStores,
  requiresStoreSelection,
  type BootGateInput,
  type BootGateStep,
  type BootGateStore,
} from './boot-gate/boot-gate';
export {
  canAdvanceOnboardingStep,
  canAdvanceSetupStep,
  isValidAdminPin,
  isValidEmail,
  isValidOnboardingAdminPin,
  ONBOARDING_ADMIN_PIN_LENGTH,
  type OnboardingForm,
} from './boot-gate/wizard-steps';
export {
  isCannabisBusinessType,
  normalizePublicSignupBusinessType,
  PUBLIC_SIGNUP_BUSINESS_TYPES,
  resolveBusinessCapabilities,
  resolveMobileOnboardingBusinessType,
  resolvePublicSignupBusinessType,
  type BusinessCapabilities,
  type BusinessType,
  type HostType,
} from './business-type';
export { sha256Namespace, sha256OfBytes } from './owner-scope/sha256-namespace';
export {
  canAccessSalesmanPortal,
  canConfigureStoreStructure,
  canUseAiStoreManager,
  canUseGuidedAi,
  employeeRoleLabel,
  getEmployeeRoleOptions,
  isAdminOrManagerRole,
  isAdminRole,
  isCashierRole,
  isOrderingHoursAdminRole,
  isOwnerOrAdminRole,
  isSalesmanRole,
  normalizeOrderingHoursRole,
  normalizeRole,
} from './roles/roles';
export {
  assertCanDeleteOrRemoveOrders,
  canDeleteOrRemoveOrders,
  canManageOrderingHours,
  canManageSavedOrders,
  canManageWorkforceSchedule,
  canMergeOrders,
  canUseAdminAccess,
  canUseAdminAiTools,
  orderingHoursScope,
  type ActingStaff,
  type OrderingHoursScope,
  type StaffRoles,
} from './roles/staff-permissions';
export { bareTenantName } from './tenant-name';
export { deviceWallTime, wallTimeIn, weekdayName, WEEKDAYS_FROM_MONDAY, type WallTime } from './wall-time';
