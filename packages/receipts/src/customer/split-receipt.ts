import { isFiniteNumber, trimmedText } from '@brivel/core/values';
import { isCashPayment, plainDollars } from '@brivel/sale-rules';
import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import { customerReceiptWidth } from '../layout/receipt-layout';
import { applyThankYouTemplate } from '../layout/text-copy';
import { atLeastZero, round2 } from '../money/cents';
import type { AdminOrderPayload, AdminOrderPayment } from '../order/admin-order';
import {
  getEmployeeDisplayName,
  orderReferenceLine,
  orderTypeName,
  resolveOrderDateMs,
  tableDisplay,
} from '../order/order-facts';
import { asNum } from '../order/readers';
import { receiptDateText, type PrintMoment } from '../text/dates';
import { twoColumnRow } from '../text/plain-text';
import type { ReceiptFormattingContext } from './context';
import { asPrinted, penFor } from './pen';
import { changeOf, getCashTenderedAmount } from './tender';

/** Its `amount` holds the tip, but not the processing fee. */
export interface SplitReceiptPayment extends AdminOrderPayment {
  tipAmount?: number;
}

export interface AmountSplitReceiptInput {
  readonly order: AdminOrderPayload;
  readonly payment?: SplitReceiptPayment | null;
  readonly orderTotal?: number;
  /** This payment included. */
  readonly paidSoFar?: number;
  readonly remainingDue?: number;
  /** From 1. */
  readonly paymentNumber?: number;
  readonly splitCount?: number;
}

function splitAmounts(input: AmountSplitReceiptInput, payment: SplitReceiptPayment) {
  const cents = (amount: unknown, fallback = 0) => round2(asNum(amount) ?? fallback);
  const tip = cents(payment.tipAmount);
  const fee = cents(payment.processingFee);
  const paid = round2(cents(payment.amount) + fee);
  const orderTotal = cents(input.orderTotal, input.order.totalAmount);
  const paidSoFar = cents(input.paidSoFar, paid);
  const change = changeOf(payment);
  const recordedTender = getCashTenderedAmount(payment);
  return {
    tip,
    fee,
    paid,
    share: round2(atLeastZero(paid - tip - fee)),
    orderTotal,
    paidSoFar,
    remainingDue: cents(input.remainingDue, atLeastZero(orderTotal - paidSoFar)),
    change,
    tendered: recordedTender > paid + 0.005 ? recordedTender : round2(paid + change),
  };
}

function paymentLabel({ paymentNumber, splitCount }: AmountSplitReceiptInput): string {
  const isCounted = isFiniteNumber(paymentNumber) && paymentNumber > 0 && isFiniteNumber(splitCount) && splitCount > 1;
  return isCounted ? `Payment ${paymentNumber} of ${splitCount}` : 'Payment';
}

/** The receipt of one payment of an order that is split by amount. No caller in the app. */
export function formatAmountSplitReceipt(
  input: AmountSplitReceiptInput,
  context: ReceiptFormattingContext,
  moment: PrintMoment,
): string {
  const { order } = input;
  const payment = input.payment ?? {};
  const amounts = splitAmounts(input, payment);
  const layout = mergeReceiptLayoutV1(context.receiptLayout);
  const { receiptTitle, footer } = layout.customerReceipt;
  const copy = layout.textCopy.customer;
  const width = customerReceiptWidth(layout.paperWidthChars, layout.customerReceiptFontScale);

  const { wlines, separator } = penFor(width);
  const titlePen = penFor(width, receiptTitle.align);
  const row = (left: string, right: string) => `${asPrinted(twoColumnRow(left, right, width))}\n`;
  const amountRow = (label: string, amount: number) => row(label, plainDollars(amount));

  const reference = orderReferenceLine(order.orderNumber);
  const table = tableDisplay(order);
  const orderType = orderTypeName(order);
  const date = receiptDateText(resolveOrderDateMs(order, moment.now), moment);
  const server = getEmployeeDisplayName(order);
  const gaveChange = isCashPayment(payment) && amounts.change > 0.005;
  const customText = trimmedText(footer.customText);
  const closing = customText
    ? [customText]
    : [applyThankYouTemplate(copy.thankYouVisit, context.restaurantName), copy.hopeSeeYouAgain];

  return [
    separator,
    titlePen.wlines(context.restaurantName || 'Brivel'),
    separator,
    titlePen.wlines('Split Payment Receipt'),
    separator,
    table ? row(reference, `Table ${table}`) : wlines(reference),
    orderType ? row(orderType, date) : wlines(date),
    server ? wlines(`${copy.servedBy}: ${server}`) : '',
    separator,
    wlines('Split by Amount'),
    wlines(paymentLabel(input)),
    wlines(`Method: ${trimmedText(payment.paymentType) || 'Payment'}`),
    '\n',
    amountRow('Order total', amounts.orderTotal),
    amountRow('Split amount', amounts.share),
    amounts.tip > 0.005 ? amountRow('Tip', amounts.tip) : '',
    amounts.fee > 0.005 ? amountRow('Card fee', amounts.fee) : '',
    separator,
    amountRow('AMOUNT PAID', amounts.paid),
    gaveChange ? amountRow(copy.amountTendered, amounts.tendered) + amountRow(copy.changes, amounts.change) : '',
    separator,
    amountRow('Paid so far', amounts.paidSoFar),
    amountRow('Remaining due', amounts.remainingDue),
    separator,
    ...closing.map(penFor(width, footer.align).wlines),
    separator,
  ].join('');
}
