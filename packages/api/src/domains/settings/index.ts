export type { CheckInQuery } from './front-desk';
export { type GuestIdentityQuery, SCAN_LOOKUP_TIMEOUT_MS } from './guest-lookup';
export { createSettingsDomain, type SettingsDomain } from './settings';
