import { brivelApi } from '@brivel/api';
import { createListeners } from '@brivel/device';
import { mobileScaleSession, normalizeMobileScaleConfig, type ScaleSessionSnapshot } from '@brivel/peripherals';
import { vi } from 'vitest';

const IDLE: ScaleSessionSnapshot = { connection: 'idle', message: null, reading: null, lastRaw: null };

/** Gives every station a scale, which sends a reading when the test puts something on it while it runs. */
export function fakeScale() {
  const changes = createListeners<void>();
  let snapshot = IDLE;
  function publish(change: Partial<ScaleSessionSnapshot>): void {
    snapshot = { ...snapshot, ...change };
    changes.emit();
  }
  const config = normalizeMobileScaleConfig({ configured: true, host: '10.0.0.5' }, 3, 4);
  vi.spyOn(brivelApi.settings, 'fetchScaleForStation').mockResolvedValue(config);
  vi.spyOn(mobileScaleSession, 'getSnapshot').mockImplementation(() => snapshot);
  vi.spyOn(mobileScaleSession, 'subscribe').mockImplementation(changes.subscribe);
  vi.spyOn(mobileScaleSession, 'start').mockImplementation(async () => publish({ connection: 'connected' }));
  vi.spyOn(mobileScaleSession, 'stop').mockImplementation(async () => publish(IDLE));

  const isRunning = () => snapshot.connection !== 'idle';
  return {
    isRunning,
    publish,
    weigh(grams: number, stable = true): void {
      if (isRunning()) publish({ reading: { grams, sourceValue: grams, unit: 'g', stable, raw: '' } });
    },
  };
}
