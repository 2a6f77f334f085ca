import type { DeviceInfoSnapshot } from './device-info.types';
import { device } from './platform';

/** What the device tells about itself, or null when it tells nothing. Never fails. */
export async function getDeviceInfoSnapshot(): Promise<DeviceInfoSnapshot | null> {
  try {
    return await device.deviceInfo.snapshot();
  } catch (error) {
    // Every reader has a fallback for a silent device; none could do more about a failing one.
    device.log.warn('The device information could not be read.', error);
    return null;
  }
}
