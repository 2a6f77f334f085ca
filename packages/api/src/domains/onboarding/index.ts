export {
  type AdminUserRequest,
  createAdminUserSetupDomain,
  isValidAdminPin,
  OWNER_SETUP_TEMPORARILY_UNAVAILABLE,
  type OwnerSetupRequest,
  type OwnerSetupStatus,
} from './admin-user-setup';
export {
  type AccountSettingsPayload,
  buildAccountSettingsPayload,
  buildStorePayload,
  CANNABIS_STATE_CODE,
  CANNABIS_STATE_NAME,
  formatBusinessAddress,
  normalizeBusinessPhone,
  type OnboardingProfileInput,
  type StorePayload,
} from './business-profile';
export { createOnboardingDomain, type OnboardingResult } from './onboarding';
export {
  assertRestaurantProfileComplete,
  RESTAURANT_TYPE_OPTIONS,
  type RestaurantProfile,
  restaurantProfileForBusiness,
  type RestaurantType,
} from './restaurant-types';
export {
  type CannabisSetupInput,
  createSetupWizardDomain,
  isCannabisSetup,
  type SetupWizardInput,
} from './setup-wizard';
export { createWorkspaceSetupDomain } from './workspace-setup';
