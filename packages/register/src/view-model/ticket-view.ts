import { numberOr, textOf, trimmedText, withoutAbsent } from '@brivel/core/values';
import {
  nativeCheckoutFieldsIssue,
  nativeDeliveryContactIssue,
  showsCashOnDelivery,
  type MobileTicketDraft,
} from '@brivel/payments';
import type { CartLineItem, CheckoutField, PaymentCapability, PosGuest } from '@brivel/records';
import { canSaveTicket, computeCartLineSubtotal, isCheckoutReady } from '@brivel/sale-rules';
import type { RegisterState } from '../state/register-state';
import { formatModifierSummary } from '../ticket';
import type { RestaurantPosCannabisCompliance } from './compliance.types';
import type { CartLineView, CheckoutFieldView, GuestResultView, SelectedGuestView } from './view-model.types';

export function cartLineOf(line: CartLineItem): CartLineView {
  const { lineId, productId, name, quantity, unitPrice, lineType } = line;
  const lineTotal = (lineType === 'bundle_parent' ? line.bundleQuotedTotal : null) ?? computeCartLineSubtotal(line);
  const isDiscounted = line.discountedLineTotal != null || line.discountedUnitPrice != null;
  return withoutAbsent({
    lineId,
    productId,
    name,
    quantity,
    unitPrice,
    lineType,
    lineTotal,
    unitDisplay: quantity > 0 ? lineTotal / quantity : unitPrice,
    modifierSummary: formatModifierSummary(line),
    note: trimmedText(line.lineNote) || undefined,
    editable: lineType === 'custom' || (lineType !== 'bundle_child' && productId > 0),
    discountLabel: line.lineDiscount?.label ?? (isDiscounted ? 'Item discount' : undefined),
  });
}

export function checkoutFieldOf(field: CheckoutField, value = ''): CheckoutFieldView {
  const { id, fieldName, fieldType, required, numOnly, options } = field;
  return { id, fieldName, fieldType, required, numOnly, options, value };
}

export function guestResultOf({ id, displayName, phoneNumber, email, loyaltyPoints }: PosGuest): GuestResultView {
  return { id, displayName, phoneNumber, email, loyaltyPoints: loyaltyPoints ?? null };
}

export function selectedGuestOf(guest: PosGuest | null): SelectedGuestView | null {
  if (!guest) return null;
  const info = guest.rawGuest?.userOtherInfoModel;
  const cardType = textOf(info?.medicalCardType);
  return {
    ...guestResultOf(guest),
    dateOfBirth: guest.rawGuest?.dateOfBirth ?? null,
    customerType: textOf(info?.customerType) || null,
    medicalCardId: textOf(info?.mmjStateIDNumber) || null,
    medicalCardExpiration: numberOr(info?.mmjStateIDExpDate, 0) || null,
    medicalCardType: cardType || null,
    reciprocal: cardType.toUpperCase().includes('RECIPROCAL'),
    medicalUnitsRemaining: numberOr(info?.medicalUnitsRemaining, null),
    medicalUnitsUsedLast90Days: numberOr(info?.medicalUnitsUsedLast90Days, null),
    medicalBalanceAuthoritative: info?.medicalBalanceAuthoritative === true,
  };
}

interface Conditions {
  readonly tokenConfigured: boolean;
  readonly paymentOptions: readonly PaymentCapability[];
  readonly cannabisCompliance: RestaurantPosCannabisCompliance | null;
  readonly checkout: MobileTicketDraft;
}

/** A ticket can be saved without a method, without its table and with cash on delivery; it can't be charged so. */
export function readinessOf({ snapshot, ticket, status, reading }: RegisterState, conditions: Conditions) {
  const cashOnDelivery = showsCashOnDelivery(snapshot, ticket);
  // Any will do: the ticket's own may not be offered here or any more, and only Charge leads to the choice of another.
  const hasMethod = conditions.paymentOptions.length > 0;
  const hasTables = Boolean(snapshot?.storeContext?.tables.length);
  const isClear =
    conditions.tokenConfigured &&
    snapshot?.unread !== 'terms' &&
    (status !== 'loading' || reading === 'shelf') &&
    ticket.checkoutStatus !== 'submitting' &&
    (conditions.cannabisCompliance?.checkoutAllowed ?? true) &&
    !conditions.checkout.taxInclusiveError &&
    !nativeDeliveryContactIssue(snapshot, ticket) &&
    !nativeCheckoutFieldsIssue(snapshot, ticket);
  return {
    checkoutReady: isClear && !cashOnDelivery && isCheckoutReady(ticket, hasMethod, hasTables),
    saveTicketReady: isClear && canSaveTicket(ticket),
    cashOnDelivery,
  };
}
