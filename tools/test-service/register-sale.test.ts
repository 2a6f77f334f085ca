import { brivelApi, ordersRepository, sharedRequestCoordinator } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import { answeringDialogs, resetOfflineState } from '@brivel/offline/testing';
import { createCardReaderFlow, createTerminalBoot, getOrderPaymentSummary } from '@brivel/payments';
import { addProductToCart, buildSplitItemSubOrdersFromSummary } from '@brivel/sale-rules';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createCounterWords } from '../test-counter/words';
import { startTestService, type TestService } from '.';
import { enterDemo, loadedRegister, PATIENCE, signIn } from './online-register';

let service: TestService;
beforeAll(async () => void (service = await startTestService()));
afterAll(() => service.close());
beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
});

type Register = Awaited<ReturnType<typeof loadedRegister>>;

/** Adds three products, takes a second of the first, removes the last, and gives 10 % off the second. */
async function ringUp({ actions, core, ticket, register }: Register): Promise<number> {
  for (const product of core.getVisibleProducts().slice(0, 3)) {
    await actions.onSelectProduct(product.id);
    if (core.getState().productDetail)
      await actions.onProductDetailConfirmCart(addProductToCart(ticket().cart, product));
  }
  const [first = '', second = '', third = ''] = ticket().cart.map(({ lineId }) => lineId);
  await actions.onIncreaseLine(first);
  actions.onRemoveLine(third);
  const undiscounted = register.getState().checkout.total;
  actions.onUpdateLineDiscount(second, { mode: 'percent', value: 10, label: '10 % off' });

  expect(core.getState().error).toBeNull();
  expect(ticket().cart.map(({ quantity }) => quantity)).toEqual([2, 1]);
  const { total } = register.getState().checkout;
  expect(total).toBeLessThan(undiscounted);
  return total;
}

async function attachGuest({ actions, state }: Register): Promise<void> {
  actions.onGuestSearchChange('555');
  await actions.onGuestSearch();
  await actions.onGuestSelect(state().guestResults[0]?.id ?? 0);
}

async function expectPaid({ state, ticket }: Register, total: number): Promise<number> {
  expect(state()).toMatchObject({ status: 'ready', error: null, cashConfirmation: { totalDue: total } });
  expect(ticket()).toMatchObject({ cart: [], checkoutStatus: 'completed' });
  const orderId = ticket().latestOrderId ?? 0;
  sharedRequestCoordinator.invalidateAll();
  const order = asRecord(await ordersRepository.getAdminOrder(orderId));
  expect([order.paid, Number(order.totalAmount)]).toEqual([true, total]);
  expect(order.orderDetailsModelList).toHaveLength(2);
  expect(getOrderPaymentSummary(order).hasRemainingBalance).toBe(false);
  expect(buildSplitItemSubOrdersFromSummary(order, null)).toMatchObject([{ totalAmount: total }]);
  return orderId;
}

test.each([
  ['a restaurant', () => signIn(service, 'restaurant')],
  ['the demo restaurant', () => enterDemo('restaurant')],
])('%s: the order that the kitchen was sent is the one that is paid', async (_, enter) => {
  await enter();
  await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: '1' });
  const opened = await loadedRegister();
  const total = await ringUp(opened);
  await vi.waitFor(() => expect(opened.ticket().latestOrderId).not.toBeNull(), PATIENCE);
  const sentOrderId = opened.ticket().latestOrderId;

  expect(await opened.actions.onPreflightCharge()).toBe(true);
  await opened.actions.onPrepareCashCheckout({ cashTendered: 200 });
  expect(await expectPaid(opened, total)).toBe(sentOrderId);
  expect(opened.state().cashConfirmation?.changeDue).toBeCloseTo(200 - total, 5);
});

test.each(['lost-reply', 'belated'] as const)(
  'after a kitchen send (%s) that the service cannot be asked about, no copy is left beside the sale',
  async (kind) => {
    const business = await signIn(service, 'restaurant');
    await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: '1' });
    const opened = await loadedRegister();
    const { clientOrderKey } = opened.ticket();
    service.disturb({ kind, only: /^POST order\/kiosk\/save/, times: 1 });
    service.disturb({ kind: 'error', status: 400, only: /^GET kds/ });
    const total = await ringUp(opened);
    await opened.actions.onPrepareCashCheckout({ cashTendered: 200 });
    service.recover();
    // Some name an order only to whoever looks it up.
    const mayBeUnnamed = service.forms.some((name) => /^(new-order-unnamed|repeated-order-refused)$/.test(name));
    if (mayBeUnnamed && opened.state().error) await opened.actions.onPrepareCashCheckout({ cashTendered: 200 });
    await expectPaid(opened, total);
    expect(business.demo().orders.filter((order) => order.clientOrderKey === clientOrderKey)).toHaveLength(1);
  },
);

test.each([
  ['a dispensary', () => signIn(service, 'dispensary')],
  ['the demo dispensary', () => enterDemo('cannabis')],
])('%s: a guest, a quote, the checked totals, the dispense and the cash', async (_, enter) => {
  await enter();
  const opened = await loadedRegister();
  await attachGuest(opened);
  const total = await ringUp(opened);
  await vi.waitFor(
    () => expect(opened.context.cannabisCompliance).toMatchObject({ blockedMessage: null, checkoutAllowed: true }),
    PATIENCE,
  );

  expect([await opened.actions.onPreflightCharge(), opened.state().error]).toEqual([true, null]);
  const checkedOrderId = opened.ticket().latestOrderId;
  await opened.actions.onPrepareCashCheckout();
  const orderId = await expectPaid(opened, total);
  expect(orderId).toBe(checkedOrderId);
  expect(await brivelApi.cannabisCompliance.status(orderId)).toMatchObject({ status: 'COMPLETE' });
});

test('a card is charged the total of the ticket, and recorded on its order', async () => {
  const business = await signIn(service, 'restaurant');
  const reader = (testDevice.cardReader = createCounterWords().wordReader(createFakeCardReader()));
  const opened = await loadedRegister();
  onTestFinished(createTerminalBoot().start());
  const { actions, state, context } = opened;
  const total = await ringUp(opened);

  actions.onPaymentOptionSelect(context.paymentOptions.find((option) => option.supportsCardPresent)?.id ?? 0);
  await actions.onPrepareCardPresentCheckout();
  const payment = state().terminalPayment;
  if (!payment) throw new Error(`No sheet opened: ${state().error}`);
  for (const { id, amountCents: amount } of business.cards.intents) {
    reader.intents.set(id, { id, amount, status: 'requiresPaymentMethod' });
  }
  const sheet = createCardReaderFlow(() => ({
    ...payment,
    onSuccess: actions.onTerminalPaymentSuccess,
    onClose: actions.onDismissTerminalPayment,
  }));
  sheet.start();
  await sheet.pay();
  await sheet.finish(false);

  expect(await expectPaid(opened, total)).toBe(payment.orderId);
  expect(reader.charged.map(({ amount }) => amount)).toEqual([Math.round(total * 100)]);
  expect(state().terminalPayment).toBeNull();
});

test('a saved ticket waits unpaid at the service, and a cleared one leaves no order', async () => {
  const business = await signIn(service, 'restaurant');
  await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: '1' });
  const opened = await loadedRegister();
  const ordersOf = (key: string) => business.demo().orders.filter((order) => order.clientOrderKey === key);

  const savedKey = opened.ticket().clientOrderKey;
  const total = await ringUp(opened);
  await opened.actions.onSaveTicket();
  expect(ordersOf(savedKey)).toMatchObject([{ paid: false, totalAmount: total }]);

  const clearedKey = opened.ticket().clientOrderKey;
  await ringUp(opened);
  await answeringDialogs(opened.actions.onClearCart(), 'Clear cart');
  expect(opened.state()).toMatchObject({ message: 'Cart cleared.', ticket: { cart: [] } });
  expect(ordersOf(clearedKey).filter((order) => !asRecord(order).deleted)).toEqual([]);
});
