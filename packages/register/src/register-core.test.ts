import { serviceClock, sharedRequestCoordinator } from '@brivel/api';
import { failure, type Script, settle } from '@brivel/api/testing';
import {
  authStore,
  beginNativeRegisterOperation,
  connectivityStore,
  getNativeRegisterAccess,
  lockNativeRegister,
} from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { cartLine } from '@brivel/payments/testing';
import { computeCartLineSubtotal, couponCartFingerprint } from '@brivel/sale-rules';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { createRegisterKeeper } from './register-keeper';
import { prepareNativeHistoryReorder } from './reorder';
import { menuProduct, openRegister, prepareStore, startRegister } from './testing';

const THREE_FOR_24 = {
  id: 1,
  name: 'Three for 24',
  active: true,
  dealType: 'AUTOMATIC_QUANTITY',
  pricingMode: 'VOLUME_TIER',
  priceTiers: [{ minQuantity: 3, unitPrice: 8 }],
  slots: [{ id: 1, options: [{ id: 1, productId: 1 }] }],
};

test('a tap that reaches a volume tier is shown once, at the price of the deal', async () => {
  const { core, register } = await openRegister({ script: { 'GET product-bundle/active/7': [THREE_FOR_24] } });
  const shown = vi.fn();
  register.subscribe(({ ticketCart }) => shown(ticketCart.map(computeCartLineSubtotal)));
  core.reactor.batch(() => core.changeTicket({ cart: [cartLine({ quantity: 3 })] }));
  expect(shown.mock.calls).toEqual([[[24]]]);
});

test('a tap that costs the ticket its coupon says so, also when it reaches a volume tier', async () => {
  const cart = [cartLine({ quantity: 2 })];
  const appliedPromo = { code: 'SAVE', amount: 2, cartFingerprint: couponCartFingerprint(cart) };
  const { actions, core, register } = await openRegister({
    script: { 'GET product-bundle/active/7': [THREE_FOR_24] },
    ticket: { cart, appliedPromo, latestOrderId: 41, appliedPromoOrderId: 41 },
  });
  core.setMessage('Promo applied to order #41.');
  await actions.onIncreaseLine('a');
  const error = expect.stringMatching(/^Cart changed/);
  expect(register.getState()).toMatchObject({ appliedPromo: null, error, message: null });
});

test.each([
  ['right', 0, ['Happy taco', 'Burrito']],
  ['an hour slow', 1, ['Burrito']],
])("on a tablet whose clock is %s, happy hour ends by the service's", async (_, slowHours, offered) => {
  const HOUR = 3_600_000;
  const now = Date.parse('Mon, 11 May 2026 16:30 MDT');
  vi.spyOn(device.clock, 'now').mockReturnValue(now);
  const headers = { Date: new Date(now + slowHours * HOUR).toUTCString() };
  serviceClock.hear(new Response(null, { headers }), now);
  onTestFinished(() => serviceClock.hear(new Response(), 0));

  const workingHoursModel = { openingHour: '3:00 PM', closingHour: '5:00 PM', offHours: false };
  const happy = { special: true, workingDayModels: [{ day: 'Monday', workingHoursModel }] };
  const menu = [{ ...menuProduct(1, 'Happy taco', 4, 1), ...happy }, menuProduct(2, 'Burrito', 12.5, 1)].map(
    (product) => ({ ...product, productVariantGroups: [], productAddOnList: [], productAddOnGroups: [] }),
  );
  const coupon = { id: 6, active: true, discountType: 'fixed', couponValue: 2, expirationDate: now + HOUR / 2 };
  const { actions, core, register, state, ticket } = await openRegister({
    script: {
      'GET product/50/0': menu,
      'GET product/1/pos-detail': menu[0] ?? {},
      'GET product/2/pos-detail': menu[1] ?? {},
      'GET promo-code/cashier/3/HAPPY': coupon,
      'GET order/admin/41': { id: 41 },
    },
  });
  expect(register.getState().products.map(({ name }) => name)).toEqual(offered);

  await actions.onAddCustomerLastOrder([1, 2].map((productId) => ({ productId, quantity: 1 })));
  expect(ticket().cart.map(({ name }) => name)).toEqual(offered);

  const orderDetails = [1, 2].map((productId) => ({ productId, quantity: 1 }));
  const { directLines } = prepareNativeHistoryReorder({ customerId: 9, orderDetails }, 9, menu);
  expect(directLines.map(({ name }) => name)).toEqual(offered);

  core.stampTicket({ latestOrderId: 41 });
  await actions.onApplyCouponCode('HAPPY');
  expect(state().error).toBe(slowHours > 0 ? 'Expired' : null);
});

test('work that is dropped uncovers the register, unless someone has set the status since', async () => {
  const { core, state } = await openRegister();
  core.showLoading()();
  expect(state().status).toBe('ready');

  const endFirst = core.showLoading();
  const endSecond = core.showLoading();
  endFirst();
  expect(state().status).toBe('loading');
  core.setTicketError('Declined');
  endSecond();
  expect(state()).toMatchObject({ status: 'error', ticket: { checkoutStatus: 'error' } });
  core.setTicketError(null);
  expect(state()).toMatchObject({ status: 'error', error: null, ticket: { checkoutStatus: 'idle' } });
});

test('a lock that was asked for while a card payment was prepared waits until its sheet closes', async () => {
  const { core } = await openRegister();
  const endPreparation = beginNativeRegisterOperation();
  lockNativeRegister();
  core.setManualCardPayment({ publishableKey: '', clientSecret: '', totalCents: 100, orderId: 1 });
  endPreparation();
  expect(getNativeRegisterAccess().locked).toBe(false);
  core.setManualCardPayment(null);
  expect(getNativeRegisterAccess().locked).toBe(true);
});

test("a saved order gets the ticket's type and table, and a device id is sent nowhere", async () => {
  const { core, service, state } = await openRegister({ ticket: { selectedTableId: 5 } });
  const sync = (latestOrderId: number) =>
    core.services.syncSavedTicketContext({ ...state().ticket, latestOrderId }, 'Saved', { includeCheckoutData: false });
  core.setStatus('loading');
  await sync(-1_000_000_001);
  expect(state().status).toBe('ready');
  await sync(41);
  expect(service.sent().filter((sent) => / order\//.test(sent))).toEqual([
    expect.stringMatching(/order\/41\/orderType\/1/),
    expect.stringMatching(/order\/41.*12/),
  ]);
  expect(state().message).toBe('Saved');
});

test('Test Mode stamps the open ticket and outlasts a restart', async () => {
  const first = await openRegister({ ticket: { cart: [cartLine()] } });
  first.actions.onTestModeChange(true);
  expect(first.ticket()).toMatchObject({ testMode: true, cart: [{ lineId: 'a' }] });
  await settle();
  first.close();
  expect((await startRegister()).ticket().testMode).toBe(true);
});

test('the Debit Reader is offered for "1" and "true" only, and follows a change', async () => {
  const setting = 'GET configuration/getByParameter/debitReaderEnabled';
  const { core, service } = await openRegister({ script: { [setting]: { id: 1, value: 'TRUE' } } });
  expect(core.getDebitReaderEnabled()).toBe(false);
  service.script[setting] = { id: 1, value: '1' };
  sharedRequestCoordinator.invalidateAll();
  device.events.emit('brivel:debit-reader-setting');
  await settle();
  expect(core.getDebitReaderEnabled()).toBe(true);
});

describe('the Debit Reader', () => {
  const setting = 'GET configuration/getByParameter/debitReaderEnabled';
  const on = { id: 1, value: '1' };
  const lost = new TypeError('Network request failed');

  /** The answer, and then one each time that the tablet wakes. */
  async function open(reply: Script[string]) {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { core, service } = await openRegister({ businessType: 'cannabis', script: { [setting]: reply } });
    await vi.advanceTimersByTimeAsync(8000);
    return {
      isOffered: core.getDebitReaderEnabled,
      reads: () => service.sent().filter((sent) => sent === setting).length,
      async wake(next: Script[string]) {
        service.script[setting] = next;
        sharedRequestCoordinator.invalidateAll();
        testDevice.changeAppState('background');
        testDevice.changeAppState('active');
        await vi.advanceTimersByTimeAsync(8000);
      },
      async returnFromOutage(next: Script[string]) {
        service.script[setting] = next;
        connectivityStore.setNetworkConnected(false);
        await settle();
        connectivityStore.setNetworkConnected(true);
        await vi.advanceTimersByTimeAsync(8000);
      },
    };
  }

  test('outlasts a tablet that wakes before its Wi-Fi, and goes when the business switches it off', async () => {
    const { isOffered, wake } = await open(on);
    await wake(lost);
    expect(isOffered()).toBe(true);
    await wake({ ...on, value: '0' });
    expect(isOffered()).toBe(false);
  });

  test('comes with the line to a register that was opened without one', async () => {
    const { isOffered, returnFromOutage } = await open(lost);
    expect(isOffered()).toBe(false);
    await returnFromOutage(on);
    expect(isOffered()).toBe(true);
  });

  test.each([[null], [failure(404)]])(
    'that a business never had is not asked for after an outage: %j',
    async (none) => {
      const { reads, returnFromOutage } = await open(none);
      const before = reads();
      await returnFromOutage(none);
      expect(reads()).toBe(before);
    },
  );
});

test('the shelf hides what the order type or the room does not sell', async () => {
  const products = [
    menuProduct(1, 'Taco', 10, 1),
    { ...menuProduct(2, 'Soup', 5, 1), dineInOnly: true },
    { ...menuProduct(3, 'Preroll', 8, 1), productCannabisModel: { barcodeId: 'ab7' } },
  ];
  const { core, register } = await openRegister({ script: { 'GET product/50/0': products } });
  const shelf = () => core.getVisibleProducts().map(({ name }) => name);
  expect(shelf()).toEqual(['Taco', 'Soup', 'Preroll']);
  core.changeTicket({ selectedOrderTypeId: 2 });
  expect(shelf()).toEqual(['Taco', 'Preroll']);

  register.setOptions({ lockedCannabisRoomType: 'consumption', allowedCannabisInventory: [{ barCode: 'AB7 ' }] });
  expect(shelf()).toEqual(['Preroll']);
  core.setState({ storeGapSalesEnabled: true });
  expect(shelf()).toEqual(['Taco', 'Preroll']);
});

test('the register outlives its screen, but not its owner', async () => {
  await prepareStore();
  const stop = vi.fn();
  const keeper = createRegisterKeeper(() => ({ start: vi.fn(() => stop), resume: vi.fn(), setOptions: vi.fn() }));
  const first = keeper.registerFor({});
  keeper.show(first);
  keeper.show(keeper.registerFor({}));
  expect([first.start.mock.calls.length, first.resume.mock.calls.length, stop.mock.calls.length]).toEqual([1, 1, 0]);

  await authStore.setStoreId(4);
  expect(stop).toHaveBeenCalledOnce();
  expect(keeper.registerFor({})).not.toBe(first);
});
