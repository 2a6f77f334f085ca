import { trimmedText } from '@brivel/core/values';
import type { CheckoutRow, DeliveryPaymentMode } from '@brivel/records';
import type { SavedCheckoutRow } from '@brivel/sale-rules';
import { isFieldNamed } from './delivery-contact';

export const POS_DELIVERY_PAYMENT_FIELD = 'Payment Mode';

export const POS_COD_REGISTER_MESSAGE =
  'Save this cash-on-delivery order without taking payment at the register. The driver collects the cash.';

type Rows<Row = SavedCheckoutRow> = readonly Row[] | null | undefined;

const isModeRow = (row: SavedCheckoutRow) => isFieldNamed(row, POS_DELIVERY_PAYMENT_FIELD);

function knownMode(mode: string | null): DeliveryPaymentMode {
  if (mode === 'PREPAID' || mode === 'CASH_ON_DELIVERY') return mode;
  throw new Error('Choose prepaid or cash on delivery.');
}

/** The one value that the rows give, valid or not; null when they contradict each other. */
export function statedPaymentMode(rows: Rows): string | null {
  const values = (rows ?? []).filter(isModeRow).map((row) => trimmedText(row.fieldValue).toUpperCase());
  const [mode = 'PREPAID', ...others] = new Set(values);
  return others.length === 0 ? mode : null;
}

/** Prepaid unless the rows say otherwise. Throws when they say something else, or two things. */
export function posDeliveryPaymentMode(rows: Rows): DeliveryPaymentMode {
  return knownMode(statedPaymentMode(rows));
}

/** The rows with this mode, last, in place of any other. Throws when it is no mode. */
export function posDeliveryPaymentRows<Row extends SavedCheckoutRow>(
  rows: Rows<Row>,
  mode: string,
): (Row | CheckoutRow)[] {
  const modeRow = { fieldName: POS_DELIVERY_PAYMENT_FIELD, fieldValue: knownMode(mode) };
  return [...(rows ?? []).filter((row) => !isModeRow(row)), modeRow];
}

export function posDeliveryPaymentIssue(mode: string | null | undefined, available: boolean): string | null {
  return mode === 'CASH_ON_DELIVERY' && !available
    ? 'Cash on delivery is unavailable for this store. Choose prepaid or retry availability.'
    : null;
}
