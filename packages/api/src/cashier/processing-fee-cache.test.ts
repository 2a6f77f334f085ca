import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { fetchStripeProcessingFeesWithCache, readCachedStripeProcessingFees } from './processing-fee-cache';

const KEY = 'brivel:stripe-processing-fees:v1:acme';
const DAY = 86_400_000;
const NOW = 10 * DAY;
const fees = { percent: 2.7 };

test.each([
  ['just under a day old', JSON.stringify({ cachedAt: NOW - DAY + 1, value: fees }), fees],
  ['written before the clock was set back', JSON.stringify({ cachedAt: NOW + DAY, value: fees }), fees],
  ['a day old', JSON.stringify({ cachedAt: NOW - DAY, value: fees }), null],
  ['holding a list', JSON.stringify({ cachedAt: NOW, value: [] }), null],
  ['cut short', '{"cachedAt":', null],
])('an entry %s', async (_, entry, expected) => {
  testDevice.stored.set(KEY, entry);
  expect(await readCachedStripeProcessingFees('acme', NOW)).toEqual(expected);
  expect(testDevice.stored.has(KEY)).toBe(expected !== null);
});

test('one tenant’s callers share one load, and neither a failure nor a missing reply is kept', async () => {
  const load = vi.fn<() => Promise<unknown>>();
  load.mockRejectedValueOnce(new Error('down')).mockResolvedValueOnce(null).mockResolvedValue(fees);
  const read = (tenant = 'acme') => fetchStripeProcessingFeesWithCache(tenant, load);

  await expect(read()).rejects.toThrow('down');
  expect(await read()).toBeNull();
  expect([...(await Promise.all([read(), read(' ACME ')])), await read()]).toEqual([fees, fees, fees]);
  expect(load).toHaveBeenCalledTimes(3);

  await read(' ');
  expect(load).toHaveBeenCalledTimes(4);
  expect([...testDevice.stored.keys()]).toEqual([KEY]);
});

test('broken storage costs a request, never the fees', async () => {
  vi.spyOn(device.storage, 'getItem').mockRejectedValue(new Error('disk'));
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('disk'));
  expect(await fetchStripeProcessingFeesWithCache('acme', async () => fees)).toEqual(fees);
});
