import { textOf } from '@brivel/core/values';
import type { CheckoutRow, RestaurantPosTicket } from '@brivel/records';
import { readLoyaltyGiftAssignment, withLoyaltyGiftAssignment } from '@brivel/sale-rules';

type TicketValues = Pick<RestaurantPosTicket, 'checkoutFieldValues'>;

/** Every entered value as it was typed, the blank ones too. */
export function enteredRows(ticket: TicketValues): CheckoutRow[] {
  return Object.entries(ticket.checkoutFieldValues ?? {}).map(([fieldName, value]) => ({
    fieldName,
    fieldValue: textOf(value),
  }));
}

export function buildDynamicCheckoutDataList(ticket: TicketValues): CheckoutRow[] {
  return enteredRows(ticket).filter((row) => row.fieldValue.trim());
}

/** The rows that are saved with the order: the filled fields, the guest's gift and the table. */
export function buildCheckoutDataList(
  ticket: TicketValues & Pick<RestaurantPosTicket, 'loyaltyRedemption'>,
  tableLabel?: string | null,
): CheckoutRow[] {
  const filled = buildDynamicCheckoutDataList(ticket);
  const reward = ticket.loyaltyRedemption;
  // A gift costs no points. One that was applied before the order was reopened is known only from its row.
  const giftId = reward?.assignmentId ?? (reward?.pointsRequired === 0 ? readLoyaltyGiftAssignment(filled) : null);
  const rows = withLoyaltyGiftAssignment(filled, giftId);

  const namesTable = rows.some((row) => row.fieldName.toLowerCase() === 'table');
  return tableLabel && !namesTable ? [{ fieldName: 'Table', fieldValue: tableLabel }, ...rows] : rows;
}
