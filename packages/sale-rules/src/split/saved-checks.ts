import { asRecord, numberOr, recordsIn, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { roundPlainCurrency, sumOf } from '../money';
import { paymentTypeOf } from '../saved-order/payment-kind';
import type { SplitCheck } from './check-payload';
import { computeOrderChecks } from './order-checks';
import { PAYMENT_REMAINING_EPSILON } from './split-by-amount';
import { computeSplitItemSuborder } from './split-by-item';
import {
  buildSplitCalculationContext,
  linesOfOrder,
  orderLineToCartLine,
  resolveOrderDetailId,
  type SplitOrder,
} from './split-lines';

/** A check as the service keeps it. Amounts are dollars. */
export interface SavedSplitCheck {
  id: number | null;
  /** In upper case, as is the status. */
  splitMode: string;
  status: string;
  label: string;
  remainingAmount: number;
  payments: { paymentType?: string }[];
  items: { orderDetailId: number; quantity: number }[];
  subtotalAmount: number;
  taxAmount: number;
  exciseTaxAmount: number;
  tipAmount: number;
  discountAmount: number;
  totalAmount: number;
  processingFeeAmount: number;
  platformFeeAmount: number;
}

export interface SplitPaymentSummary {
  /** Still owed on the whole order; null when the service doesn't say. */
  remainingAmount: number | null;
  splitChecks: SavedSplitCheck[];
}

function readSavedCheck(check: UnknownRecord): SavedSplitCheck {
  const amount = (name: string) => numberOr(check[name], 0);
  return {
    id: statedNumber(check.id),
    splitMode: textOf(check.splitMode).toUpperCase(),
    status: textOf(check.status).toUpperCase(),
    label: textOf(check.label),
    remainingAmount: amount('remainingAmount'),
    payments: recordsIn(check.payments).map((payment) => ({
      paymentType: textOf(paymentTypeOf(payment)) || undefined,
    })),
    items: recordsIn(check.items).map((item) => ({
      orderDetailId: numberOr(item.orderDetailId, 0),
      quantity: numberOr(item.quantity, 0),
    })),
    subtotalAmount: amount('subtotalAmount'),
    taxAmount: amount('taxAmount'),
    exciseTaxAmount: amount('exciseTaxAmount'),
    tipAmount: amount('tipAmount'),
    discountAmount: amount('discountAmount'),
    totalAmount: amount('totalAmount'),
    processingFeeAmount: amount('processingFeeAmount'),
    platformFeeAmount: amount('platformFeeAmount'),
  };
}

/**
 * An empty answer is that of an order without checks. Any other that is no summary says nothing of them: those that are
 * paid would be open again.
 */
export function readSplitPaymentSummary(reply: unknown): SplitPaymentSummary {
  const summary = asRecord(reply);
  const remainingAmount = statedNumber(summary.remainingAmount);
  if (reply != null && remainingAmount === null && !Array.isArray(summary.splitChecks)) {
    throw new Error('The service did not send the split checks. Try again.');
  }
  return { remainingAmount, splitChecks: recordsIn(summary.splitChecks).map(readSavedCheck) };
}

/** A check counts hundredths of a unit. A line of 1.234 g that is on it whole is still 1.234 g, and costs as much. */
function partOf(orderLine: UnknownRecord, quantity: number, suffix: string): CartLineItem {
  const line = orderLineToCartLine(orderLine);
  const rounded = roundPlainCurrency(quantity);
  const isWhole = rounded === roundPlainCurrency(line.quantity);
  return { ...line, lineId: `${line.lineId}_${suffix}`, quantity: isWhole ? line.quantity : rounded };
}

function rebuiltCheck(saved: SavedSplitCheck, position: number, lines: readonly UnknownRecord[]): SplitCheck {
  const itemList = saved.items.flatMap(({ orderDetailId, quantity }, index) => {
    const orderLine = lines.find((line) => resolveOrderDetailId(line) === orderDetailId);
    return orderLine && quantity > 0 ? [partOf(orderLine, quantity, `check_${saved.id}_${index}`)] : [];
  });
  const isSettled = saved.payments.length > 0 && saved.remainingAmount <= PAYMENT_REMAINING_EPSILON;
  return {
    id: saved.id,
    splitCheckId: saved.id,
    label: saved.label || `Check ${position + 1}`,
    itemList,
    subtotal: saved.subtotalAmount,
    taxAmount: saved.taxAmount,
    exciseTaxAmount: saved.exciseTaxAmount,
    tipAmount: saved.tipAmount,
    discountAmount: saved.discountAmount,
    totalAmount: saved.totalAmount,
    processingFee: saved.processingFeeAmount,
    platformFee: saved.platformFeeAmount,
    paid: saved.status === 'PAID' || isSettled,
    paymentType: saved.payments[0]?.paymentType,
  };
}

function linesOnNoCheck(lines: readonly UnknownRecord[], checks: readonly SplitCheck[]): CartLineItem[] {
  const placed = checks.flatMap((check) => check.itemList);
  return lines.flatMap((orderLine, index) => {
    const { quantity, originalOrderDetailId } = orderLineToCartLine(orderLine);
    const parts = placed.filter((part) => part.originalOrderDetailId === originalOrderDetailId);
    const left = roundPlainCurrency(quantity - sumOf(parts, (part) => part.quantity));
    return left > 0 ? [partOf(orderLine, left, `remaining_${index}`)] : [];
  });
}

/**
 * The saved item checks. Once none of them is open, what is on no check follows as a new one. An open one may have lost
 * all its lines: when the register saves the order again, they get other ids.
 */
export function buildSplitItemSubOrdersFromSummary(
  order: SplitOrder,
  summary: SplitPaymentSummary | null | undefined,
): SplitCheck[] {
  const lines = linesOfOrder(order);
  const checks = (summary?.splitChecks ?? [])
    .filter((saved) => saved.splitMode === 'ITEM')
    .map((saved, position) => rebuiltCheck(saved, position, lines));
  const filled = checks.filter((check) => check.paid || check.itemList.length > 0);
  const rest = filled.every((check) => check.paid) ? linesOnNoCheck(lines, filled) : [];
  if (rest.length === 0) return checks;

  const context = buildSplitCalculationContext(order);
  const amounts = computeSplitItemSuborder(rest, context.taxRate, context);
  const open: SplitCheck = { ...amounts, id: null, label: `Check ${filled.length + 1}`, paid: false };
  return computeOrderChecks([...filled, open], order);
}
