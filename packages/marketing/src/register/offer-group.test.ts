/*
 * Checks how linked offers are staged, finished and matched to the store's order types. The usual
 * path is start, one staging step for each member, then finish, with the ticket itself left
 * untouched until the returned update. The drink, code B, is the scanned offer in the group tests,
 * and the pizza, code A, is its dearer partner.
 */
import type { EmailOfferResolution, MarketingOffer, PosOrderType } from '@brivel/records';
import { expect, test } from 'vitest';
import { lineWith, offerWith, resolved, ticketOf } from '../testing/offers';
import {
  assertNativeEmailOfferFulfillmentAvailable,
  nativeEmailOfferDineInOnly,
  nativeEmailOfferEligibleOrderTypes,
} from './fulfillment';
import {
  finishNativeEmailOfferGroup,
  nativeEmailOfferGroupIsCurrent,
  nativeEmailOfferGroupMembers,
  stageNativeEmailOfferGroupLine,
  startNativeEmailOfferGroup,
} from './offer-group';

const linked = (fields: Partial<MarketingOffer>) => resolved(offerWith({ redemptionGroup: 'lunch' }, fields));
const pizza = linked({ code: 'A', price: 5 });
const drink = linked({ code: 'B', price: 3, productId: 2 });
const scanOf = (...relatedOffers: EmailOfferResolution[]) => ({ ...drink, relatedOffers });

test('linked offers are staged apart from the ticket, and priced by code at the end', () => {
  const ticket = ticketOf([lineWith({ lineId: 'salad', productId: 7 })]);
  // The drink was scanned, but the pizza comes first because 5 is more than 3. That is why staging
  // the drink next is refused.
  let group = startNativeEmailOfferGroup(ticket, scanOf(drink, pizza), null, 3);
  expect(() => stageNativeEmailOfferGroupLine(group, [...ticket.cart, lineWith()], drink)).toThrow('offer changed');
  group = stageNativeEmailOfferGroupLine(group, [...group.stagedCart, lineWith()], pizza);
  expect(() => finishNativeEmailOfferGroup(group, ticket, scanOf(drink, pizza))).toThrow('every linked special');
  group = stageNativeEmailOfferGroupLine(group, [...group.stagedCart, lineWith({ lineId: 'b', productId: 2 })], drink);

  expect(nativeEmailOfferGroupIsCurrent(group, ticket, 3)).toBe(true);
  // A copied cart with the same lines already counts as a change, because carts are compared by
  // identity.
  for (const change of [{ cart: [...ticket.cart] }, { selectedTableId: 5 }, { latestOrderId: 1 }]) {
    expect(nativeEmailOfferGroupIsCurrent(group, { ...ticket, ...change }, 3)).toBe(false);
  }

  // The pizza now costs 2, so the fresh members come in the other order. Matching by code still
  // gives line a its 2 and line b its 3, and the salad keeps its 10.
  const update = finishNativeEmailOfferGroup(group, ticket, scanOf(drink, linked({ code: 'A', price: 2 })));
  expect(update.cart.map(({ lineId, unitPrice }) => `${lineId} ${unitPrice}`)).toEqual(['salad 10', 'a 2', 'b 3']);
  expect(update).toMatchObject({ selectedGuest: { id: 9 }, pendingMarketingOffer: null });
  // One answer lacks the pizza, the other offers it for product 4. A new price is accepted, a new
  // product is not.
  for (const fresh of [scanOf(drink), scanOf(drink, linked({ code: 'A', productId: 4 }))]) {
    expect(() => finishNativeEmailOfferGroup(group, ticket, fresh)).toThrow('The linked offers changed');
  }
  // The finished cart already has a line with code B, so scanning the drink again is refused at
  // the start.
  expect(() => startNativeEmailOfferGroup(ticketOf(update.cart, 9), drink, 9, 3)).toThrow('one offered unit');
});

// The last case passes the checks on guest, group and duplicates, and fails because the scanned
// code B is not among the related offers.
test.each([
  ['another guest', [drink, linked({ customerId: 8 })], 'changed'],
  ['another group', [drink, resolved(offerWith({ redemptionGroup: 'dinner' }))], 'changed'],
  ['a code twice', [drink, drink], 'changed'],
  ['not the scanned code', [pizza], 'missing'],
])('a group with %s is refused', (_, related, message) => {
  expect(() => nativeEmailOfferGroupMembers(scanOf(...related))).toThrow(message);
});

const salad = lineWith({ lineId: 'salad' });
// The edited line keeps its lineId, so it doesn't look new, but as a copy it is no longer the
// staged object. Two units get past the check for one added line and fail on quantity, since the
// offer lacks quantityEach.
test.each([
  ['an edited staged line', [{ ...salad }, lineWith()], 'one eligible item'],
  ['two new lines', [salad, lineWith(), lineWith({ lineId: 'b' })], 'one eligible item'],
  ['two units', [salad, lineWith({ quantity: 2 })], 'one unit'],
])('%s cannot be staged', (_, cart, message) => {
  const group = startNativeEmailOfferGroup(ticketOf([salad]), pizza, null, 3);
  expect(() => stageNativeEmailOfferGroupLine(group, cart, pizza)).toThrow(message);
});

/**
 * Type 1 has neither a kind nor a raw type, so its label must lead to DINE_IN. Type 3 does not
 * count as TAKEOUT, and type 4 is inactive, which rules it out although its kind would fit.
 */
const ORDER_TYPES: PosOrderType[] = [
  { id: 1, rawType: '', label: 'Dine-in', active: true },
  { id: 2, rawType: 'Counter', label: 'Counter', kind: 'pickup', active: true },
  { id: 3, rawType: 'Take-Out', label: 'Take-Out', active: true },
  { id: 4, rawType: 'Patio', label: 'Patio', kind: 'DINE_IN', active: false },
];
const limited = (...allowedOrderTypes: string[]) => resolved(offerWith({ allowedOrderTypes }));

// An empty list sets no limit. In the third case the two limited members share just DINE_IN, which
// makes the group dine-in only. In the last case the limit comes from the product, which the
// dine-in check doesn't read, so it stays false.
test.each([
  [[limited()], [1, 2, 3], false],
  [[limited('DINE_IN', 'PICKUP', 'TAKEOUT')], [1, 2], false],
  [[limited('DINE_IN', 'PICKUP'), limited(), limited('DINE_IN')], [1], true],
  [[resolved(offerWith(), { product: { id: 1, dineInOnly: true } })], [1], false],
])('order types that suit every member, case %#', (members, ids, dineInOnly) => {
  expect(nativeEmailOfferEligibleOrderTypes(members, ORDER_TYPES).map(({ id }) => id)).toEqual(ids);
  expect(nativeEmailOfferDineInOnly(members)).toBe(dineInOnly);
});

test('only an empty ticket may change its order type for a special', () => {
  const check = (member: EmailOfferResolution, ticket = ticketOf([])) =>
    assertNativeEmailOfferFulfillmentAvailable(
      startNativeEmailOfferGroup(ticket, member, null, 3),
      ticket,
      ORDER_TYPES,
    );
  expect(check(limited('PICKUP'))).toMatchObject([{ id: 2 }]);
  expect(check(limited('DINE_IN'), ticketOf([salad]))).toMatchObject([{ id: 1 }]);
  // The ticket with the salad has order type 1, as the accepted case above shows, and a pickup
  // offer can't change it.
  expect(() => check(limited('PICKUP'), ticketOf([salad]))).toThrow('different order type');
  expect(() => check(limited('DELIVERY'))).toThrow('No available store order type');
});
