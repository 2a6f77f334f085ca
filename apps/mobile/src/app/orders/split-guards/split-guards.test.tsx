import { getActiveCashierSession, setActiveCashierSession } from '@brivel/core';
import { expect, test, vi } from 'vitest';
import { assertSplitOrderUnchanged, flushLatestSplitSave, type SplitSaves } from '.';
import { captureNativeSavedOrderAction } from '../action-guard';

const ORDER = { id: 4, totalAmount: 20, tax: 1.5, orderPaymentModelList: [{ amount: 5 }] };

test.each([
  ['it was paid', { paid: true }],
  ['a tip was added', { tips: 0.01 }],
  ['another register took a payment', { orderPaymentModelList: [{ amount: 5 }, { amount: 1 }] }],
  ['it got another product', { orderDetailsModelList: [{ productId: 2, quantity: 1 }] }],
  ['it was cancelled', { orderStatusModel: { status: 'Canceled' } }],
  ['a payment was refunded', { orderPaymentModelList: [{ amount: 5, refundAmount: 2 }] }],
])('a split is not charged after %s', (_, change) => {
  expect(() => assertSplitOrderUnchanged(ORDER, { ...ORDER, tax: '1.50', tips: null })).not.toThrow();
  expect(() => assertSplitOrderUnchanged(ORDER, { ...ORDER, ...change })).toThrow('Reload the split before charging.');
});

test.each([
  ['restaurant', false],
  ['cannabis', true],
])('another guest, in a %s, stops a split: %s; another table or answer never does', (businessType, stops) => {
  const loaded = { ...ORDER, businessType, customerId: 8 };
  const seated = { tableNumber: 5, orderCheckoutDataList: [{ fieldName: 'Name', fieldValue: 'Ana' }] };
  expect(() => assertSplitOrderUnchanged(loaded, { ...loaded, ...seated })).not.toThrow();
  const isStopped = () => assertSplitOrderUnchanged(loaded, { ...loaded, customerId: 9 });
  if (stops) expect(isStopped).toThrow('Reload the split');
  else expect(isStopped).not.toThrow();
});

const savesWith = (saves: Partial<SplitSaves>): SplitSaves => ({
  waitForQueuedSave: () => Promise.reject(new Error('An earlier save failed.')),
  currentDraftFingerprint: () => 'a',
  savedDraftFingerprint: () => 'a',
  hasSaveError: () => false,
  hasMissingIds: () => false,
  retrySave: () => Promise.resolve(),
  ...saves,
});

test('an edit made during a save is saved too', async () => {
  const drafts = ['b', 'c'];
  const saved = ['a'];
  await flushLatestSplitSave(
    savesWith({
      currentDraftFingerprint: () => drafts[0] ?? 'c',
      savedDraftFingerprint: () => saved.at(-1) ?? null,
      retrySave: () => Promise.resolve(saved.push(...drafts.splice(0, 1))),
    }),
  );
  expect(saved).toEqual(['a', 'b', 'c']);
});

test('a service that hands out no ids is asked once more, not for ever', async () => {
  const retrySave = vi.fn<() => Promise<void>>().mockResolvedValue();
  await expect(flushLatestSplitSave(savesWith({ hasMissingIds: () => true, retrySave }))).rejects.toThrow('check IDs');
  expect(retrySave).toHaveBeenCalledOnce();
});

test('an action is dropped once its screen has closed, or the session was written even with the same cashier', () => {
  let isOpen = true;
  const holds = captureNativeSavedOrderAction(4, () => isOpen);
  expect(holds()).toBe(true);
  isOpen = false;
  expect(holds()).toBe(false);
  isOpen = true;
  setActiveCashierSession(getActiveCashierSession());
  expect(holds()).toBe(false);
});
