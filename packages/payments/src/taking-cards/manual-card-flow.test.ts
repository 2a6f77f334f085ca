import { failure, heldReply, scriptAppService, settle, shown } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { createFakeKeyedCard, DECLINED_CARD, testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { createManualCardFlow } from '.';
import { buildReconcileSubmitFn } from '../reconcile';
import { createReconcileServices } from '../reconcile/reconcile-services';

const CHARGE = {
  publishableKey: 'pk',
  clientSecret: 'pi_7_secret_x',
  totalCents: 1080,
  tipCents: 80,
  orderId: 44,
};
const RECORDED = ['POST order/payment/partial-pay/manual-card/44', 'PATCH order/paid/44'];

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2 });
});

test.each([
  ['approved', 'its sheet was taken away', {}, RECORDED],
  ['approved', 'another cashier took over', {}, RECORDED],
  ['declined', 'another cashier took over', { error: DECLINED_CARD }, []],
])('a card that is %s after %s never reaches the ticket that is open now', async (_, event, answer, sent) => {
  const card = heldReply();
  testDevice.keyedCard = Object.assign(createFakeKeyedCard(), { confirm: card.reply });
  const service = scriptAppService();
  const reconcile = createReconcileServices();
  reconcile().setSubmitFn(buildReconcileSubmitFn());
  const told = { onSuccess: vi.fn<() => void>(), onDecline: vi.fn<() => void>() };
  const inputs = { ...CHARGE, ...told };
  const flow = await shown(createManualCardFlow(() => inputs, reconcile));
  void flow.pay();
  await settle();
  if (event.startsWith('its')) flow.leave();
  else setActiveCashierSession({ cashierId: 7 });
  await card.release(answer);

  setActiveCashierSession({ cashierId: 2 });
  await reconcile().flushPendingReconciles();
  expect([told.onSuccess.mock.calls, told.onDecline.mock.calls]).toEqual([[], []]);
  const toOrder = service.requests.filter(({ method, path }) => method !== 'GET' && path.startsWith('order/'));
  expect(toOrder.map(({ method, path }) => `${method} ${path}`)).toEqual(sent);
  const body = { amount: 10.8, tipAmount: 0.8, paymentIntentId: 'pi_7' };
  if (sent.length > 0) expect(toOrder[0]?.body).toMatchObject(body);
});

test.each([
  ['another station has paid', { paid: true }, 'Order #44 was already paid.'],
  ['another station has raised its total', { totalAmount: 12 }, 'has changed'],
  ['its sheet was taken away', {}, null],
])('while a card is typed for an order, %s: it is not charged', async (event, change, message) => {
  const typing = heldReply();
  const form = (testDevice.keyedCard = Object.assign(createFakeKeyedCard(), { present: typing.reply }));
  let order = { id: 44, totalAmount: 10.8, paid: false };
  scriptAppService({ 'GET order/admin/44': () => order });
  const onSuccess = vi.fn<() => void>();
  const inputs = { ...CHARGE, onSuccess };
  const reconcile = createReconcileServices();
  const flow = await shown(createManualCardFlow(() => inputs, reconcile));
  void flow.pay();
  await settle();
  order = { ...order, ...change };
  if (event.startsWith('its')) flow.leave();
  await typing.release({});
  expect([form.confirmed, onSuccess.mock.calls, await reconcile().findUnrecordedCard(44)]).toEqual([0, [], null]);
  expect(flow.getState()).toMatchObject({
    busy: false,
    errorMessage: message && expect.stringContaining(message),
  });
});

test('a card that was approved before its sheet was taken away is recorded when it is back, and not asked for again', async () => {
  const form = (testDevice.keyedCard = createFakeKeyedCard());
  scriptAppService({ [RECORDED[0] ?? '']: failure(400, 'No.') });
  const reconcile = createReconcileServices();
  reconcile().setSubmitFn(buildReconcileSubmitFn());
  const onSuccess = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error('No.')).mockResolvedValue();
  const inputs = { ...CHARGE, onSuccess };
  const flow = await shown(createManualCardFlow(() => inputs, reconcile));
  await flow.pay();
  flow.leave();
  await settle();

  form.initAnswer = { error: { code: 'Failed', message: 'The PaymentIntent is in a terminal state.' } };
  const again = await shown(createManualCardFlow(() => inputs, reconcile));
  await again.pay();
  expect([form.presented, onSuccess.mock.calls]).toEqual([1, [['pi_7'], ['pi_7']]]);
});

test('nobody takes cash for a card that may have been charged without being told', async () => {
  const form = (testDevice.keyedCard = createFakeKeyedCard());
  scriptAppService();
  const inputs = { ...CHARGE, onSuccess: vi.fn<() => void>() };
  const flow = await shown(createManualCardFlow(() => inputs, createReconcileServices()));
  form.confirmAnswer = { error: { code: 'Failed', message: 'No answer.', isInDoubt: true } };
  await flow.pay();
  expect(flow.getState().errorMessage).toMatch(/^No answer. The card may have been charged/);

  // The form is closed again, which says nothing of the charge before it.
  const { present } = form;
  const close = async () => ({ error: { code: 'Canceled', message: 'Closed.' } });
  form.present = close;
  await flow.pay();
  expect(flow.getState().errorMessage).toMatch(/^Closed. The card may have been charged/);

  Object.assign(form, { present, confirmAnswer: { error: { ...DECLINED_CARD, isInDoubt: true } } });
  await flow.pay();
  form.present = close;
  await flow.pay();
  expect(flow.getState().errorMessage).toBe('Closed.');
});

test.each([
  ['was charged', 'approved', RECORDED],
  ['was not', 'turned down', []],
] as const)('a card that is left in doubt bars its order until Stripe says that it %s', async (_, lookedUp, sent) => {
  const form = (testDevice.keyedCard = createFakeKeyedCard());
  const service = scriptAppService();
  const reconcile = createReconcileServices();
  reconcile().setSubmitFn(buildReconcileSubmitFn());
  const inputs = { ...CHARGE, onSuccess: vi.fn<() => void>() };
  const flow = await shown(createManualCardFlow(() => inputs, reconcile));
  form.confirmAnswer = { error: { code: 'Failed', message: 'No answer.', isInDoubt: true } };
  await flow.pay();
  flow.leave();
  expect(await reconcile().findUnrecordedCard(44)).toMatchObject({ status: 'asked' });

  form.lookedUp = lookedUp;
  await reconcile().flushPendingReconciles();
  const toOrder = service.requests.filter(({ method, path }) => method !== 'GET' && path.startsWith('order/'));
  expect(toOrder.map(({ method, path }) => `${method} ${path}`)).toEqual(sent);
  expect(await reconcile().findUnrecordedCard(44)).toBeNull();
});

test('a declined card whose note the device could not remove frees its order after a restart', async () => {
  const form = (testDevice.keyedCard = createFakeKeyedCard());
  scriptAppService();
  const inputs = { ...CHARGE, onSuccess: vi.fn<() => void>() };
  const flow = await shown(createManualCardFlow(() => inputs, createReconcileServices()));
  const store = device.storage.setItem;
  const writes = vi.spyOn(device.storage, 'setItem');
  writes.mockImplementationOnce(store).mockRejectedValueOnce(new Error('The storage is full.'));
  form.confirmAnswer = { error: DECLINED_CARD };
  await flow.pay();

  form.lookedUp = 'turned down';
  expect(await createReconcileServices()().findUnrecordedCard(44)).toBeNull();
});
