export type { DeviceInfoSnapshot } from './device-info.types';
export type * from './device.types';
export { createListeners, type Listeners } from './listeners';
export { device } from './platform';
