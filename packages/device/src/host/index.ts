export { startDeviceHost, type DeviceHost, type DeviceHostOptions } from './device-host';
