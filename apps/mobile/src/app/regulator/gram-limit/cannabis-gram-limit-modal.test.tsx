import { failure, heldReply, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { lockNativeRegister, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { press } from '../../../testing/controls';
import { CannabisGramLimitModal, type CannabisGramLimitModalProps } from './cannabis-gram-limit-modal';

const PREVIEW = 'POST cannabis-compliance/orders/40/metadata-gap-sale/preview';
const REFRESH = 'POST cannabis-compliance/admin/stores/3/rld/production/inventory-refresh?roomType=retail';
const REJECTION = { message: 'Over the limit', limitGrams: 56, currentGrams: 100 };
const VAPE = {
  orderDetailId: 90,
  productId: 7,
  productName: 'Vape',
  orderQuantity: 1,
  rldInferredWeight: 100,
  calculatedLineGrams: 100,
};
const SPLIT = { storeId: 3, reportedRldGrams: 100, localOrderGrams: 1, validLines: [], affectedLines: [VAPE] };

const button = (name: string) => screen.queryByRole('button', { name });
const field = (label: string | RegExp) => screen.getByLabelText<HTMLInputElement>(label);

beforeEach(async () => {
  resetCoreState();
  await signInForTest({ businessType: 'cannabis' });
  setActiveCashierSession({ cashierId: 5, cashierName: 'Sam' });
});

async function showModal(script: Script, props: Partial<CannabisGramLimitModalProps> = {}) {
  const service = scriptAppService({ [PREVIEW]: SPLIT, ...script });
  const modal = (changes = {}) => (
    <CannabisGramLimitModal error={REJECTION} orderId={40} storeId={3} onClose={() => {}} {...props} {...changes} />
  );
  const { rerender } = render(modal());
  await act(settle);
  return { ...service, change: (changes: Partial<CannabisGramLimitModalProps>) => rerender(modal(changes)) };
}

test('a gap sale needs the cashier’s tick and the right PIN, which no attempt leaves behind', async () => {
  const authorized = { orderId: 40, captureMode: 'LOCAL_ONLY' };
  const { sent, change } = await showModal({
    'POST manager-override': { id: 8 },
    'POST manager-override/8/approve': inTurn(failure(422, 'Wrong PIN'), { id: 8, approvalToken: 't' }),
    'POST cannabis-compliance/orders/40/metadata-gap-sale/authorize': authorized,
  });
  expect(screen.getByText('RLD calculation: 1 × 100 g = 100 g')).toBeTruthy();
  expect(screen.getByText('All cannabis lines are affected.')).toBeTruthy();
  await press('Review gap-sale split');
  await userEvent.type(field(/^Reason note/), 'Wrong potency');
  await userEvent.type(field(/user ID$/), '2');
  await userEvent.type(field('Manager PIN'), '1111');
  await press('Authorize gap sale');
  expect(screen.getByRole('alert').textContent).toBe('Confirm the active cashier before continuing.');
  expect(sent()).toEqual([PREVIEW]);

  await userEvent.click(screen.getByRole('checkbox', { name: 'I confirm the active cashier is Sam.' }));
  await press('Authorize gap sale');
  expect(screen.getByRole('alert').textContent).toBe('Wrong PIN');
  expect([field('Manager PIN').value, field(/user ID$/).value]).toEqual(['', '2']);

  const onAuthorized = vi.fn();
  change({ onAuthorized });
  await userEvent.type(field('Manager PIN'), '1234{Enter}');
  await act(settle);
  expect(onAuthorized.mock.calls).toEqual([[authorized]]);
});

test.each([
  ['a lock', () => lockNativeRegister()],
  ['another cashier', () => setActiveCashierSession({ cashierId: 6, cashierName: 'Kim' })],
])('neither the tick nor the manager’s PIN outlasts %s', async (_, change) => {
  await showModal({});
  await press('Review gap-sale split');
  await userEvent.click(screen.getByRole('checkbox'));
  await userEvent.type(field('Manager PIN'), '1234');
  expect(field('Manager PIN').value).toBe('1234');
  act(change);
  expect([screen.queryByRole('checkbox', { checked: true }), field('Manager PIN').value]).toEqual([null, '']);
});

test('a split that doesn’t prove the rejection blocks, until a refresh brings one that does', async () => {
  const { sent } = await showModal({ [PREVIEW]: inTurn({ ...SPLIT, reportedRldGrams: 99 }, SPLIT) });
  expect(screen.getByText('Payment is still blocked.')).toBeTruthy();
  expect(button('Review gap-sale split')).toBeNull();
  await press('Refresh RLD inventory');
  expect(sent()).toEqual([PREVIEW, REFRESH, PREVIEW]);
  expect(screen.queryByRole('alert')).toBeNull();
  expect(button('Review gap-sale split')).not.toBeNull();
});

test('a line’s handler gets its ids and shows its failure; a single unit can’t be reduced', async () => {
  const onRemoveOrReplace = vi.fn(() => Promise.reject(new Error('The order is locked.')));
  await showModal({}, { onRemoveOrReplace, onDecreaseQuantity: () => {} });
  expect(button('Reduce order quantity')).toBeNull();
  await press('Remove / replace');
  expect(onRemoveOrReplace.mock.calls).toEqual([[90, 7]]);
  expect(screen.getByRole('alert').textContent).toBe('The order is locked.');
});

test('an earlier order’s late preview isn’t offered for an unsaved ticket', async () => {
  const held = heldReply();
  const { change, sent } = await showModal({ [PREVIEW]: held.reply });
  change({ orderId: null });
  await act(() => held.release(SPLIT));
  expect(screen.getByRole('group', { name: 'Brivel order' }).textContent).toContain('Not reported');
  expect([button('Review gap-sale split'), screen.queryByText(/How to finish payment/)]).toEqual([null, null]);
  expect(sent()).toEqual([PREVIEW]);
});
