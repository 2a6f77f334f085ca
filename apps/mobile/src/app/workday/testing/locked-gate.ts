import { type Script, settle, shown } from '@brivel/api/testing';
import { vi } from 'vitest';
import { createWorkdayGate } from '../gate/workday-gate';
import { serveTimeClock } from './time-clock-service';

/** The gate as the root navigator shows it. `prepare` runs between the sign-in and the gate's start. */
export async function lockedGate(changes: Script = {}, prepare?: () => unknown) {
  const service = await serveTimeClock(changes);
  await prepare?.();
  const invalidate = vi.fn();
  const gate = await shown(createWorkdayGate({ invalidate }));
  gate.setEnabled(true);
  await settle();

  async function enterPin(pin = '123456'): Promise<void> {
    gate.typePin(pin);
    void gate.verify();
    await settle();
  }
  return { gate, service, invalidate, enterPin, state: gate.getState };
}
