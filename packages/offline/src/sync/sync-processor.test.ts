import { ApiHttpError } from '@brivel/api';
import { failure, heldReply, inTurn, type Script, scriptAppService, settle } from '@brivel/api/testing';
import { connectivityStore, offlineStorage, setActiveCashierSession, sha256Namespace } from '@brivel/core';
import { soldText } from '@brivel/sale-rules';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createSyncProcessor, replayQueuedOrder, type ReplayPrinting } from '.';
import { type OfflineOperationType, offlineOrderQueue as outbox, sentLines } from '../outbox';
import { openPreparedRegister } from '../testing';

const SAVE = 'POST order/kiosk/save';
const LOOKUP = 'GET kds/orders/sync?storeId=3&clientOrderKey=pos%3A1';
const READ = 'GET order/admin/812';
const PAY = 'POST order/paid/cash/812';
const TICKET = { storeId: 3, clientOrderKey: ' pos:1 ' };
const UNKNOWN = 'Queued order outcome is unknown. Check Orders before retrying this ticket.';
const NOTHING = { processed: 0, failed: 0 };

beforeEach(async () => {
  await openPreparedRegister();
});

function setUp(script: Script, cash = NOTHING) {
  const processor = createSyncProcessor({ outbox, synchronizeCash: async () => cash });
  const printing = {
    print: vi.fn<ReplayPrinting['print']>(async () => ({ success: false, message: 'Paper out.' })),
    updateOrderMapping: vi.fn<ReplayPrinting['updateOrderMapping']>(async () => {}),
  };
  processor.connectPrinting(printing);
  return { service: scriptAppService({ [READ]: { id: 812 }, ...script }), processor, printing };
}

const errors = async () => (await outbox.getQueue()).map(({ error }) => error);

test.each([
  ['a reply without an id', {}, 'did not return an order id', { found: true, orderId: 812 }, 812, 0],
  ['a timeout', {}, 'Timed out', { found: true, orderId: 812 }, 812, 0],
  ['a refusal', {}, 'Sold out.', { found: true, orderId: 812 }, 'Sold out.', 0],
  ['an order that is not there', {}, 'No network', { found: false }, UNKNOWN, 900],
  ['a lookup that fails', {}, 'No network', failure(400), UNKNOWN, 900],
  ['a deleted order', {}, 'No network', { found: true, orderId: 812, deleted: true }, UNKNOWN, 900],
  ['no store', { storeId: 0 }, 'No network', { found: true, orderId: 812 }, UNKNOWN, 0],
  ['a cut-off change to an order that existed', { id: 812 }, 'No network', { found: true, orderId: 812 }, UNKNOWN, 0],
  ['a change that the service has had', { id: 812 }, 'Already been processed', { found: true, orderId: 812 }, 812, 0],
])('settling %s', async (_, fields, message, lookup, outcome, waited) => {
  scriptAppService({ [LOOKUP]: lookup });
  vi.useFakeTimers();
  const start = Date.now();
  const refusal = new ApiHttpError({ method: 'POST', path: 'order/kiosk/save', status: 422, message });
  const send = vi.fn(() => (message.startsWith('did not') ? Promise.resolve({}) : Promise.reject(refusal)));
  const ended = replayQueuedOrder({ ...TICKET, ...fields }, send, () => {})
    .catch((error: Error) => error.message)
    .then((result) => [result, Date.now() - start]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await ended).toEqual([outcome, waited]);
  expect(send).toHaveBeenCalledOnce();
});

test('a cash order is saved and paid in one pass, each under its own stored key', async () => {
  const { service, processor, printing } = setUp(
    { [SAVE]: { orderId: 812 }, [READ]: { id: 812 } },
    { processed: 2, failed: 1 },
  );
  const { localId } = await outbox.saveOrderOffline(TICKET, 'cash', { cashTendered: 20 });
  const [saveKey, payKey] = (await outbox.getQueue()).map(({ idempotencyKey }) => idempotencyKey);
  printing.updateOrderMapping.mockRejectedValue(new Error('The print jobs cannot be read.'));

  expect(await processor.startSync()).toEqual({ processed: 4, failed: 1 });
  expect(service.sent()).toEqual([LOOKUP, SAVE, READ, PAY]);
  expect(service.requests.map(({ headers }) => headers['x-idempotency-key'])).toEqual([
    undefined,
    saveKey,
    undefined,
    payKey,
  ]);
  expect(printing.updateOrderMapping.mock.calls).toEqual([[localId, 812]]);
  expect(await outbox.getQueue()).toEqual([]);
});

const FOUND = { found: true, orderId: 812, kdsTicketState: 'COMMITTED' };
const STATUS = 'GET cannabis-compliance/orders/812/status';
const savesOf = ({ requests }: ReturnType<typeof scriptAppService>) =>
  requests.filter(({ method }) => method === 'POST').map(({ body }) => body);

async function endBackOff() {
  await outbox.saveQueue((await outbox.getQueue()).map((operation) => ({ ...operation, lastAttemptAt: null })));
}

test.each<[string, object, Script, object[], number]>([
  ['is unpaid gets its lines', {}, { [LOOKUP]: FOUND }, [{ id: 812 }], 0],
  ['is paid is left alone', {}, { [LOOKUP]: FOUND, [READ]: { id: 812, paid: true } }, [], 0],
  ['cannot be asked about now is waited for', {}, { [LOOKUP]: failure(408) }, [], 1],
  ['can never be asked about is not', {}, { [LOOKUP]: failure(403) }, [TICKET], 0],
  [
    'is dispensed is left alone',
    { businessType: 'cannabis' },
    { [LOOKUP]: FOUND, [STATUS]: { status: 'COMPLETE' } },
    [],
    1,
  ],
  [
    'is not dispensed gets its lines',
    { businessType: 'cannabis' },
    { [LOOKUP]: FOUND, [STATUS]: failure(404) },
    [{ id: 812 }],
    0,
  ],
])("a saved ticket's earlier order that %s", async (_, fields, script, saves, failed) => {
  const { service, processor } = setUp({ [SAVE]: { id: 812 }, ...script });
  await outbox.saveOrderOffline({ ...TICKET, ...fields }, 'save');
  expect(await processor.startSync()).toMatchObject({ failed });
  expect(savesOf(service)).toMatchObject(saves);
});

test('a ticket that was saved before an update of the app still brings its order its newer lines', async () => {
  const taco = { productId: 7, productName: 'Taco', quantity: 1, price: 5 };
  const kitchens = { id: 812, totalAmount: 5, orderDetailsModelList: [taco] };
  const saved = { ...TICKET, totalAmount: 10, orderDetailsModelList: [{ ...taco, quantity: 2 }] };
  const noted = [{ clientOrderKey: 'pos:1', sent: [sha256Namespace(soldText(kitchens))], most: {} }];
  await offlineStorage.set('brivel:sent-lines:v1', noted);
  const { service, processor } = setUp({ [SAVE]: { id: 812 }, [LOOKUP]: FOUND, [READ]: kitchens });
  await outbox.saveOrderOffline(saved, 'save');
  expect(await processor.startSync()).toEqual({ processed: 1, failed: 0 });
  expect(savesOf(service)).toMatchObject([{ id: 812, totalAmount: 10 }]);
});

test('an order that an earlier save has made still gets the newer lines when it could not be read at first', async () => {
  const taco = { productId: 7, productName: 'Taco', quantity: 1, price: 5 };
  const earlier = { ...TICKET, totalAmount: 5, orderDetailsModelList: [taco] };
  const saved = { ...TICKET, totalAmount: 10, orderDetailsModelList: [{ ...taco, quantity: 2 }] };
  const { service, processor } = setUp({
    [SAVE]: { id: 812 },
    [LOOKUP]: inTurn({ found: false }, FOUND),
    [READ]: inTurn(failure(408), { ...earlier, id: 812 }),
  });
  await sentLines.note(earlier);
  await outbox.saveOrderOffline(saved, 'save');
  expect(await processor.startSync()).toEqual({ processed: 0, failed: 1 });
  await endBackOff();
  expect(await processor.startSync()).toEqual({ processed: 1, failed: 0 });
  expect(savesOf(service)).toMatchObject([{ totalAmount: 10 }, { id: 812, totalAmount: 10 }]);
});

describe('an order that somebody else has seen to', () => {
  const line = (productName: string) => ({ productId: productName.length, productName, quantity: 1 });
  const orderOf = (...names: string[]) => ({ id: 812, totalAmount: 5 * names.length, items: names.map(line) });
  const saved = {
    ...TICKET,
    id: 812,
    totalAmount: 10,
    discount: 1,
    orderDetailsModelList: [line('Taco'), line('Cola')],
  };

  const part = { orderPaymentModelList: [{ amount: 5 }] };

  async function replay(order: object, paymentType: 'save' | 'cash' = 'save') {
    const { service, processor } = setUp({ [READ]: order, [SAVE]: { id: 812 } });
    await sentLines.note({ ...TICKET, ...orderOf('Taco') });
    await outbox.saveOrderOffline(saved, paymentType);
    const result = await processor.startSync();
    expect(savesOf(service)).toEqual([]);
    return { processor, result };
  }

  test.each([
    ['more', { ...orderOf('Taco', 'Cola', 'Churros'), discount: 1 }],
    ['the same, and was paid', { ...orderOf('Taco', 'Cola'), discount: 1, paid: true }],
    ['the same, and was paid in part', { ...orderOf('Taco', 'Cola'), discount: 1, ...part }],
  ])('ends the save silently when it holds %s', async (_, order) => {
    expect((await replay(order)).result).toEqual({ processed: 1, failed: 0 });
    expect([testDevice.dialogs, await outbox.getQueue()]).toEqual([[], []]);
  });

  test.each([
    ['changed', orderOf('Taco', 'Churros')],
    ['paid', { ...orderOf('Taco'), paid: true }],
    ['paid in part', { ...orderOf('Taco', 'Cola', 'Churros'), discount: 1, ...part }],
    ['deleted', { ...orderOf('Taco', 'Cola'), discount: 1, deleted: true }],
  ])('is left as it is when it was %s, and staff are told once what had been saved', async (change, order) => {
    const { processor, result } = await replay(order);
    expect(result).toEqual({ processed: 0, failed: 1 });
    await endBackOff();
    await processor.startSync();
    expect(testDevice.dialogs).toMatchObject([
      {
        title: `Order #812 was ${change} under Orders or at another station`,
        message: expect.stringMatching(/:\n1 × Taco\n1 × Cola\nDiscount \$1\.00\nTotal \$10\.00$/),
      },
    ]);
    expect(connectivityStore.getState().failedSyncCount).toBe(1);

    testDevice.dialogs[0]?.press('OK');
    await vi.waitFor(() => expect(connectivityStore.getState().failedSyncCount).toBe(0));
    await endBackOff();
    await processor.startSync();
    expect([testDevice.dialogs, await outbox.getQueue()]).toEqual([[], []]);
    expect(await outbox.getOfflineOrders()).toMatchObject([{ syncStatus: 'synced' }]);
  });

  test('is told of by the newest save alone', async () => {
    await outbox.saveOrderOffline({ ...saved, totalAmount: 5 }, 'save');
    expect((await replay(orderOf('Taco', 'Churros'))).result).toEqual({ processed: 1, failed: 1 });
    expect(testDevice.dialogs).toMatchObject([{ message: expect.stringContaining('Total $10.00') }]);
  });

  test('keeps the save of a ticket that was paid in cash for review', async () => {
    await replay(orderOf('Taco', 'Churros'), 'cash');
    await settle();
    expect(testDevice.dialogs).toEqual([]);
    expect(await errors()).toEqual([
      'Order #812 was changed under Orders or at another station, and was left as it is.',
      'The original order must synchronize before its cash payment.',
    ]);
  });
});

test.each([
  ['', 5],
  [', also when the clock was set back between them', -3_600_000],
])('of two saves of one ticket, the older never brings its lines back%s', async (_, later) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const lookups = inTurn(failure(408), { found: false }, FOUND);
  const { service, processor } = setUp({ [SAVE]: { id: 812 }, [LOOKUP]: lookups });
  await outbox.saveOrderOffline({ ...TICKET, totalAmount: 5 }, 'save');
  vi.setSystemTime(Date.now() + later);
  await outbox.saveOrderOffline({ ...TICKET, totalAmount: 9 }, 'save');
  await processor.startSync();
  await endBackOff();
  await processor.startSync();
  expect(savesOf(service)).toMatchObject([{ totalAmount: 9 }, { id: 812, totalAmount: 9 }]);
});

test.each([
  ['is paid already', {}, { [READ]: { id: 812, paid: true } }, []],
  ['is not read', {}, { [READ]: {} }, ['The service did not send this order. Try again.']],
  [
    'was deleted',
    {},
    { [READ]: { id: 812, paid: true, deleted: true } },
    ['Queued payment order was deleted. Review Orders before retrying.'],
  ],
  [
    'was refused',
    {},
    { [SAVE]: failure(422, 'Sold out.') },
    ['Sold out.', 'The original order must synchronize before its cash payment.'],
  ],
  [
    'is an old cannabis sale',
    { biotrackSalePayload: {} },
    {},
    ['Legacy cannabis offline payment requires DAV2I reconciliation before capture.'],
  ],
])('no cash is sent for an order that %s', async (_, details, script, left) => {
  const { service, processor } = setUp({ [SAVE]: { id: 812 }, ...script });
  await outbox.saveOrderOffline(TICKET, 'cash', details);
  await processor.startSync();
  expect(await errors()).toEqual(left);
  expect(service.sent()).not.toContain(PAY);
  expect(connectivityStore.getState().failedSyncCount).toBe(left.length);
});

test.each<[OfflineOperationType, object, string[]]>([
  ['ORDER_CHECKOUT', TICKET, []],
  ['ORDER_UPDATE', {}, ['Unsupported queued operation ORDER_UPDATE; retained for review.']],
  ['RECEIPT_SNAPSHOT', {}, []],
  ['RECEIPT_SNAPSHOT', { plainText: 'Taco' }, ['Paper out.']],
])('replaying %s %j', async (type, payload, left) => {
  const { processor } = setUp({ 'POST order/cashier/checkout': { id: 812 } });
  await outbox.enqueue(type, payload, -5);
  await processor.startSync();
  expect(await errors()).toEqual(left);
});

test('one pass runs at a time, and a change of cashier leaves the ticket to its owner, under the same key', async () => {
  const held = heldReply();
  const { service, processor } = setUp({ [SAVE]: held.reply });
  await outbox.saveOrderOffline(TICKET, 'save');
  connectivityStore.setServerReachable(false);
  expect(await processor.startSync()).toEqual(NOTHING);
  connectivityStore.recordSuccess();

  const pass = processor.startSync();
  const idle = vi.fn();
  void processor.waitUntilIdle().then(idle);
  await settle();
  expect(await processor.startSync()).toEqual(NOTHING);
  expect(idle).not.toHaveBeenCalled();
  setActiveCashierSession({ cashierId: 8 });
  await held.release({ id: 812 });
  expect([await pass, idle.mock.calls.length]).toEqual([NOTHING, 1]);

  expect(await processor.startSync()).toEqual(NOTHING);
  expect(connectivityStore.getState().pendingSyncCount).toBe(1);
  setActiveCashierSession({ cashierId: 7 });
  service.script[SAVE] = { id: 812 };
  expect(await processor.startSync()).toEqual({ processed: 1, failed: 0 });
  const [first, second] = service.requests.flatMap(({ headers }) => headers['x-idempotency-key'] ?? []);
  expect(second).toBe(first);
  // The service may have repeated its answer to another save of the ticket, which had other lines.
  expect(savesOf(service)).toMatchObject([TICKET, TICKET, { id: 812 }]);
});

test('a pass that fails frees the processor and whoever waits for it', async () => {
  const processor = createSyncProcessor({ outbox, synchronizeCash: () => Promise.reject(new Error('No grant.')) });
  const pass = processor.startSync();
  await processor.waitUntilIdle();
  await expect(pass).rejects.toThrow('No grant.');
  await expect(processor.startSync()).rejects.toThrow('No grant.');
});
