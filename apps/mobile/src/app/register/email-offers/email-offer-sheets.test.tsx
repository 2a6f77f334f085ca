import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { offerWith, resolved } from '@brivel/marketing/testing';
import { cartLine, storeSnapshot } from '@brivel/payments/testing';
import type { EmailOfferResolution } from '@brivel/records';
import type { RestaurantPosViewModel } from '@brivel/register';
import { act, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { button, isDisabled, press, shows, showSale } from '../testing/show-sale';
import { guestView } from '../testing/views';

const CODE = `KQ-${'a'.repeat(22)}`;
const OFFERS = 'GET marketing/offers/guest/70?storeId=3&channel=IN_STORE';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

async function review(resolution: EmailOfferResolution, fields: Partial<RestaurantPosViewModel> = {}) {
  scriptAppService({ [OFFERS]: [resolution.offer], 'POST marketing/offers/resolve': resolution });
  const sale = await showSale({ selectedGuest: guestView(), ...fields });
  await press(button('Available offers'));
  await press(button('Select Pizza'));
  return sale;
}

test('another guest’s offer asks first; a refusal is seen in the sheet, and success closes it', async () => {
  const { actions, change } = await review(resolved(offerWith({}, { code: CODE, price: 0 })));
  expect(['FREE', 'One free item · 1 use left'].map(shows)).toEqual([true, true]);
  async function applyAnswering(answer: string) {
    await press(button('Apply to Taco'));
    testDevice.dialogs[0]?.press(answer);
    await act(settle);
  }
  await applyAnswering('Cancel');
  expect(actions.onRedeemMarketingOffer).not.toHaveBeenCalled();

  await change({ error: 'Add a paid item first.' });
  actions.onRedeemMarketingOffer.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await applyAnswering('Replace customer');
  expect(screen.getByRole('dialog').textContent).toContain('Add a paid item first.');
  await applyAnswering('Replace customer');
  expect(actions.onRedeemMarketingOffer.mock.lastCall?.slice(1, 3)).toEqual(['a', 70]);
  expect(shows('EMAIL SPECIAL')).toBe(false);
});

test.each([
  ['is on the ticket already', 9, /^A linked special is already/, 'Configure linked specials'],
  ['has another guest’s member', 8, /^The linked specials could not be verified/, 'Add special to cart'],
])('a group that %s cannot be added', async (_, customerId, reason, main) => {
  const first = resolved(offerWith({ redemptionGroup: 'duo' }, { code: CODE }));
  const second = resolved(offerWith({ redemptionGroup: 'duo' }, { code: 'B', customerId }));
  const ticketCart = [cartLine(), cartLine({ lineId: 'b', marketingOfferCode: 'B' })];
  await review({ ...first, relatedOffers: [first, second] }, { ticketCart });
  expect([shows(reason), isDisabled(button(main)), shows(/^Apply to/)]).toEqual([true, true, false]);
});

test('the list of one guest’s offers is never shown for the next', async () => {
  const held = heldReply();
  scriptAppService({ [OFFERS]: held.reply });
  const { change } = await showSale({ selectedGuest: guestView() });
  await press(button('Available offers'));
  await change({ selectedGuest: guestView({ id: 71 }) });
  await act(() => held.release([offerWith()]));
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('linked specials take a table only with dine-in, and nothing can be changed while they are checked', async () => {
  const orderTypes = storeSnapshot().storeContext?.orderTypes ?? [];
  const tables = [{ id: 5, label: '12', shape: 'Booth', seats: 4, roomId: 0, status: 'open' as const }];
  const { actions } = await showSale({
    tables,
    emailOfferFulfillment: { offerCodes: ['A'], orderTypes, dineInOnly: false },
  });
  const confirm = button('Confirm order type and add specials');
  expect(isDisabled(confirm)).toBe(true);
  await press(button('Dine In'));
  await press(button(/^Booth 12/));
  await press(confirm);
  await press(button('To Go'));
  actions.onConfirmEmailOfferFulfillment.mockReturnValue(new Promise(() => undefined));
  await press(confirm);
  await press(button('Dine In'));
  expect(actions.onConfirmEmailOfferFulfillment.mock.calls).toEqual([
    [1, 5],
    [2, null],
  ]);
  expect([isDisabled(button('Cancel order type selection')), shows('Dining Room')]).toEqual([true, false]);
});

test.each([
  [70, true, []],
  [9, true, ['The ticket customer no longer matches this offer.']],
  [70, false, ['Only 1 allowed for this special.']],
])(
  'a line’s special, now for guest %i and each unit (%s), is reused without the sheet: %j',
  async (customerId, quantityEach, alerts) => {
    scriptAppService({ 'POST marketing/offers/resolve': resolved(offerWith({ quantityEach }, { customerId })) });
    const ticketCart = [cartLine({ lineId: 'taco', marketingOfferCode: CODE, marketingOfferQuantityEach: true })];
    const { actions } = await showSale({ selectedGuest: guestView(), ticketCart });
    await press(button('Reuse special for Taco'));
    expect(testDevice.dialogs.map(({ message }) => message)).toEqual(alerts);
    expect(actions.onRedeemMarketingOffer).toHaveBeenCalledTimes(1 - alerts.length);
    expect(screen.queryByRole('dialog')).toBeNull();
  },
);
