import { resetLocalDemoSession, startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { cartLine, storeSnapshot, ticketWith } from '@brivel/payments/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createHoldings } from '../state/holdings';
import { createRestaurantPosDraftPersistence } from './draft-persistence';
import { detachDraft, hasRestaurantPosActiveCart, loadRestaurantPosDraft } from './stored-draft';

const DRAFT_KEY = 'brivel_restaurant_pos_draft:v1:acme:3';
const MARKER_KEY = 'brivel_restaurant_pos_active_cart:v1:acme:3';
const snapshot = storeSnapshot();
const storedDraft = () => loadRestaurantPosDraft('acme', 3);

function openRegister(ticket = ticketWith()) {
  const register = createHoldings();
  register.setState({ snapshot, ticket });
  const drafts = createRestaurantPosDraftPersistence(register);
  const change = (fields: Partial<RestaurantPosTicket>) => register.reactor.batch(() => register.stampTicket(fields));
  return { drafts, change, close: register.reactor.start() };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

test('the marker is written at once, the draft after a pause and without any proof', async () => {
  const { change } = openRegister();
  await vi.advanceTimersByTimeAsync(300);
  change({ searchQuery: 'tea', saleAuthorizationToken: 'secret' });
  await vi.advanceTimersByTimeAsync(399);
  expect(await hasRestaurantPosActiveCart('acme', 3)).toBe(true);
  expect(await storedDraft()).toBeNull();

  change({ checkoutError: 'Not part of a draft.' });
  await vi.advanceTimersByTimeAsync(1);
  expect(await storedDraft()).toMatchObject({ searchQuery: 'tea', clientOrderKey: 'pos:test', cart: [cartLine()] });
  expect(testDevice.stored.get(DRAFT_KEY)).not.toContain('secret');

  change({ cart: [] });
  expect(await hasRestaurantPosActiveCart('acme', 3)).toBe(false);
  await vi.advanceTimersByTimeAsync(400);
  expect(await storedDraft()).toBeNull();
});

test('a ticket that is restored during the pause is saved, not removed', async () => {
  const { change } = openRegister(ticketWith({ cart: [] }));
  await vi.advanceTimersByTimeAsync(399);
  change(ticketWith());
  await vi.advanceTimersByTimeAsync(400);
  expect((await storedDraft())?.cart).toHaveLength(1);
});

test('neither a waiting write nor a slow one brings a finished sale back', async () => {
  const { drafts, change } = openRegister();
  vi.spyOn(device.storage, 'setItem').mockImplementation(async (key, text) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    testDevice.stored.set(key, text);
  });
  await vi.advanceTimersByTimeAsync(400);
  change({ latestOrderId: 41 });
  drafts.flushPersistCartDraftTimer();
  const cleared = drafts.clearPersistedCartDraftForSnapshot(snapshot);
  await vi.advanceTimersByTimeAsync(1000);
  await cleared;
  expect(await storedDraft()).toBeNull();
});

test('a payment can wait for the draft, and hears when it could not be written', async () => {
  const { drafts } = openRegister();
  await drafts.persistCartDraftNow();
  expect((await storedDraft())?.clientOrderKey).toBe('pos:test');
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('The disk is full.'));
  await expect(drafts.persistCartDraftNow()).rejects.toThrow('The disk is full.');
});

test('a closed register and one without a tenant write no draft', async () => {
  const { close, change } = openRegister();
  close();
  change({ searchQuery: 'tea' });
  resetCoreState();
  openRegister();
  await vi.advanceTimersByTimeAsync(400);
  expect([...testDevice.stored.keys()].filter((key) => key.includes('pos_draft'))).toEqual([]);
});

test('a demo’s cart outlasts a restart, its order and guest don’t, and the next demo has none of them', async () => {
  startLocalDemoSession('restaurant');
  await openRegister(
    ticketWith({ latestOrderId: 1275, selectedGuest: { id: 1280, displayName: 'Zoe', loyaltyPoints: 0 } }),
  ).drafts.persistCartDraftNow();
  await detachDraft('acme', 3);
  const draft = await storedDraft();
  expect(draft).toMatchObject({ cart: [cartLine()], latestOrderId: null, selectedGuest: null });
  // Under its old key the device would find the order again.
  expect(draft?.clientOrderKey).not.toBe('pos:test');

  resetLocalDemoSession();
  expect(await storedDraft()).toBeNull();
});

test.each([{ version: 2 }, { tenantSlug: 'other' }, { storeId: '3' }, { cart: {} }])(
  'a draft with %j is none',
  async (fault) => {
    testDevice.stored.set(
      DRAFT_KEY,
      JSON.stringify({ version: 1, tenantSlug: 'acme', storeId: 3, cart: [], ...fault }),
    );
    expect(await storedDraft()).toBeNull();
  },
);

test.each([
  ['{"version":1,"itemCount":0}', false],
  ['{"version":1,"itemC', true],
])('the marker %s says open: %j', async (text, open) => {
  testDevice.stored.set(MARKER_KEY, text);
  expect(await hasRestaurantPosActiveCart('acme', 3)).toBe(open);
});
