import type { Device } from './device.types';
import { drivenDevice } from './testing/test-device';

export const device: Omit<Device, 'sqlite' | 'tcp'> = drivenDevice;
