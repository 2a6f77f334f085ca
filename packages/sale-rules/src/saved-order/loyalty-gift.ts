import { isPositiveId, textOf } from '@brivel/core/values';
import type { CheckoutRow } from '@brivel/records';
import type { SavedCheckoutRow } from '../checkout-fields/field-values';

/** The checkout row in which an order remembers the gift that was assigned to its guest. */
export const LOYALTY_GIFT_CHECKOUT_FIELD = 'loyaltyOfferAssignmentId';

type Rows = readonly SavedCheckoutRow[] | null | undefined;

/** The rows with this assignment in place of any earlier one; without an id, with none. */
export function withLoyaltyGiftAssignment(rows: Rows, assignmentId?: number | null): CheckoutRow[] {
  if (assignmentId != null && !isPositiveId(assignmentId)) {
    throw new Error('Select a valid customer gift before saving checkout.');
  }
  const others = (rows ?? [])
    .filter((row) => row.fieldName !== LOYALTY_GIFT_CHECKOUT_FIELD)
    .map((row) => ({ fieldName: textOf(row.fieldName), fieldValue: textOf(row.fieldValue) }));
  if (assignmentId == null) return others;
  return [...others, { fieldName: LOYALTY_GIFT_CHECKOUT_FIELD, fieldValue: String(assignmentId) }];
}

/** Null too when the rows contradict each other. */
export function readLoyaltyGiftAssignment(rows: Rows): number | null {
  const giftRows = (rows ?? []).filter((row) => row.fieldName === LOYALTY_GIFT_CHECKOUT_FIELD);
  const [id, ...otherIds] = new Set(giftRows.map((row) => Number(row.fieldValue)));
  return otherIds.length === 0 && isPositiveId(id) ? id : null;
}
