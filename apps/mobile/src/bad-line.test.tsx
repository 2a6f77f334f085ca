// On a line that is neither up nor down the register must come to rest, and nobody may stand before a screen without a
// way on.
import { WAIT_MS } from '@brivel/api';
import { connectivityStore } from '@brivel/core';
import { expect, test } from 'vitest';
import { startWholeApp } from './testing/whole-app';

/** And a step of the test's clock. */
const LONGEST_WAIT_MS = WAIT_MS.staff + 200;

const wait = (ms: number, signal?: AbortSignal | null) =>
  new Promise<void>((resolve, reject) => {
    setTimeout(resolve, ms);
    signal?.addEventListener('abort', () => reject(signal.reason));
  });

test.each([
  'user/owner-setup',
  'legal/policies/acceptance-status',
  'user/cashier',
  'workforce/feature',
  'workforce/time-clock/status',
  'pos/policy',
  'pos-detail',
  'getByParameter/cardPrice',
])('while nothing answers "%s", every screen has a way on', async (address) => {
  const app = await startWholeApp();
  app.setLine(async (request, signal) => (request.includes(address) ? wait(1e9, signal) : undefined));
  await app.work();
  expect(app.longestWithoutControl()).toBeLessThanOrEqual(LONGEST_WAIT_MS);
});

test('on a line that loses 70 % of its sends, the register comes to rest', async () => {
  const app = await startWholeApp();
  await app.openRegister();
  let seed = 7;
  const chance = () => (seed = (seed * 16_807) % 2_147_483_647) / 2_147_483_647;
  app.setLine(async (_, signal) => {
    await wait(40, signal);
    if (chance() < 0.7) throw new TypeError('Network request failed');
  });
  await app.pass(60_000);
  app.sent.length = 0;
  // Chance makes one minute very unlike the next.
  await app.pass(300_000);
  expect(app.sent.length).toBeLessThan(800);
  expect(app.longestWithoutControl()).toBeLessThanOrEqual(LONGEST_WAIT_MS);
});

test.each(['GET table', 'getByParameter/Tax', 'GET account-settings'])(
  'a new device shows its products while nothing answers "%s", and sells once it does',
  async (address) => {
    const app = await startWholeApp();
    app.setLine(async (request, signal) => (request.includes(address) ? wait(1e9, signal) : undefined));
    await app.openRegister();
    await app.ringUp();
    app.setLine(async () => undefined);
    await app.pass(60_000);
    await app.sellAndPrint();
    expect(app.longestWithoutControl()).toBeLessThanOrEqual(LONGEST_WAIT_MS);
  },
);

test('on a line that answers after 8 s a sale is made, and a lost moment repeats no read that is on its way', async () => {
  // A payment is seven requests, one after the other, and ten if the service doesn't name its new order.
  const app = await startWholeApp({ patienceMs: 120_000 });
  app.setLine((_, signal) => wait(8000, signal));
  expect(await app.work()).toBeNull();
  expect(app.triedAgain()).toBe(0);
  expect(app.longestWithoutControl()).toBeLessThanOrEqual(LONGEST_WAIT_MS);

  // What set out before the payment ended is rightly asked again.
  await app.pass(20_000);
  app.repeated.length = 0;
  for (let moment = 0; moment < 5; moment++) {
    for (const isConnected of [false, true, false, true]) {
      connectivityStore.setNetworkConnected(isConnected);
      await app.pass(600);
    }
    await app.pass(moment * 1200);
  }
  expect(app.repeated).toEqual([]);
});
