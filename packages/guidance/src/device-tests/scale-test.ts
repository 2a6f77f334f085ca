/*
 * Takes one test reading from the scale configured for a register: load the settings, connect,
 * test, disconnect. SUCCESS needs ok, a stable reading and a parsed weight together; 0 grams is a
 * weight, as only null is refused.
 */
import { createNetworkScaleDriver, deviceScaleTransport, loadMobileScaleConfig } from '@brivel/peripherals';
import type { GuidanceDeviceResult } from '@brivel/records';

/** Over a connection of its own, apart from the register's. */
export async function testScale(storeId: number, stationId: number): Promise<GuidanceDeviceResult> {
  const { configured, host, port, model } = await loadMobileScaleConfig(storeId, stationId);
  if (!configured) throw new Error('Configure the scale for this register first.');
  const driver = createNetworkScaleDriver(model, deviceScaleTransport);
  try {
    await driver.connect(host, port, model);
    const { ok, stable, parsedGrams, message } = await driver.test();
    return { outcome: ok && stable === true && parsedGrams !== null ? 'SUCCESS' : 'FAILED', message };
  } finally {
    // Runs after a failed connect or test as well, so the connection is not left to the caller.
    await driver.disconnect();
  }
}
