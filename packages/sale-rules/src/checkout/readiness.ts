import { textOf, trimmedText } from '@brivel/core/values';
import type { CheckoutField, TableId } from '@brivel/records';
import { enteredValue } from '../checkout-fields/field-values';

export interface TicketFieldEntries {
  checkoutFields: readonly Pick<CheckoutField, 'fieldName' | 'required'>[];
  checkoutFieldValues: Readonly<Record<string, unknown>>;
}

export interface TicketToSave extends TicketFieldEntries {
  cart: readonly unknown[];
  selectedOrderTypeId: number | null;
}

export interface TicketToCharge extends TicketToSave {
  serviceMode: string;
  selectedTableId: TableId | null;
}

export function hasRequiredCheckoutFields({ checkoutFields, checkoutFieldValues }: TicketFieldEntries): boolean {
  return checkoutFields.every(
    (field) => !field.required || trimmedText(enteredValue(checkoutFieldValues, field.fieldName)) !== '',
  );
}

export function canSaveTicket(ticket: TicketToSave): boolean {
  return ticket.cart.length > 0 && Boolean(ticket.selectedOrderTypeId) && hasRequiredCheckoutFields(ticket);
}

/** Every ticket starts as dine-in, also in a shop that has no table to choose. */
export function isCheckoutReady(ticket: TicketToCharge, paymentMethodChosen: boolean, storeHasTables = true): boolean {
  const seated = !storeHasTables || ticket.serviceMode !== 'dine_in' || Boolean(ticket.selectedTableId);
  return canSaveTicket(ticket) && paymentMethodChosen && seated;
}

/** What a field keeps of what was typed into it. */
export function sanitizeCheckoutFieldValue(field: { numOnly?: boolean } | null | undefined, value: unknown): string {
  const text = textOf(value);
  return field?.numOnly ? text.replace(/\D/g, '') : text;
}
