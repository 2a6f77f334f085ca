import { heldReply, settle, type SentRequest } from '@brivel/api/testing';
import { asRecord } from '@brivel/core/values';
import { lineWith, offerWith, resolved } from '@brivel/marketing/testing';
import { adultGuest } from '@brivel/payments/testing';
import type { CartLineVariant, MarketingOfferTerms, RestaurantPosTicket } from '@brivel/records';
import { describe, expect, test } from 'vitest';
import { openRegister } from '../../testing';

const RESOLVE = 'POST marketing/offers/resolve';

/** A guest with two linked specials, A at 5.00 and B at 3.00, has scanned A. */
async function scanned(terms: MarketingOfferTerms = {}, setup: Parameters<typeof openRegister>[0] = {}) {
  const linked = { redemptionGroup: 'G', ...terms };
  const relatedOffers = [
    resolved(offerWith(linked)),
    resolved(offerWith(linked, { code: 'B', productId: 2, price: 3 })),
  ];
  const answers = relatedOffers.map((member) => ({ ...member, relatedOffers }));
  const resolve = ({ body }: SentRequest) => answers.find(({ offer }) => offer.code === asRecord(body).code);
  const opened = await openRegister({ ...setup, script: { [RESOLVE]: resolve } });
  const first = { ...resolved(offerWith(linked)), relatedOffers };
  const guestId = opened.ticket().selectedGuest?.id ?? null;
  expect(await opened.actions.onRedeemMarketingOffer(first, undefined, guestId)).toBe(true);

  const confirm = (productId: number, quantity = 1) =>
    opened.actions.onProductDetailConfirmCart([
      ...(opened.state().productDetail?.emailOfferGroup?.stagedCart ?? []),
      lineWith({ lineId: `line ${productId}`, productId, quantity }),
    ]);
  return { ...opened, first, confirm };
}

test('an offer prices the chosen line and attaches its guest, unless a cheaper special has turned up', async () => {
  const offer = resolved(offerWith());
  const cheaper = { type: 'CHEAPER_LINKED_SPECIAL', comparisonBasis: 'BASE_PRICE', productId: 1, storeId: 3 };
  const advisory = { ...cheaper, specialProductId: 8, specialProductName: 'Slice', specialPrice: 4, offerPrice: 5 };
  const script = { [RESOLVE]: { ...offer, priceAdvisories: [advisory] } };
  const { actions, service, state, ticket } = await openRegister({ script, ticket: { cart: [lineWith()] } });
  expect(await actions.onRedeemMarketingOffer(offer, 'a', null)).toBe(false);
  expect(state().error).toContain('A lower-priced special became available. Slice');

  service.script[RESOLVE] = offer;
  expect(await actions.onRedeemMarketingOffer(offer, 'a', null)).toBe(true);
  expect(ticket()).toMatchObject({ cart: [{ unitPrice: 5, marketingOfferCode: 'A' }], selectedGuest: { id: 9 } });
});

describe('a drink at 3.50 under an offer of 5.00', () => {
  const boba = { groupId: 4, variantId: 7, name: 'Boba' };
  const productVariantGroups = [
    { id: 4, minSelections: 0, variantList: [{ id: 7, name: 'Boba', price: 2, defaultSelected: true }] },
  ];
  const product = { id: 1, name: 'Tea', basePrice: 3.5, productVariantGroups };
  const offer = resolved(offerWith({ modifierRules: [{ ...boba, treatment: 'INCLUDED' }] }), { product });
  const drink = (price: number, ...variants: CartLineVariant[]) =>
    lineWith({ name: 'Tea', unitPrice: price, basePrice: price, variants });
  const script = { [RESOLVE]: offer, 'GET product/1/pos-detail': product };

  test.each([
    ['alone is never dearer for it', [], false],
    ['with its free boba is cheaper', [{ ...boba, price: 2 }], true],
  ])('%s', async (_, variants, isApplied) => {
    const onTicket = await openRegister({ script, ticket: { cart: [drink(3.5, ...variants)] } });
    expect(await onTicket.actions.onRedeemMarketingOffer(offer, 'a', null)).toBe(isApplied);
    expect(onTicket.ticket().cart[0]?.unitPrice).toBe(isApplied ? 5 : 3.5);

    const added = await openRegister({ script });
    await added.actions.onRedeemMarketingOffer(offer, undefined, null);
    const chosen = drink(5, ...variants.map((variant) => ({ ...variant, price: 0 })));
    expect(await added.actions.onProductDetailConfirmCart([chosen])).toBe(isApplied);
    expect(added.state().error).toBe(isApplied ? null : 'This special would raise the price of Tea.');
  });

  test('keeps the boba that makes it cheaper', async () => {
    const { actions, ticket } = await openRegister({ script, ticket: { cart: [drink(3.5, { ...boba, price: 2 })] } });
    await actions.onRedeemMarketingOffer(offer, 'a', null);
    await actions.onEditCartLine('a');
    expect(await actions.onProductDetailConfirmCart([drink(5)])).toBe(false);
    expect(await actions.onProductDetailConfirmCart([drink(5, { ...boba, price: 0 })])).toBe(true);
    expect(ticket().cart).toMatchObject([{ marketingOfferCode: 'A', unitPrice: 5, variants: [{ name: 'Boba' }] }]);
  });

  test('that staff sold at 6.00 keeps it and can be edited', async () => {
    const { actions, ticket } = await openRegister({ script, ticket: { cart: [drink(6)] } });
    await actions.onRedeemMarketingOffer(offer, 'a', null);
    await actions.onEditCartLine('a');
    expect(await actions.onProductDetailConfirmCart([{ ...drink(5), lineNote: 'No ice' }])).toBe(true);
    expect(ticket().cart).toMatchObject([{ marketingOfferCode: 'A', unitPrice: 5, lineNote: 'No ice' }]);
  });
});

test("a dispensary's ticket gets the licence and the card of the offer's guest", async () => {
  const offer = resolved(offerWith());
  const userOtherInfoModel = { customerType: 'Medical', mmjStateIDNumber: 'M-1' };
  const { actions, ticket } = await openRegister({
    businessType: 'cannabis',
    script: { [RESOLVE]: offer, 'GET user/9': { id: 9, licenceNumber: 'T1', userOtherInfoModel } },
    ticket: { cart: [lineWith()] },
  });
  expect(await actions.onRedeemMarketingOffer(offer, 'a', null)).toBe(true);
  await settle();
  expect(ticket()).toMatchObject({
    cart: [{ marketingOfferCode: 'A' }],
    cannabisSaleMode: 'MEDICAL',
    selectedGuest: { rawGuest: { licenceNumber: 'T1', userOtherInfoModel } },
  });
});

test('linked specials reach the ticket together, and a refused line can be corrected', async () => {
  const { actions, confirm, first, state, ticket } = await scanned();
  await confirm(1, 2);
  expect(state().error).toBe('Configure one unit for this linked special.');
  expect(await confirm(1)).toBe(false);
  expect([state().message, ticket().cart]).toEqual(['Choose options for special 2 of 2.', []]);

  expect(await confirm(2)).toBe(true);
  expect(ticket()).toMatchObject({ cart: [{ unitPrice: 5 }, { unitPrice: 3 }], selectedGuest: { id: 9 } });
  expect(state()).toMatchObject({
    productDetail: null,
    message: 'Customer added · 2 configured email specials applied.',
  });
  expect(await actions.onRedeemMarketingOffer(first, undefined, 9)).toBe(false);
});

test.each([
  [9, ' Apply the reward again.'],
  [8, ''],
])('the reward of guest %d goes with a special for guest 9', async (id, note) => {
  const loyaltyRedemption = { rewardId: 1, rewardName: '$5 off', pointsRequired: 50, discountAmount: 5 };
  const ticket = { cart: [lineWith()], selectedGuest: adultGuest({}, { id }), loyaltyRedemption };
  const offer = resolved(offerWith());
  const { actions, ...one } = await openRegister({ script: { [RESOLVE]: offer }, ticket });
  expect(await actions.onRedeemMarketingOffer(offer, 'a', id)).toBe(true);
  expect([one.ticket().loyaltyRedemption, one.state().message]).toEqual([
    null,
    `Customer added · ${offer.offer.productName} special applied.${note}`,
  ]);

  const { confirm, state } = await scanned({}, { ticket: { ...ticket, cart: [] } });
  await confirm(1);
  await confirm(2);
  expect(state().message).toBe(`Customer added · 2 configured email specials applied.${note}`);
});

test('the kitchen may get its order while a special is configured', async () => {
  const { confirm, core, ticket } = await scanned({}, { ticket: { cart: [lineWith({ productId: 3 })] } });
  await confirm(1);
  core.stampTicket({ latestOrderId: 41 });
  expect(await confirm(2)).toBe(true);
  expect(ticket()).toMatchObject({ latestOrderId: 41, cart: [{}, { unitPrice: 5 }, { unitPrice: 3 }] });
});

test('closing the sheet halfway leaves the very same ticket', async () => {
  const { actions, confirm, context, first, service, ticket } = await scanned();
  const before = ticket();
  await confirm(1);
  const check = heldReply();
  service.script[RESOLVE] = check.reply;
  const confirming = confirm(2);
  await settle();
  actions.onCloseProductDetail();
  await check.release(first);
  expect(await confirming).toBe(false);
  expect(ticket()).toBe(before);
  expect(context.emailOfferGroupRef.current).toBeNull();
});

test('after a refused commit, the next confirm commits the corrected line', async () => {
  const { confirm, ticket } = await scanned(
    { quantityEach: true },
    { terms: { validateCannabisCartChange: (cart) => cart.every(({ quantity }) => quantity < 5) } },
  );
  await confirm(1);
  expect([await confirm(2, 9), ticket().cart]).toEqual([false, []]);
  expect(await confirm(2, 4)).toBe(true);
  expect(ticket().cart.map(({ quantity }) => quantity)).toEqual([1, 4]);
});

async function awaitingOrderType(ended: Partial<RestaurantPosTicket> = {}) {
  const ticket = { selectedOrderTypeId: 2, ...ended };
  const opened = await scanned({ allowedOrderTypes: ['DINE_IN', 'DELIVERY'] }, { ticket });
  await opened.confirm(1);
  await opened.confirm(2);
  return opened;
}

test.each([
  [3, 5, { serviceMode: 'delivery', selectedOrderTypeId: 3, selectedTableId: null }],
  [1, 5, { serviceMode: 'dine_in', selectedOrderTypeId: 1, selectedTableId: 5 }],
  [1, 99, { cart: [], checkoutError: 'Choose a table from this store, or skip table selection.' }],
  [2, null, { cart: [], checkoutError: 'Choose an eligible order type for every special.' }],
])('order type %d with table %s', async (orderTypeId, tableId, outcome) => {
  const { actions, ticket } = await awaitingOrderType();
  const tap = () => actions.onConfirmEmailOfferFulfillment(orderTypeId, tableId);
  expect(await Promise.all([tap(), tap()])).toEqual([!('cart' in outcome), false]);
  expect(ticket()).toMatchObject(outcome);
});

test.each(['completed', 'idle'] as const)(
  'a special begins the next sale under its own order type, while the %s ticket still names the last order',
  async (checkoutStatus) => {
    const { actions, ticket } = await awaitingOrderType({ latestOrderId: 41, checkoutStatus });
    expect(await actions.onConfirmEmailOfferFulfillment(1, null)).toBe(true);
    expect(ticket()).toMatchObject({ latestOrderId: null, selectedOrderTypeId: 1, cart: [{}, {}] });
  },
);

test.each(['cart', 'payment'])('a %s that comes between stops the commit', async (what) => {
  const { actions, context, first, service, ticket } = await awaitingOrderType();
  const check = heldReply();
  service.script[RESOLVE] = check.reply;
  const committing = actions.onConfirmEmailOfferFulfillment(1, null);
  await settle();
  if (what === 'cart') actions.onAddCustomProduct(1);
  else context.orderMutationInFlightRef.take();
  await check.release(first);
  expect([await committing, ticket().selectedGuest, ticket().selectedOrderTypeId]).toEqual([false, null, 2]);
});
