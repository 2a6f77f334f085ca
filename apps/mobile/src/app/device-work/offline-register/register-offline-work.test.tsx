/*
 * Exercises the register's offline banner, its sync passes and the ticket's review copy together,
 * through the rendered component. The service is scripted, time is faked, and tickets go straight
 * into the real queue. The tests then compare what the banner reads, which requests went out and
 * what is left in storage.
 */
import { failure, heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { authStore, connectivityStore, createStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { offlineOrderQueue, readRestaurantCheckpoints } from '@brivel/offline';
import { resetOfflineState } from '@brivel/offline/testing';
import { cartLine } from '@brivel/payments/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { MirroredTicket } from './checkpoint-mirror';
import { RegisterOfflineWork } from './register-offline-work';

const SAVE = 'POST order/kiosk/save';

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
  await signInForTest();
  // Switched on after the awaited setup, so that the setup itself runs on real timers.
  vi.useFakeTimers();
});

/**
 * The text of all the banner's parts runs together without spaces, hence expectations such as
 * "queued1 pending". Null means that no banner is shown.
 */
const banner = () => screen.queryByRole('status')?.textContent ?? null;
/**
 * Goes past the flow's own `saveOrderOffline`, so no count follows and the banner learns of the
 * ticket only at the next tick or pass.
 */
const saveTicket = () => offlineOrderQueue.saveOrderOffline({ storeId: 3 }, 'save');
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/**
 * The step and the work it sets off are flushed in two separate `act` calls, so React has applied
 * the step before the rest settles.
 */
async function after(step: () => unknown): Promise<void> {
  await act(async () => step());
  await act(settle);
}

async function showRegister() {
  // The store id matters: the review copy is written only while it equals the store of the
  // sign-in.
  const register = createStore<MirroredTicket & { operatingMenuId: null }>({
    ticketCart: [],
    serviceMode: 'pickup',
    selectedTableId: null,
    selectedOrderTypeId: 1,
    latestOrderId: null,
    operatingStoreId: 3,
    operatingMenuId: null,
    manualCardPayment: null,
    terminalPayment: null,
    cashConfirmation: null,
  });
  const { unmount } = render(<RegisterOfflineWork register={register} />);
  await act(settle);
  return { register, unmount };
}

test('opening online sends nothing; offline the tick only counts; a reconnect sends at once', async () => {
  // The replies are held back so that the banner can be read in the middle of a pass.
  const saving = heldReply();
  const service = scriptAppService({ [SAVE]: saving.reply });
  await saveTicket();
  await showRegister();
  expect(banner()).toBe('Device changes queued1 pending');

  await after(() => connectivityStore.setNetworkConnected(false));
  await saveTicket();
  // One full period of the automatic tick. It raises the count from 1 to 2, and the empty request
  // list proves that it sent nothing.
  await after(() => wait(30_000));
  expect([banner(), service.sent()]).toEqual(['Connection unavailable2 pending', []]);

  await after(() => connectivityStore.setNetworkConnected(true));
  expect(banner()).toBe('Syncing device work…2 pending');
  // Two tickets wait, so two replies are released, one after the other.
  for (const id of [812, 813]) await after(() => saving.release({ id }));
  expect(banner()).toBeNull();
});

test('the tick and the foreground send too, until the screen closes', async () => {
  const service = scriptAppService({ [SAVE]: { id: 812 } });
  const { unmount } = await showRegister();
  // The app has to leave the foreground first, or becoming active wouldn't be a change.
  const comeBack = () => (['background', 'active'] as const).forEach((status) => testDevice.changeAppState(status));
  // A ticket is saved before each of the five steps. The tick sends the first and the return to
  // the foreground the second. Then the screen is unmounted, and neither another return nor
  // another period sends the remaining three.
  for (const step of [() => wait(30_000), comeBack, unmount, comeBack, () => wait(30_000)]) {
    await saveTicket();
    await after(step);
  }
  expect(service.sent()).toEqual([SAVE, SAVE]);
});

test('a ticket that has used up its attempts stands in the banner, and "Retry now" sends it', async () => {
  const service = scriptAppService({ [SAVE]: failure(400, 'Not now.') });
  await saveTicket();
  await showRegister();
  // An hour holds 120 ticks, yet only 10 requests go out: the ticket has used up its attempts and
  // counts as failed.
  await after(() => wait(3_600_000));
  expect(service.requests).toHaveLength(10);
  expect(banner()).toMatch(/^Device changes need review1 failed/);

  // The service accepts the ticket from here on, so the click alone decides whether it is sent.
  service.script[SAVE] = { id: 812 };
  await after(() => fireEvent.click(screen.getByRole('button', { name: 'Retry now' })));
  expect([banner(), await offlineOrderQueue.getQueue()]).toEqual([null, []]);
});

test('the review copy follows the ticket under one id, stays out of other stores, and goes with the last line', async () => {
  const { register } = await showRegister();
  await after(() => register.setState({ ticketCart: [cartLine()] }));
  const [first] = await readRestaurantCheckpoints();
  // Neither change touches the cart, but both are among the mirror's inputs, so the copy is
  // written again under the id it had.
  await after(() => register.setState({ latestOrderId: 812, selectedTableId: 4 }));
  expect(await readRestaurantCheckpoints()).toMatchObject([
    { id: first?.id, orderId: 812, paymentPending: false, draft: { selectedTableId: 4, items: { length: 1 } } },
  ]);

  // Only the sign-in moves to store 4; the register stays at 3, so the mirror writes nothing
  // there. Back at store 3 it still knows its id, and emptying the cart removes the copy.
  await after(() => authStore.setStoreId(4));
  expect(await readRestaurantCheckpoints()).toEqual([]);
  await after(() => authStore.setStoreId(3));
  await after(() => register.setState({ ticketCart: [] }));
  expect(await readRestaurantCheckpoints()).toEqual([]);
});
