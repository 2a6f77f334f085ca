import { isFiniteNumber, textOf, trimmedText } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';
import { defuseQrMarkers } from '../bytes/qr-code';
import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import { customerReceiptWidth } from '../layout/receipt-layout';
import { round2 } from '../money/cents';
import { orderReferenceLine } from '../order/order-facts';
import { isValidTime, localDateTimeText, type PrintMoment } from '../text/dates';
import { alignPlainLine, breakTextToWidth, compactText } from '../text/plain-text';
import type { ReceiptFormattingContext } from './context';

export interface RefundReceiptInput {
  readonly amount: number;
  /** The part of the amount that is tip. */
  readonly tipAmount?: number | null;
  readonly gatewayStatus?: string | null;
  readonly gatewayReference?: string | null;
  readonly paymentType?: string | null;
  readonly cardBrand?: string | null;
  readonly cardLast4?: string | null;
  readonly orderNumber?: string | null;
  /** Epoch milliseconds or a date-time text. */
  readonly refundedAt?: number | string | null;
  readonly issuedAt?: number | string | null;
  /** The receipt sums all refunds of the payment. */
  readonly summary?: boolean;
}

const REFUSED = ['FAILED', 'FAILURE', 'CANCELED', 'CANCELLED', 'REJECTED'];
const PENDING = ['PENDING', 'QUEUED', 'PROCESSING', 'REQUIRES_ACTION'];
const COMPLETED = ['SUCCEEDED', 'SUCCESS', 'COMPLETED', 'COMPLETE'];
const CASH_TYPES = ['CASH', 'CASH_ON_DELIVERY', 'DRIVER_CASH'];

const SUMMARY_NOTE = 'Cumulative refunds for this payment. Individual refund dates and references may be unavailable.';
const DESTINATION_NOTE =
  'Refund destination: original payment method. Processing and availability depend on the payment provider and bank. This receipt is not confirmation of bank settlement.';

// oxlint-disable-next-line no-control-regex -- these are what must not reach the printer
const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f-\u009f]/g;
const CARD_NUMBER = /\d(?:[ -]?\d){12,18}/g;

const statusOf = (refund: RefundReceiptInput) => trimmedText(refund.gatewayStatus).toUpperCase();

export function canPrintRefundReceipt(refund: RefundReceiptInput): boolean {
  return isFiniteNumber(refund.amount) && round2(refund.amount) > 0 && !REFUSED.includes(statusOf(refund));
}

export function refundReceiptStatusLabel(refund: RefundReceiptInput): string {
  if (refund.summary) return 'Refund summary';
  if (PENDING.includes(statusOf(refund))) return 'Refund pending';
  return COMPLETED.includes(statusOf(refund)) ? 'Refund completed' : 'Refund recorded';
}

/** A gateway may echo a card number in any field, so every line is masked. */
function printable(text: unknown): string {
  // Compacted first: a number with wider gaps would slip past the mask, and then be closed up.
  const visible = defuseQrMarkers(compactText(textOf(text).replace(CONTROL_CHARACTERS, ' ')));
  return visible.replace(CARD_NUMBER, (digits) => `**** ${digits.replace(/\D/g, '').slice(-4)}`);
}

function datedLine(label: string, value: RefundReceiptInput['refundedAt'], moment: PrintMoment): string[] {
  const time = typeof value === 'string' ? Date.parse(value) : value;
  return isValidTime(time) ? [`${label}: ${localDateTimeText(time, moment)}`] : [];
}

function amountLines({ amount, tipAmount, gatewayReference, gatewayStatus, summary }: RefundReceiptInput): string[] {
  const lines = [`${summary ? 'Total refunds recorded' : 'Refund amount'}: ${plainDollars(round2(amount))}`];
  if (isFiniteNumber(tipAmount) && tipAmount > 0 && tipAmount <= amount) {
    lines.push(`Includes tip refund: ${plainDollars(round2(tipAmount))}`);
  }
  if (gatewayReference) lines.push(`Refund reference: ${gatewayReference}`);
  if (gatewayStatus) lines.push(`Refund status: ${gatewayStatus}`);
  return lines;
}

/** Throws for a refund that `canPrintRefundReceipt` refuses. No caller in the app. */
export function formatRefundReceiptPlainText(
  refund: RefundReceiptInput,
  context: ReceiptFormattingContext & { readonly storeName?: string | null },
  moment: PrintMoment,
): string {
  if (!canPrintRefundReceipt(refund)) {
    throw new Error('Only recorded, pending, or completed refunds can have a refund receipt.');
  }
  const layout = mergeReceiptLayoutV1(context.receiptLayout);
  const width = customerReceiptWidth(layout.paperWidthChars, layout.customerReceiptFontScale);
  const left = (...texts: string[]) => texts.flatMap((text) => breakTextToWidth(printable(text), width));
  const centred = (...texts: string[]) => left(...texts).map((line) => alignPlainLine(line, width, 'center'));
  const rule = '-'.repeat(width);

  const { restaurantName, storeName, storeAddress, licenseNumber } = context;
  const heading = [restaurantName || storeName || 'Brivel'];
  if (storeName && storeName !== heading[0]) heading.push(storeName);
  if (storeAddress) heading.push(storeAddress);

  const isCash = CASH_TYPES.includes(
    trimmedText(refund.paymentType)
      .toUpperCase()
      .replace(/[\s-]+/g, '_'),
  );
  const last4 = trimmedText(refund.cardLast4);
  const cardLine =
    !isCash && /^\d{4}$/.test(last4) ? [`Card: ${printable(refund.cardBrand) || 'Card'} **** ${last4}`] : [];

  const lines = [
    ...centred(...heading),
    ...(licenseNumber ? left(`Retail license: ${licenseNumber}`) : []),
    rule,
    ...centred(refund.summary ? 'REFUND SUMMARY' : 'REFUND RECEIPT'),
    ...left(
      refundReceiptStatusLabel(refund),
      orderReferenceLine(refund.orderNumber, 'Order: '),
      ...datedLine('Recorded', refund.refundedAt, moment),
      ...datedLine('Receipt issued', refund.issuedAt, moment),
      `Method: ${refund.paymentType || 'Payment'}`,
      ...cardLine,
    ),
    rule,
    ...left(...amountLines(refund)),
    rule,
    ...(refund.summary ? left(SUMMARY_NOTE) : []),
    ...left(isCash ? 'Cash return recorded.' : DESTINATION_NOTE),
    ...centred('Keep this receipt for your records.'),
  ];
  return `${lines.join('\n')}\n`;
}
