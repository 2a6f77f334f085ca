/*
 * Renders the loyalty panel against a scripted guest repository and checks what the cashier sees
 * and what is handed to the sale. The tests cover the order and the limit of the offers, the
 * notice on an applied reward that has gained value, and an answer that arrives after the cart was
 * emptied. The panel loads in effects, so each test lets them settle before it looks.
 */
import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { guestCrmRepository } from '@brivel/guests';
import { cartLine } from '@brivel/payments/testing';
import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { button, isDisabled, press, shows } from '../testing/show-sale';
import { CustomerLoyaltyPanel, type CustomerLoyaltyPanelProps } from './customer-loyalty-panel';

const onApplyLoyaltyReward = vi.fn();
/**
 * One shared array, because the panel asks for a new preview whenever the cart is a different
 * object.
 */
const CART = [cartLine()];
const panel = (props: Partial<CustomerLoyaltyPanelProps> = {}) => (
  <CustomerLoyaltyPanel
    selectedGuest={{ id: 9, loyaltyPoints: null }}
    cart={CART}
    businessType="restaurant"
    operatingStoreId={3}
    loyaltyRedemption={null}
    onApplyLoyaltyReward={onApplyLoyaltyReward}
    {...props}
  />
);
/**
 * The points follow the id, so reward 2 costs 200. The two amounts add up to 0.30000000000000004
 * in floating point, which lets the tests see that the sum is rounded to 0.3.
 */
const option = (id: number, eligible: boolean) => {
  const amounts = { pointsRequired: 100 * id, discountAmount: 0.1, pennySaleAmount: 0.2 };
  return { rewardId: String(id), rewardName: `Reward ${id}`, eligible, ...amounts };
};

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
  // One reward row is enough, but there has to be one: without rewards the flow never asks for a
  // preview.
  vi.spyOn(guestCrmRepository, 'fetchRewards').mockResolvedValue([{ id: 1 }]);
});

test('the first three rewards are offered on the service’s balance, and an eligible one is handed on', async () => {
  vi.spyOn(guestCrmRepository, 'fetchLoyaltyBalance').mockResolvedValue({ balance: 1250 });
  const rewardOptions = [1, 2, 3, 4].map((id) => option(id, id === 1));
  const preview = vi.spyOn(guestCrmRepository, 'previewLoyaltyCheckout').mockResolvedValue({ rewardOptions });
  render(panel());
  await act(settle);
  // The guest is given with null points, so 1250 can only have come from the fetched balance.
  expect(preview.mock.lastCall?.[0]).toMatchObject({ customerId: 9, customerPoints: 1250 });
  // Reward 4 falls outside the three that are shown. Reward 2 is listed but can't be pressed, and
  // names its points because the option carries no reason.
  expect([shows('1,250 pts'), shows('Reward 4'), isDisabled(button(/200 pts required/))]).toEqual([true, false, true]);
  await press(button(/100 pts - \$0\.30/));
  // The id arrives as a number though the service sent text, and `eligible` is not passed along.
  expect(onApplyLoyaltyReward.mock.calls).toEqual([
    [{ rewardId: 1, rewardName: 'Reward 1', pointsRequired: 100, discountAmount: 0.3 }],
  ]);
});

test('the rewards that the guest can have come first', async () => {
  // The eligible 2 and 5 move to the front in their own order, and 1 is the first of the others.
  // That makes three, so 3 and 4 are cut off.
  const rewardOptions = [1, 2, 3, 4, 5].map((id) => option(id, id === 2 || id === 5));
  vi.spyOn(guestCrmRepository, 'previewLoyaltyCheckout').mockResolvedValue({ rewardOptions });
  render(panel());
  await act(settle);
  expect(screen.getAllByText(/^Reward \d$/).map(({ textContent }) => textContent)).toEqual([
    'Reward 2',
    'Reward 5',
    'Reward 1',
  ]);
});

// Reward 1 is worth 0.3 now, so 0.1 has gained and 0.3 has not. In the last case three other
// eligible rewards stand before it, which puts it fourth and out of the list.
test.each([
  ['less than it would now', 0.1, [2], true, true],
  ['as much as it would now', 0.3, [2], true, false],
  ['less, and the guest could not have it again', 0.1, [2], false, false],
  ['less, and would not be offered again', 0.1, [2, 3, 4], true, false],
])('an applied reward that gives %s', async (_, discountAmount, others, eligible, isTold) => {
  const rewardOptions = [...others.map((id) => option(id, true)), option(1, eligible)];
  vi.spyOn(guestCrmRepository, 'previewLoyaltyCheckout').mockResolvedValue({ rewardOptions });
  const loyaltyRedemption = { rewardId: 1, rewardName: 'Reward 1', pointsRequired: 100, discountAmount };
  render(panel({ loyaltyRedemption }));
  await act(settle);
  expect(shows('Now worth $0.30. Remove it and apply it again.')).toBe(isTold);
});

test('a cart emptied during a preview ends the wait, and the late answer is dropped', async () => {
  vi.spyOn(guestCrmRepository, 'fetchLoyaltyBalance').mockRejectedValue(new Error('Down'));
  const held = heldReply();
  vi.spyOn(guestCrmRepository, 'previewLoyaltyCheckout').mockImplementation(async () => {
    await held.reply();
    return { rewardOptions: [option(1, true)] };
  });
  const { rerender } = render(panel());
  await act(settle);
  screen.getByText('Checking rewards...');
  // The preview for the empty cart returns at once, clears the waiting flag and makes the held one
  // outdated. Releasing that one afterwards must not bring Reward 1 back.
  rerender(panel({ cart: [] }));
  await act(() => held.release());
  screen.getByText('No eligible rewards for this cart.');
  // The balance request failed and the guest has no known points, so there is no number to show.
  screen.getByText('Balance unavailable');
});
