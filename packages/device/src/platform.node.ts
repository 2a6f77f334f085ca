import type { Device } from './device.types';
import { gateHardware } from './hardware-gate';
import { nodeTcp } from './host/tcp';
import { temporarySqlite } from './testing/temporary-sqlite';
import { drivenDevice, testDevice } from './testing/test-device';

/** Keeps the getters that follow the test device, which a spread would freeze. */
function join<First extends object, Second extends object>(first: First, second: Second): First & Second {
  const joined = Object.assign(first, second);
  return Object.defineProperties(joined, Object.getOwnPropertyDescriptors(second));
}

// The test device itself, whose members a test replaces, with real sockets.
const hardware = gateHardware(Object.assign(testDevice, { tcp: nodeTcp }));

export const device: Device = join(drivenDevice, join(hardware, { sqlite: temporarySqlite }));
