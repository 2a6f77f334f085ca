export { type ConfigurationRow, readConfigurationRow } from './configuration-row';
export type { CheckInQuery, GuestCheckInRequest, OnlineOrderingBanRequest } from './front-desk';
export { type GuestIdentityQuery, SCAN_LOOKUP_TIMEOUT_MS } from './guest-lookup';
export { createSettingsDomain, type SettingsDomain } from './settings';
export type { StationScale } from './station-hardware';
export { type FoodPrepItemDefault, readFoodPrepItemDefaults } from './station-hardware';
