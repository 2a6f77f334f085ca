export { getDeviceInfoSnapshot } from './device-info';
export type { DeviceInfoSnapshot, DeviceNetworkInterface } from './device-info.types';
export type * from './device.types';
export { createListeners, type Listeners } from './listeners';
export { device } from './platform';
export { createTurns, type InTurn } from './turns';
