export { startDeviceHost, type DeviceHost, type DeviceHostOptions } from './device-host';
export { openDataFolder } from './data-folder';
