import { failure, heldReply, inTurn, settle, type Script } from '@brivel/api/testing';
import { authStore, connectivityStore, setActiveCashierSession } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { cartLine } from '@brivel/payments/testing';
import { toastMessage } from '@brivel/ui/messages';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openRegister, startRegister } from '../testing';
import { createPostCheckoutTicket } from '../ticket';

const SAVE = 'POST order/kiosk/save';
const ORDER = 'GET order/admin/41';
const SETTING = 'GET configuration/getByParameter/sendToKDS';

async function open(script: Script = {}, businessType?: string) {
  const opened = await openRegister({
    businessType,
    script: { [SETTING]: failure(404), [SAVE]: { id: 41 }, [ORDER]: { id: 41 }, ...script },
  });
  return {
    ...opened,
    sends: () => opened.service.requests.filter(({ path }) => path === 'order/kiosk/save').map(({ body }) => body),
    async ring(quantity: number, fields = {}) {
      opened.core.changeTicket({ cart: [cartLine({ quantity, ...fields })] });
      await settle();
    },
  };
}

test('the first send creates the order, a quantity updates it, and a discount sends nothing', async () => {
  const { ring, sends, ticket } = await open();
  await ring(1);
  expect(ticket().latestOrderId).toBe(41);
  await ring(1, { lineDiscount: { label: 'Staff', mode: 'percent', value: 10 } });
  await ring(2);
  expect(sends()).toMatchObject([{ kdsTicketState: 'PROVISIONAL' }, { id: 41 }]);
});

test.each([
  ['paid', { paid: true }, []],
  ['deleted', { deleted: true }, [[expect.stringMatching(/^Order #41 was deleted or merged/)]]],
  [
    'changed',
    { orderDetails: [{ productId: 9, productName: 'Flan', basePrice: 9, quantity: 1 }] },
    [
      [
        'Order #41 was changed under Orders or at another station. What is new on this ticket is sent once you save it.',
      ],
    ],
  ],
])('an order that was %s at another station is not written over', async (_, change, told) => {
  const warn = vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockReturnValue();
  const { ring, sends, service } = await open();
  await ring(1);
  service.script[ORDER] = { id: 41, ...change };
  await ring(2);
  // Each return of the connection tries again.
  connectivityStore.setServerReachable(false);
  connectivityStore.recordSuccess();
  await settle();
  expect(sends()).toHaveLength(1);
  expect(warn.mock.calls).toEqual(told);
  service.script[ORDER] = { ...asRecord(sends()[0]), id: 41 };
  await ring(3);
  expect(sends()).toHaveLength(2);
});

test.each([
  ['a shop', 'retail', 'true', 0],
  ['"false"', 'restaurant', 'false', 0],
  ['"FALSE"', 'restaurant', 'FALSE', 1],
])('%s', async (_, businessType, value, count) => {
  const { ring, sends } = await open({ [SETTING]: { value } }, businessType);
  await ring(1);
  expect(sends()).toHaveLength(count);
});

test('a setting that could not be read is asked for again, and an unsent change goes out on reconnecting', async () => {
  const { ring, sends, service } = await open({ [SETTING]: inTurn(failure(403), { value: '1' }) });
  connectivityStore.setNetworkConnected(false);
  await ring(1);
  expect(sends()).toEqual([]);
  connectivityStore.setNetworkConnected(true);
  await settle();
  expect(sends()).toHaveLength(1);
  expect(service.sent().filter((sent) => sent === SETTING)).toHaveLength(2);
});

test.each([
  ['seems to have made no order', { found: false }, [undefined, undefined, 41]],
  ['made an order', { found: true, orderId: 41, kdsTicketState: 'PROVISIONAL' }, [undefined, 41]],
  ['made an order that is paid by now', { found: true, orderId: 41, kdsTicketState: 'COMMITTED' }, [undefined]],
  ['cannot be asked about', failure(400), [undefined, undefined, 41]],
])('after a send without an answer that %s, no second order is made', async (_, lookup, ids) => {
  const { ring, sends, service } = await open({ [SAVE]: inTurn(failure(408), { id: 41 }) });
  await ring(1);
  service.script['GET kds/orders/sync'] = lookup;
  await ring(2);
  expect(sends().map((order) => asRecord(order).id)).toEqual(ids);
  const saves = service.requests.filter(({ path, body }) => path === 'order/kiosk/save' && !asRecord(body).id);
  expect(new Set(saves.map(({ headers }) => headers['x-idempotency-key'])).size).toBe(1);
});

test('a ticket that a restart has brought back updates the order that it had', async () => {
  const { core, close, service } = await open();
  core.changeTicket({ cart: [cartLine()] });
  await core.services.persistCartDraftNow();
  close();
  service.script['GET kds/orders/sync'] = { found: true, orderId: 41, kdsTicketState: 'PROVISIONAL' };
  const before = service.sent().length;
  await startRegister();
  await settle();
  const sent = service.requests.slice(before).filter(({ path }) => path === 'order/kiosk/save');
  expect(sent.map(({ body }) => asRecord(body).id)).toEqual([41]);
});

test('an open ticket that an expired session left waits for the PIN of whoever goes on with it', async () => {
  const { ring, sends, service } = await open();
  setActiveCashierSession({ cashierId: null });
  await ring(1);
  expect(sends()).toEqual([]);
  setActiveCashierSession({ cashierId: 5, cashierName: 'Ann' });
  await settle();
  expect(sends()).toMatchObject([{ cashierId: 5, cashierName: 'Ann' }]);
  expect(service.requests.find(({ path }) => path === 'order/kiosk/save')?.headers['x-acting-cashier-id']).toBe('5');
});

test.each([
  ['an expired sign-in refused waits for whoever opens the sale screen next', 401, null],
  ['was refused otherwise goes out by itself', 400, 41],
])('a ticket that %s, once the sign-in is renewed', async (_, status, orderId) => {
  const release = authStore.takeRenewal();
  onTestFinished(() => release?.());
  const { ring, core, service, ticket } = await open({ [SAVE]: failure(status) });
  await ring(1);
  core.setState({ isFocused: false });
  await settle();
  service.script[SAVE] = { id: 41 };
  await authStore.setAuth('renewed', 'acme', { preserveLogin: true });
  connectivityStore.setServerReachable(false);
  await settle();
  connectivityStore.recordSuccess();
  await settle();
  expect(ticket().latestOrderId).toBe(orderId);
  core.setState({ isFocused: true });
  await settle();
  expect(ticket().latestOrderId).toBe(41);
});

test("the ticket's key is on the device before its order is asked for", async () => {
  const writes = vi.spyOn(device.storage, 'setItem');
  const { ring, sends, ticket } = await open({ [SAVE]: heldReply().reply });
  await ring(1);
  const isKept = writes.mock.calls.some(([, value]) => value.includes(ticket().clientOrderKey));
  writes.mockRestore();
  expect([sends().length, isKept]).toEqual([1, true]);
});

test('a send without an answer is not repeated for a register that was closed meanwhile', async () => {
  vi.useFakeTimers();
  const { ring, sends, close } = await open({ [SAVE]: new TypeError('Network request failed') });
  const ringing = ring(1);
  await vi.advanceTimersByTimeAsync(100);
  await ringing;
  close();
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(sends()).toHaveLength(1);
});

test.each([
  ['its first send', 0],
  ['an update', 1],
])('a payment that waits for %s is not held up by its repeats', async (_, earlierSends) => {
  const { ring, sends, service, core } = await open();
  if (earlierSends > 0) await ring(1);
  service.script['GET kds/orders/sync'] = { found: true, orderId: 41, kdsTicketState: 'PROVISIONAL' };
  const held = heldReply();
  service.script[SAVE] = inTurn(held.reply(), { id: 41 });
  await ring(2);
  core.orderMutationInFlightRef.take();
  const waiting = core.services.awaitCurrentAutosendMutation();
  await held.release(new TypeError('Network request failed'));
  expect([await waiting, sends().length]).toEqual([null, earlierSends + 1]);
});

test.each<[string, unknown]>([
  ['answered', { id: 41 }],
  ['cut off', new TypeError('Network request failed')],
])('a card that is taken offline keeps its ticket when an earlier send is %s', async (_, answer) => {
  const held = heldReply();
  const { ring, sends, core, ticket, service } = await open({ [SAVE]: inTurn(held.reply(), { id: 41 }) });
  service.script['GET kds/orders/sync'] = { found: false };
  await ring(1);
  const cardId = -1_000_000_001;
  core.changeTicket({ latestOrderId: cardId, checkoutStatus: 'review' });
  await held.release(answer);
  await core.services.awaitCurrentAutosendMutation();
  expect([ticket().latestOrderId, sends().length]).toEqual([cardId, 1]);
});

test('a payment that begins while the earlier order is looked for stops the send', async () => {
  const held = heldReply();
  const { ring, sends, service, core } = await open({ [SAVE]: inTurn(failure(400), { id: 41 }) });
  await ring(1);
  service.script['GET kds/orders/sync'] = held.reply;
  await ring(2);
  core.orderMutationInFlightRef.take();
  await held.release({ found: false });
  expect(sends()).toHaveLength(1);
});

test('lines added during a send lead to exactly one more', async () => {
  const held = heldReply();
  const { ring, sends, core } = await open({ [SAVE]: held.reply });
  await ring(1);
  await ring(2);
  await ring(3);
  const first = core.services.awaitCurrentAutosendMutation();
  await held.release({ id: 41 });
  await held.release({ id: 41 });
  expect([await first, sends().length]).toEqual([41, 2]);
  expect(await core.services.awaitCurrentAutosendMutation()).toBeNull();
});

test('nothing is sent while a payment takes the order over, nor after it has failed', async () => {
  const held = heldReply();
  const { ring, sends, core } = await open({ [SAVE]: held.reply });
  await ring(1);
  await ring(2);
  const release = core.orderMutationInFlightRef.take();
  await held.release({ id: 41 });
  core.setTicketError('Declined');
  release?.();
  await settle();
  expect(sends()).toHaveLength(1);
});

test("an order that is not the autosend's own is left alone", async () => {
  const { ring, sends, core } = await open();
  await ring(1);
  core.services.releaseKdsAutosendOwnership();
  await ring(2);
  expect(sends()).toHaveLength(1);
});

test("a late answer is not adopted by the next sale, and the next guest's equal order is sent", async () => {
  const held = heldReply();
  const { ring, sends, core, ticket, state, service } = await open({ [SAVE]: held.reply });
  const finishSale = () => core.setTicket(createPostCheckoutTicket(ticket(), state().snapshot, 1, null));
  await ring(1);
  finishSale();
  await held.release({ id: 41 });
  expect(ticket().latestOrderId).toBeNull();

  service.script[SAVE] = { id: 42 };
  // Nothing was sent under the new key, so no earlier order has to be looked for.
  service.script['GET kds/orders/sync'] = failure(408);
  await ring(1);
  finishSale();
  await settle();
  await ring(1);
  expect(sends()).toHaveLength(3);
});
