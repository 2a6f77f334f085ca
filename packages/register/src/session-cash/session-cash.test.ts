import { failure, scriptAppService } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { storeSnapshot } from '@brivel/payments/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createHoldings } from '../state/holdings';
import { createRestaurantPosSessionCash } from './session-cash';
import { formatSessionCashLabel } from './session-cash-label';

const REPORT = 'GET reports/cash/3/12';

function openRegister() {
  const register = createHoldings();
  const cash = createRestaurantPosSessionCash(register);
  async function amountAfter(ms: number) {
    await vi.advanceTimersByTimeAsync(ms);
    return cash.getSessionCashSales();
  }
  return { register, amountAfter, close: register.reactor.start() };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

test('the amount follows the store, the minute and the connection, and outlasts a failed read', async () => {
  const service = scriptAppService({ [REPORT]: { value: '125.50' } });
  const { register, amountAfter, close } = openRegister();
  expect(await amountAfter(10)).toBeNull();
  register.setState({ snapshot: storeSnapshot() });
  expect(await amountAfter(10)).toBe(125.5);

  service.script[REPORT] = failure(400);
  expect(await amountAfter(60_000)).toBe(125.5);
  service.script[REPORT] = 140;
  connectivityStore.setNetworkConnected(false);
  expect(await amountAfter(120_000)).toBe(125.5);
  connectivityStore.setNetworkConnected(true);
  expect(await amountAfter(10)).toBe(140);

  close();
  await amountAfter(120_000);
  expect(service.sent()).toEqual([REPORT, REPORT, REPORT]);
});

test('a late answer for the store before is dropped', async () => {
  scriptAppService({
    [REPORT]: () => new Promise((resolve) => setTimeout(() => resolve(99), 500)),
    'GET reports/cash/4/12': 7,
  });
  const { register, amountAfter, close } = openRegister();
  register.setState({ snapshot: storeSnapshot() });
  register.setState({ snapshot: storeSnapshot({ id: 4 }) });
  expect(await amountAfter(1000)).toBe(7);
  close();
});

test.each([
  [0, 'USD', null],
  [125.5, null, '$125.50'],
  [5, ' usd ', '$5.00'],
  [5, '  ', '$5.00'],
  [125.5, 'dollars', '125.5'],
])('%d in %j is shown as %j', (amount, currency, label) =>
  expect(formatSessionCashLabel(amount, currency)).toBe(label),
);
