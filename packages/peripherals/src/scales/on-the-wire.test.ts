import { startLocalDemoSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { startScale, type CounterScaleModel } from '../../../../tools/test-counter/scale';
import { createConfiguredNetworkScaleDriver } from './configured-driver';
import { createNetworkScaleDriver } from './model-drivers';
import { getScaleQuantity } from './scale-quantity';
import { createScaleSessionService } from './scale-session';
import { deviceScaleTransport } from './scale-transport';

const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 10_000 });

afterEach(resetCoreState);

async function scaleWith(grams: number, model?: CounterScaleModel) {
  const scale = await startScale({ model });
  onTestFinished(scale.switchOff);
  scale.set({ grams });
  return { ...scale, configured: true };
}

function openSession() {
  const session = createScaleSessionService(createConfiguredNetworkScaleDriver(deviceScaleTransport));
  onTestFinished(session.dispose);
  return { ...session, offered: () => getScaleQuantity(session.getSnapshot(), 'g', true)?.quantity ?? null };
}

describe.each([
  ['OHAUS_SCOUT_SJX1502NE', ['0P', 'IP', 'IP']],
  ['AND_FX_1200IN', ['Q', 'Q']],
] as const)('%s', (model, firstCommands) => {
  test('is polled, tared and let go', async () => {
    const scale = await scaleWith(3.5, model);
    const session = openSession();
    await session.start(scale);
    await eventually(session.offered).toBe(3.5);
    scale.set({ grams: 20, stable: false });
    await eventually(session.offered).toBeNull();
    expect(scale.commands.slice(0, firstCommands.length)).toEqual(firstCommands);

    await session.tare();
    await eventually(() => session.getSnapshot().reading?.grams).toBe(0);
    scale.set({ grams: 27.01, stable: true });
    await eventually(session.offered).toBe(7.01);

    await session.stop();
    await eventually(() => scale.getState().connections).toBe(0);
    await expect(session.zero()).rejects.toThrow('Scale is not connected.');
  });

  test('answers a test with its weight, or with what is wrong', async () => {
    const scale = await scaleWith(3.5, model);
    const driver = createNetworkScaleDriver(model, deviceScaleTransport);
    onTestFinished(driver.disconnect);
    await driver.connect(` ${scale.host} `, scale.port);
    expect(await driver.test()).toMatchObject({
      ok: true,
      parsedGrams: 3.5,
      stable: true,
      message: 'Scale responded.',
    });
    scale.set({ grams: 2000 });
    await eventually(driver.test).toMatchObject({ ok: false, parsedGrams: null, message: 'Scale response: OVERLOAD' });
  });
});

test.each(['silent', 'overloaded'] as const)('a scale gone %s stops offering its last weight', async (fault) => {
  const scale = await scaleWith(3.5);
  const session = openSession();
  await session.start(scale);
  await eventually(session.offered).toBe(3.5);
  scale.set({ fault });
  await eventually(session.getSnapshot).toMatchObject({ connection: 'connected', reading: null, lastRaw: null });
  scale.set({ fault: 'none', grams: 7 });
  await eventually(session.offered).toBe(7);
});

test('a scale that is off is waited for, and half a line before a cut never joins the next', async () => {
  const scale = await scaleWith(1111, 'AND_FX_1200IN');
  const session = openSession();
  const weights = new Set<number | null>();
  session.subscribe(() => weights.add(session.offered()));
  await scale.switchOff();
  await session.start(scale);
  expect(session.getSnapshot()).toMatchObject({
    connection: 'disconnected',
    message: expect.stringMatching(/ECONNREFUSED/),
  });

  await scale.switchOn();
  await eventually(session.offered).toBe(1111);
  scale.set({ fault: 'cut' });
  await eventually(session.getSnapshot).toMatchObject({ connection: 'disconnected', reading: { grams: 1111 } });
  scale.set({ fault: 'none', grams: 2 });
  await eventually(session.offered).toBe(2);
  expect([...weights]).toEqual([null, 1111, 2]);
  expect(session.getSnapshot().lastRaw).toMatch(/^ST,\+/);
});

test("the next item never gets the last one's weight, not even for a moment", async () => {
  const [first, second] = await Promise.all([scaleWith(3.5), scaleWith(7, 'AND_FX_1200IN')]);
  const session = openSession();
  await session.start(first);
  await eventually(session.offered).toBe(3.5);

  void session.start(second);
  const weights = new Set([session.offered()]);
  session.subscribe(() => weights.add(session.offered()));
  await eventually(session.offered).toBe(7);
  expect([...weights]).toEqual([null, 7]);
  await eventually(() => first.getState().connections).toBe(0);
});

test("a demo's scale connects and stays silent, and the shop's hears nothing", async () => {
  const scale = await scaleWith(3.5);
  startLocalDemoSession('cannabis');
  vi.useFakeTimers();
  const driver = createNetworkScaleDriver(scale.model, deviceScaleTransport);
  await driver.connect(scale.host, scale.port);
  const result = driver.test();
  await vi.advanceTimersByTimeAsync(4000);
  expect(await result).toMatchObject({ ok: false, message: 'Timed out waiting for a scale response.' });
  expect(scale.commands).toEqual([]);
});
