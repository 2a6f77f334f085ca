/*
 * Turns a ticket into the order that is sent when it is saved, paid, shown to the kitchen or
 * priced with a coupon. One builder does the work: it refuses what may not be sold, calculates the
 * totals, collects the checkout rows and then lays the fields over one another. The three others
 * spread its result and replace the order's id, status and kitchen fields, so a new rule in the
 * first reaches all of them. Besides its arguments it reads the active cashier session and the
 * device clock.
 */
import { orderGuestPayload } from '@brivel/cannabis';
import { getActiveCashierSession, isCannabisBusinessType } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { BootstrapSnapshot, CashierCheckoutPayload, CheckoutRow, RestaurantPosTicket } from '@brivel/records';
import { buildLegacyOrderPayload, PENDING_ORDER_STATUS, roundPlainCurrency } from '@brivel/sale-rules';
import { deliveryContactFromRows, deliveryContactPayload } from '../delivery/delivery-contact';
import { isNativeDeliveryTicket } from '../delivery/delivery-ticket';
import { posDeliveryPaymentMode, posDeliveryPaymentRows } from '../delivery/payment-mode';
import { cannabisGuestIssue, discountIssue } from './checkout-checks';
import { buildCheckoutDataList } from './checkout-rows';
import { buildLegacyCartLines } from './order-lines';
import { calculateMobileTicketDraft } from './ticket-totals';

export const LEGACY_SAVED_ORDER_STATUS = PENDING_ORDER_STATUS;

type PayloadFields = Partial<CashierCheckoutPayload>;

/**
 * Turns the answer of a check into an error, whose message is the sentence for the cashier.
 */
function refuse(issue: string | null): void {
  if (issue) throw new Error(issue);
}

function authorizationFields(ticket: RestaurantPosTicket) {
  // Missing values are sent as null, so these keys are present in every order.
  return {
    saleAuthorizationId: ticket.saleAuthorizationId ?? null,
    saleAuthorizationToken: ticket.saleAuthorizationToken ?? null,
    saleFingerprint: ticket.saleFingerprint ?? null,
    discountType: ticket.discountType ?? null,
    discountRateBps: ticket.discountRateBps ?? null,
    discountFingerprint: ticket.discountFingerprint ?? null,
    discountSubtotalCents: ticket.discountSubtotalCents ?? null,
    discountAuthorizationId: ticket.discountAuthorizationId ?? null,
    discountAuthorizationToken: ticket.discountAuthorizationToken ?? null,
    managerOverrideId: ticket.managerOverrideId ?? null,
    managerOverrideToken: ticket.managerOverrideToken ?? null,
  };
}

function guestFields({ selectedGuest: guest, anonymousGuest }: RestaurantPosTicket) {
  // The id of the selected guest is spread after the record and wins over the record's own.
  // Without a guest the empty value is passed on as it is.
  return orderGuestPayload(guest && { ...guest.rawGuest, id: guest.id }, anonymousGuest === true);
}

/**
 * Replaces the rows as well as the contact: the payment mode is read from the rows first, and its
 * row is then written back in its normal form.
 */
function deliveryFields(rows: readonly CheckoutRow[]): PayloadFields {
  const contact = deliveryContactPayload(deliveryContactFromRows(rows));
  const paymentMode = posDeliveryPaymentMode(rows);
  return { ...contact, paymentMode, orderCheckoutDataList: posDeliveryPaymentRows(rows, paymentMode) };
}

function saleModeFields({ selectedGuest, anonymousGuest, cannabisSaleMode }: RestaurantPosTicket): PayloadFields {
  // Without a named guest these keys are left out altogether.
  if (!selectedGuest || anonymousGuest) return {};
  const medical = cannabisSaleMode === 'MEDICAL';
  // An adult-use sale sends null for the state ID even when the guest's record has one.
  return {
    customerType: medical ? 'Medical' : 'Adult Use',
    medicalGuest: medical,
    mmjStateIDNumber: medical ? trimmedText(selectedGuest.rawGuest?.userOtherInfoModel?.mmjStateIDNumber) : null,
  };
}

/** The ticket as the order that is saved or paid. Throws a sentence for the cashier when it may not be. */
export function buildCashierCheckoutPayload(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  skipCannabisGuestChecks = false,
): CashierCheckoutPayload {
  const store = snapshot.storeContext;
  if (!store) throw new Error('Missing store context.');
  // Comes before any calculation, because totals made without the store's taxes would be wrong.
  refuse(snapshot.unread === 'terms' ? 'The taxes and settings of this store are still being read.' : null);
  const isCannabis = isCannabisBusinessType(snapshot.businessType ?? store.businessType);
  // Just the guest checks can be skipped; the discount checks below hold for coupon orders too.
  if (isCannabis && !skipCannabisGuestChecks) refuse(cannabisGuestIssue(ticket, device.clock.now()));
  const draft = calculateMobileTicketDraft(snapshot, ticket);
  // Needs the draft, which holds the subtotal, the cart discount and the error of a typed total.
  refuse(discountIssue(ticket, draft, isCannabis));

  const session = getActiveCashierSession();
  // A session without a cashier id is booked under its profile: profile 12 becomes cashier 12.
  const cashierId = session.cashierId ?? session.profileId;
  const table = store.tables.find(({ id }) => id === ticket.selectedTableId);
  // An unknown or missing choice falls back to the store's first order type. A store without any
  // leaves this undefined, and the order then has a null id.
  const orderType = store.orderTypes.find(({ id }) => id === ticket.selectedOrderTypeId) ?? store.orderTypes[0];
  // The table's label goes into the rows for every service mode, unlike tableNumber below.
  const rows = buildCheckoutDataList(ticket, table?.label);
  const reward = ticket.loyaltyRedemption;
  // Supplies the lines, tax, tips and store fields. Discounts and the total are taken from the
  // draft instead, so that they are the amounts of the ticket.
  const order = buildLegacyOrderPayload({
    businessType: snapshot.businessType,
    store: { id: store.id, storeName: store.name, address: store.address },
    cart: buildLegacyCartLines(ticket),
    draft,
    orderTypeId: orderType?.id ?? null,
    orderTypeName: orderType?.label,
    cashierId,
  });

  // Later spreads win, so their order is part of the result, and a spread of false or null adds no
  // key. Both discounts go into discount: 3 from a reward and 1.25 from the cart make 4.25, with
  // 1.25 repeated as the custom part. The total never falls below zero.
  return {
    ...(ticket.clientOrderKey && { clientOrderKey: ticket.clientOrderKey }),
    businessType: order.businessType,
    exciseTax: order.exciseTax,
    tips: order.tips,
    discount: roundPlainCurrency(draft.loyaltyDiscount + draft.cartDiscount),
    customDiscountAmount: draft.cartDiscount,
    ...(reward && { rewardId: Number(reward.rewardId), rewardAmount: draft.loyaltyDiscount }),
    totalAmount: roundPlainCurrency(Math.max(0, draft.total)),
    tax: order.tax,
    taxExempt: draft.taxExempt === true,
    orderDetailsModelList: order.orderDetailsModelList,
    orderTypeModel: order.orderTypeModel,
    paid: false,
    storeId: order.storeId,
    storeName: order.storeName,
    storeAddress: order.storeAddress,
    type: order.type,
    cashierId,
    cashierName: session.cashierName ?? session.profileName,
    drawerId: session.drawerId,
    ...(rows.length > 0 && { orderCheckoutDataList: rows }),
    cannabisGapSale: ticket.cannabisGapSale === true,
    cannabisSaleMode: ticket.cannabisSaleMode ?? 'ADULT_USE',
    cannabisQuoteId: ticket.cannabisQuoteId ?? null,
    cannabisCartHash: ticket.cannabisCartHash ?? null,
    cannabisRoomType: ticket.cannabisRoomType ?? 'retail',
    sendToKds: true,
    testMode: ticket.testMode,
    ...authorizationFields(ticket),
    ...(session.personalDevice && {
      orderSource: 'PERSONAL_MOBILE',
      deviceId: session.deviceId,
      stationId: session.stationId,
    }),
    ...(ticket.testMode && { orderMessage: '[TEST MODE]' }),
    ...guestFields(ticket),
    // After the guest: the driver asks for the recipient, who may be someone else.
    ...(isNativeDeliveryTicket(snapshot, ticket) && deliveryFields(rows)),
    ...saleModeFields(ticket),
    ...(ticket.serviceMode === 'dine_in' && table && { tableNumber: table.label }),
  };
}

function savedOrderId({ latestOrderId }: RestaurantPosTicket): PayloadFields {
  // With no order yet the key is missing rather than null, so the payload names no order to
  // update.
  return latestOrderId == null ? {} : { id: latestOrderId };
}

/** A ticket that the cashier saved: the kitchen may start on it. */
export function buildSavedRunningTicketPayload(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): CashierCheckoutPayload {
  // The base payload comes first, so the status and kitchen fields here have the last word.
  return {
    ...buildCashierCheckoutPayload(snapshot, ticket),
    ...savedOrderId(ticket),
    orderStatusModel: { status: 'Accepted' },
    sendToKds: true,
    kdsTicketState: 'COMMITTED',
    kdsSource: 'CASHIER_SAVE',
  };
}

/** A ticket that the kitchen sees while it is still being rung up. */
export function buildAutosendRunningTicketPayload(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  clientOrderKey: string,
): CashierCheckoutPayload {
  // The caller's key must follow the base payload, which holds the ticket's own key.
  return {
    ...buildCashierCheckoutPayload(snapshot, ticket),
    ...savedOrderId(ticket),
    clientOrderKey,
    orderStatusModel: { status: LEGACY_SAVED_ORDER_STATUS },
    sendToKds: true,
    kdsTicketState: 'PROVISIONAL',
    kdsSource: 'CASHIER_AUTOSEND',
  };
}

/** An order that exists only so that a coupon can be applied to it. The guest may still be missing. */
export function buildCouponTicketPayload(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): CashierCheckoutPayload {
  // Passes true to skip the guest checks. The base payload asks for the kitchen, so sendToKds has
  // to be switched off after it.
  return {
    ...buildCashierCheckoutPayload(snapshot, ticket, true),
    ...savedOrderId(ticket),
    paid: false,
    sendToKds: false,
    savePending: true,
    orderStatusModel: { status: LEGACY_SAVED_ORDER_STATUS },
  };
}
