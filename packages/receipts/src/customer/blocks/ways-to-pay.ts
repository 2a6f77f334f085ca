// What an unpaid receipt says about paying it.
import { plainDollars } from '@brivel/sale-rules';
import { atLeastZero, round2 } from '../../money/cents';
import type { AdminOrderPayload } from '../../order/admin-order';
import { asNum } from '../../order/readers';
import { isCardPriceRestaurant, type ReceiptFormattingContext } from '../context';
import { penFor } from '../pen';
import { calculateProcessingFee } from '../processing-fees';
import { paidAmount, refundedAmount } from '../tender';
import type { Receipt } from './receipt';

const CASH_METHOD = 'Cash On Delivery';

function shouldShowCashPriceNote(order: AdminOrderPayload, context: ReceiptFormattingContext): boolean {
  return !order.paid && isCardPriceRestaurant(context);
}

export function cashPriceNote({ order, context, blocks, width }: Receipt): string {
  if (!shouldShowCashPriceNote(order, context)) return '';
  return penFor(width, blocks.totals.align).wlines('Prices shown are cash prices.');
}

function offersWaysToPay({ order, context, blocks }: Receipt): boolean {
  return blocks.paymentOptions.show && !order.paid && context.businessType !== 'cannabis';
}

/** What is left to pay after the payments so far, and what part of the total that is. */
function balanceOf({ order, amounts: { calculatedTotal } }: Receipt) {
  const paid = atLeastZero(paidAmount(order) - refundedAmount(order));
  const balance = atLeastZero(round2(calculatedTotal - paid));
  return { balance, share: calculatedTotal > 0 ? balance / calculatedTotal : 1 };
}

function totalByMethod(receipt: Receipt, title: string, shownTitle: string): number {
  const { order, context, amounts } = receipt;
  const { balance, share } = balanceOf(receipt);
  const quoted = context.paymentOptionQuotes?.[title] ?? context.paymentOptionQuotes?.[shownTitle];
  // A card never costs less than cash: such a quote was made for an earlier state of the order.
  const isStale = title !== CASH_METHOD && (asNum(quoted?.total) ?? balance) < balance - 0.01;
  const quote = isStale ? undefined : quoted;
  const fee =
    asNum(quote?.processingFee) ?? calculateProcessingFee(title, balance, order, context, amounts.cashSubtotal * share);
  return asNum(quote?.total) ?? round2(balance + fee + (asNum(quote?.platformFee) ?? 0));
}

export function getPaymentOptionsString(receipt: Receipt): string {
  if (!offersWaysToPay(receipt) || receipt.hasTipLine) return '';
  const { blocks, copy, width } = receipt;
  const { wlines, priced, separator } = penFor(width, blocks.paymentOptions.align);
  const option = (title: string, shownTitle: string) =>
    priced(`${shownTitle}:`, plainDollars(totalByMethod(receipt, title, shownTitle)));
  return [
    '\n',
    wlines(copy.paymentOptionsHeading),
    separator,
    option(CASH_METHOD, copy.paymentMethodCash),
    option('Card Payment', copy.paymentMethodManualCard),
    option('Card Reader', copy.paymentMethodReader),
  ].join('');
}

/** The address only; its QR code is added by whoever turns the text into bytes. */
export function getPayFromQrString(receipt: Receipt): string {
  const { order, context, blocks, width } = receipt;
  const address = context.payFromQrOnUnpaidReceiptEnabled === true ? context.receiptPayUrl : undefined;
  if (!address || !offersWaysToPay(receipt) || (order.totalAmount ?? 0) <= 0) return '';
  const { wlines, separator } = penFor(width, blocks.paymentOptions.align);
  return ['\n', wlines('Scan to Pay'), separator, wlines('Pay from your phone:'), wlines(address), '\n'].join('');
}
