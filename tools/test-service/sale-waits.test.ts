// A customer waits for each answer before the next request leaves. On a slow line, every one more is felt.
import { brivelApi } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { resetOfflineState } from '@brivel/offline/testing';
import { createCartLineItem } from '@brivel/sale-rules';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type BusinessKind, startTestService } from '.';
import { loadedRegister, PATIENCE, signIn } from './online-register';

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
});

/** How many requests wait for one another, the longest row of them. */
async function longestRow(work: () => Promise<unknown>): Promise<number> {
  const send = testDevice.fetch;
  let longest = 0;
  testDevice.fetch = async (address, init) => {
    const place = longest + 1;
    const reply = await send(address, init);
    longest = Math.max(longest, place);
    return reply;
  };
  await work();
  testDevice.fetch = send;
  return longest;
}

test.each<[BusinessKind, string, number]>([
  ['restaurant', '0', 7],
  ['restaurant', '1', 7],
  ['dispensary', '0', 17],
])('a cash sale in a %s (kitchen: %s) waits for %d requests in a row', async (kind, sendToKDS, most) => {
  // A service that leaves a new order without its id is asked for it, so the figures are those of its usual words.
  const service = await startTestService({ words: null });
  onTestFinished(service.close);
  await signIn(service, kind);
  await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: sendToKDS });
  const { actions, core, ticket, state, context } = await loadedRegister();
  const isDispensary = kind === 'dispensary';
  if (isDispensary) await actions.onGuestSelect(101);
  const [product] = core.getVisibleProducts();
  if (!product) throw new Error('The menu is empty.');
  await actions.onProductDetailConfirmCart([createCartLineItem(product)]);
  actions.onTipChange(18);
  if (isDispensary) await vi.waitFor(() => expect(context.cannabisCompliance?.checkoutAllowed).toBe(true), PATIENCE);
  if (sendToKDS === '1') await vi.waitFor(() => expect(ticket().latestOrderId).not.toBeNull(), PATIENCE);
  await core.services.awaitCurrentAutosendMutation();

  const row = await longestRow(async () => {
    await actions.onPreflightCharge();
    await actions.onPrepareCashCheckout({ cashTendered: 500 });
  });
  expect([state().error, ticket().checkoutStatus]).toEqual([null, 'completed']);
  expect(row).toBeLessThanOrEqual(most);
});
