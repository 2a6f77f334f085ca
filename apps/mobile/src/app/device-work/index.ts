export { OfflineBanner, type OfflineBannerProps } from './offline-register/offline-banner';
export { RegisterOfflineWork } from './offline-register/register-offline-work';
export { RecoveryReviewRoute, RecoveryReviewScreen } from './recovery/recovery-review-screen';
export { RestaurantDeviceStatusCard } from './status/device-status-card';
export type { RestaurantDeviceStatus } from './status/read-status';
export { type DeviceStatusValue, useRestaurantDeviceStatus } from './status/use-device-status';
