import { orderGuestPayload, type OrderGuestPayload } from '@brivel/cannabis';
import { isFiniteNumber, isRecord, numberOr, parseIsoTime, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { CheckoutRow, LegacyOrderDetail } from '@brivel/records';
import { CUSTOMER_NAME_FIELD_NAMES } from '../checkout-fields/field-kinds';
import { filledCheckoutRows, firstRowValue, type SavedCheckoutRow } from '../checkout-fields/field-values';
import { isKitchenLead } from '../checkout-fields/preorder-times';
import type { CheckoutDraft } from '../checkout/totals';
import { roundPlainCurrency } from '../money';
import { isCannabisBusiness, isRestaurantBusiness } from '../order-types/business-types';
import { assertPartsExplainPrice, buildOrderDetail, type LegacyOrderLine } from './order-detail';

/** The status of a ticket that the kitchen sees while it may still change. */
export const PENDING_ORDER_STATUS = 'Pending';

const PHONE_FIELD_NAMES = ['phone', 'phonenumber', 'mobilenumber'];

/** The reward that the order redeems. Whatever else its record holds is sent along. */
export interface OrderLoyaltyRedemption {
  rewardId: number | string;
  discountAmount: number;
  pennySaleAmount?: number;
}

export interface LegacyOrderInput {
  draft: CheckoutDraft;
  cart: readonly LegacyOrderLine[];
  businessType?: string | null;
  basicInfo?: { businessType?: string | null } | null;
  loyaltyRedemption?: OrderLoyaltyRedemption | null;
  customDiscountAmount?: number | null;
  /** Null in a store without order types. */
  orderTypeId: number | null;
  orderTypeName?: string | null;
  store: { id: number; storeName: string; address?: string | null };
  cashierId?: number | null;
  /** Makes this an edit of that saved order. */
  existingOrderId?: number | null;
  customer?: object | null;
  anonymousGuest?: boolean;
  medicalGuest?: boolean;
  tableNumber?: string | number | null;
  orderCheckoutDataList?: readonly SavedCheckoutRow[] | null;
  preorder?: boolean;
  scheduledPickupAt?: number | null;
  preorderKitchenLeadMinutes?: number | null;
  clientOrderKey?: string | null;
  kdsTicketState?: string | null;
  /** Shown to the kitchen while the ticket is still open. */
  kdsPending?: boolean;
  /** Saved for the kitchen, to be paid later. */
  savePending?: boolean;
  kdsSource?: string | null;
  cannabisScheduledAt?: string | null;
}

/** An order as the service receives it. What isn't set is absent, never null. */
export type LegacyOrderPayload = OrderGuestPayload & {
  id?: number;
  clientOrderKey?: string;
  businessType: string;
  type: 'pay by order';
  paid: boolean;
  storeId: number;
  storeName: string;
  storeAddress: string;
  cashierId?: number | null;
  orderTypeId: number | null;
  orderTypeModel: { id: number | null; type?: string };
  /** The same lines twice: different parts of the service read different names. */
  orderDetails: LegacyOrderDetail[];
  orderDetailsModelList: LegacyOrderDetail[];
  totalAmount: number;
  tax: number;
  taxExempt?: boolean;
  exciseTax: number;
  tips: number;
  /** The loyalty discount and the custom one together. */
  discount: number;
  customDiscount: number;
  loyaltyDiscount: number;
  loyaltyPennySaleAmount: number;
  loyaltyRedemption?: OrderLoyaltyRedemption;
  rewardId?: number;
  rewardAmount?: number;
  medicalGuest: boolean;
  tableNumber?: string | number;
  orderCheckoutDataList?: CheckoutRow[];
  scheduledPickupAt?: number;
  preorderKitchenLeadMinutes?: number;
  sendToKds?: boolean;
  kdsTicketState?: string;
  kdsSource?: string;
  orderStatusModel?: { status: string };
  dateTime?: string;
};

type PayloadFields = Partial<LegacyOrderPayload>;

function discountFields({ loyaltyRedemption: reward, customDiscountAmount }: LegacyOrderInput) {
  const loyaltyDiscount = reward?.discountAmount ?? 0;
  const customDiscount = isFiniteNumber(customDiscountAmount) ? Math.max(0, customDiscountAmount) : 0;
  return {
    discount: roundPlainCurrency(loyaltyDiscount + customDiscount),
    loyaltyDiscount,
    customDiscount,
    loyaltyPennySaleAmount: reward?.pennySaleAmount ?? 0,
    ...(reward && { loyaltyRedemption: reward, rewardId: Number(reward.rewardId), rewardAmount: loyaltyDiscount }),
  };
}

function chosenGuest({ customer, anonymousGuest }: LegacyOrderInput): OrderGuestPayload {
  if (!isRecord(customer)) return orderGuestPayload(null, anonymousGuest === true);
  const { tableNumber: _belongsToTheOrder, ...guest } = customer;
  return orderGuestPayload(guest, anonymousGuest === true || guest.guestSelection === 'ANONYMOUS');
}

/** The checkout form fills in the name and the number that the chosen guest doesn't give. */
function guestFields(input: LegacyOrderInput): OrderGuestPayload & PayloadFields {
  const guest = chosenGuest(input);
  const rows = filledCheckoutRows(input.orderCheckoutDataList ?? []);
  if (rows.length === 0) return guest;
  return {
    ...guest,
    orderCheckoutDataList: rows,
    customerName: guest.customerName || firstRowValue(rows, CUSTOMER_NAME_FIELD_NAMES),
    mobileNumber: guest.mobileNumber || (firstRowValue(rows, PHONE_FIELD_NAMES) ?? guest.mobileNumber),
  };
}

function kitchenState({ kdsTicketState, kdsPending, savePending }: LegacyOrderInput): string | undefined {
  const stated = trimmedText(kdsTicketState).toUpperCase();
  if (stated) return stated;
  if (kdsPending) return 'PROVISIONAL';
  return savePending ? 'COMMITTED' : undefined;
}

function kitchenFields(input: LegacyOrderInput, now: number): PayloadFields {
  const { scheduledPickupAt, preorderKitchenLeadMinutes: lead } = input;
  // The service sends a preorder to the kitchen when its time comes. One whose time has passed is an ordinary order.
  if (input.preorder === true && isFiniteNumber(scheduledPickupAt) && scheduledPickupAt > now) {
    return { scheduledPickupAt, preorderKitchenLeadMinutes: isKitchenLead(lead) ? lead : undefined, sendToKds: false };
  }

  const ticket = { kdsTicketState: kitchenState(input), kdsSource: trimmedText(input.kdsSource) || undefined };
  if (!input.kdsPending && !input.savePending) return ticket;
  const status = ticket.kdsTicketState === 'COMMITTED' ? 'Accepted' : PENDING_ORDER_STATUS;
  return { ...ticket, orderStatusModel: { status }, sendToKds: true };
}

function isoInstant(text: string | null | undefined): string | undefined {
  const instant = parseIsoTime(trimmedText(text));
  return Number.isFinite(instant) ? new Date(instant).toISOString() : undefined;
}

/** The order that saves, sends or checks out a ticket. Throws a sentence for the cashier when the ticket can't go. */
export function buildLegacyOrderPayload(input: LegacyOrderInput, now = Date.now()): LegacyOrderPayload {
  const { draft, store, orderTypeId } = input;
  if (draft.taxInclusiveError) throw new Error(draft.taxInclusiveError);

  const businessType = trimmedText(input.businessType ?? input.basicInfo?.businessType) || 'restaurant';
  const isCannabis = isCannabisBusiness(businessType);
  if (isCannabis) input.cart.forEach(assertPartsExplainPrice);
  const details = input.cart.map((line) => buildOrderDetail(line, isRestaurantBusiness(businessType)));
  const orderTypeName = trimmedText(input.orderTypeName);

  return withoutAbsent<LegacyOrderPayload>({
    id: input.existingOrderId ?? undefined,
    clientOrderKey: trimmedText(input.clientOrderKey) || undefined,
    businessType,
    type: 'pay by order',
    paid: false,
    storeId: store.id,
    storeName: store.storeName,
    storeAddress: store.address ?? '',
    cashierId: input.cashierId,
    orderTypeId,
    orderTypeModel: orderTypeName ? { id: orderTypeId, type: orderTypeName } : { id: orderTypeId },
    orderDetails: details,
    orderDetailsModelList: [...details],
    totalAmount: draft.total,
    tax: draft.tax,
    taxExempt: draft.taxExempt,
    exciseTax: draft.exciseTax ?? 0,
    tips: draft.tip,
    ...discountFields(input),
    ...guestFields(input),
    medicalGuest: input.medicalGuest === true,
    tableNumber: trimmedText(input.tableNumber) ? (input.tableNumber ?? undefined) : undefined,
    ...kitchenFields(input, now),
    dateTime: isCannabis ? isoInstant(input.cannabisScheduledAt) : undefined,
  });
}

/** The service answers a save with the order's id, or with a record that holds it. */
export function parseOrderIdFromSaveResponse(reply: unknown): number | null {
  if (isFiniteNumber(reply)) return reply;
  const id = isRecord(reply) ? (reply.id ?? reply.orderId) : undefined;
  return id == null ? null : numberOr(id, null);
}
