/*
 * Lays out a sale as plain text, one line per row, for a request that carries structured content
 * but no text. Rows are padded with spaces to 42 columns, so the alignment holds only in a
 * fixed-width font. Nothing is wrapped or cut: a longer value simply makes a longer line.
 */
import { receiptOrderReference } from '@brivel/receipts';
import { plainDollars } from '@brivel/sale-rules';
import type { ReceiptTextContent } from './service.types';

const COLUMNS = 42;
const DIVIDER = '-'.repeat(COLUMNS);

/**
 * "Rosa" gets floor((42 - 4) / 2) = 19 spaces. The floor of zero matters because `repeat` throws
 * on a negative count.
 */
const centred = (text: string) => ' '.repeat(Math.max(0, Math.floor((COLUMNS - text.length) / 2))) + text;
/**
 * "2x Taco" and "$6.50" get 42 - 7 - 5 = 30 spaces; one always stays, so a long name can't run
 * into its price.
 */
const twoSided = (left: string, right: string) =>
  left + ' '.repeat(Math.max(1, COLUMNS - left.length - right.length)) + right;

/** A bare receipt, for a caller that has no text of its own. */
export function formatReceiptText(content: ReceiptTextContent): string {
  const reference = receiptOrderReference(content.orderNumber);
  return [
    centred(content.storeName),
    centred(content.storeAddress),
    DIVIDER,
    twoSided(reference ? `Order ${reference}` : 'Order reference unavailable', content.orderType),
    twoSided('Date:', content.date.toLocaleDateString()),
    twoSided('Time:', content.date.toLocaleTimeString()),
    twoSided('Cashier:', content.cashierName),
    DIVIDER,
    ...content.items.map(({ name, quantity, price }) =>
      twoSided(`${quantity}x ${name}`, plainDollars(price * quantity)),
    ),
    DIVIDER,
    twoSided('Subtotal:', plainDollars(content.subtotal)),
    twoSided('Tax:', plainDollars(content.tax)),
    ...(content.tip > 0 ? [twoSided('Tip:', plainDollars(content.tip))] : []),
    ...(content.discount > 0 ? [twoSided('Discount:', `-${plainDollars(content.discount)}`)] : []),
    twoSided('TOTAL:', plainDollars(content.total)),
    DIVIDER,
    twoSided('Payment:', content.paymentMethod),
    '',
    ...(content.footer ? [centred(content.footer)] : []),
    centred('Thank you!'),
  ].join('\n');
}
