import type { Device } from './device.types';
import { nodeTcp } from './host/tcp';
import { temporarySqlite } from './testing/temporary-sqlite';
import { drivenDevice } from './testing/test-device';

// Added to, not spread: a copy would freeze the getters that follow the test device.
export const device: Device = Object.assign(drivenDevice, { sqlite: temporarySqlite, tcp: nodeTcp });
