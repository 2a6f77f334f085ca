import { failure, inTurn, scriptAppService, shown, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { beforeEach, expect, test } from 'vitest';
import { createAdjustmentFlow } from './adjustment-flow';
import { canFinalize, canPreview } from './adjustment-state';
import { fetchOnlineOrderState } from './online-calls';
import { isOnlineOrderManaged } from './online-state';
import { cartLine } from './saved-cart-line';

const STATE = { status: 'AUTHORIZED', revision: 2, allowSubstitutions: true };
const order = normalizeMobileSavedOrder({ id: 9, items: [{ id: 5, productId: 3, name: 'Tacos', basePrice: 4 }] });
const [TACOS] = order.items;
if (!TACOS) throw new Error('The order has no line.');

const panel = () => shown(createAdjustmentFlow(() => ({ order, onUpdated: () => undefined })));
const online = (script: Script) => scriptAppService({ 'GET order/9/online-state': STATE, ...script });

beforeEach(async () => {
  await signInForTest();
});

test.each([
  [{ status: 'LEGACY', marketplace: true }, '', true],
  [{ status: 'LEGACY', workflowManaged: true }, 'ONLINE', false],
  [{ status: 'AUTHORIZED', workflowManaged: false }, '', false],
  [{ status: 'PAYMENT_FAILED' }, '', true],
  [{ status: 'DRAFT' }, ' website ', true],
  [{ status: 'DRAFT' }, 'CASHIER', false],
  [{ status: 'PAY_AT_PICKUP', revision: 1 }, 'CASHIER', true],
])('%j from "%s" is managed online: %s', async (state, orderSource, isManaged) => {
  online({ 'GET order/9/online-state': state });
  expect(isOnlineOrderManaged({ orderSource }, await fetchOnlineOrderState(9))).toBe(isManaged);
});

test('what is committed is what was previewed, under the same key when it is tried again', async () => {
  const service = online({
    'GET product/3/pos-detail': { id: 3 },
    'POST order/9/amendments/preview': { state: STATE, withinAllowance: true },
    'POST order/9/amendments': inTurn(failure(409, 'Try again.'), {}),
  });
  const flow = await panel();
  flow.remove(TACOS);
  flow.typeReason(' Out of salsa ');
  expect([canPreview(flow.getState()), canFinalize(flow.getState())]).toEqual([true, false]);

  flow.setNoteExtra(true);
  await flow.configure(TACOS);
  flow.stageEdited([{ ...cartLine(TACOS), addons: [{ addonId: 1, name: 'Lime', unitPrice: 0.5, quantity: 3 }] }]);
  expect(canPreview(flow.getState())).toBe(false);
  flow.typeAgreement('By phone');
  await flow.previewChanges();
  flow.typeAgreement('Ana, by phone');
  await flow.commit();
  expect(service.sent()).not.toContain('POST order/9/amendments');

  await flow.previewChanges();
  await flow.commit();
  expect(flow.getState().message).toBe('Try again.');
  await flow.commit();
  const [previewed, first, second] = service.requests.filter(({ method }) => method === 'POST').slice(1);
  expect(previewed?.body).toMatchObject({
    expectedRevision: 2,
    reason: 'Out of salsa',
    operationId: second?.headers['x-idempotency-key'],
    changes: [
      {
        action: 'UPDATE',
        orderDetailId: 5,
        item: { orderDetailsAddOnModelList: [{ addonName: 'Lime x3', addonPrice: 1.5 }] },
      },
    ],
  });
  expect([first?.body, second?.body]).toEqual([previewed?.body, previewed?.body]);
  expect(flow.getState()).toMatchObject({ changes: [], preview: null, message: null, busy: false });
});

test('finalizing again repeats the operation, and an unpaid order’s warning outlasts the reload', async () => {
  const service = online({ 'POST order/9/finalize': inTurn(failure(409), failure(409), { status: 'PAYMENT_FAILED' }) });
  // Coming back into view builds the card anew.
  await (await panel()).finalize('PREPARED');
  const flow = await panel();
  for (const action of ['PREPARED', 'PICKUP'] as const) await flow.finalize(action);
  const keys = service.requests.flatMap(({ headers }) => headers['x-idempotency-key'] ?? []);
  expect([keys.length, keys[0] === keys[1], keys[1] === keys[2]]).toEqual([3, true, false]);

  flow.leave();
  const rebuilt = await panel();
  expect(rebuilt.getState().message).toContain('Keep the order until payment is resolved.');
  await rebuilt.toggleAdjusting();
  expect((await panel()).getState().message).toBeNull();
});
