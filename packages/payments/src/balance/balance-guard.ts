import { ordersRepository } from '@brivel/api';
import { asRecord, numberOr, statedNumber } from '@brivel/core/values';
import { plainCents, type SplitPayment, sumOf } from '@brivel/sale-rules';
import { centsText } from '../money-text';
import { reportMobilePaymentMismatch } from './mismatch-report';
import {
  canCompleteFreeCashOrder,
  getOrderPaymentSummary,
  type OrderAmounts,
  paymentGrossAmount,
  recordedPayments,
} from './payment-summary';

export interface BalanceOptions {
  /** Lets an order that costs nothing be closed. */
  readonly allowZeroCashTotal?: boolean;
}

/** Refuses a charge that isn't exactly what the order still owes: another device may have changed or paid it. */
export function assertMobileCheckoutBalance(order: OrderAmounts, quoted: number, options: BalanceOptions = {}): void {
  const total = statedNumber(order.totalAmount) ?? 0;
  const savedCents = Math.max(0, plainCents(total - sumOf(recordedPayments(order), paymentGrossAmount)));
  const quotedCents = plainCents(quoted);
  const isFree = options.allowZeroCashTotal === true && quoted === 0 && canCompleteFreeCashOrder(order);
  if (!order.paid && (savedCents > 0 || isFree) && quotedCents === savedCents) return;

  const orderId = statedNumber(order.id);
  reportMobilePaymentMismatch(orderId, quotedCents, savedCents, 'FULL');
  const amounts = `quoted ${centsText(quotedCents)}, saved balance ${centsText(savedCents)}`;
  throw new Error(
    `Payment totals changed for order #${orderId ?? 'unknown'}: ${amounts}. Review the order before charging.`,
  );
}

/** An empty or foreign reply says nothing about what was paid. */
async function readOrder(orderId: number): Promise<OrderAmounts> {
  const order = asRecord(await ordersRepository.getAdminOrder(orderId));
  if (statedNumber(order.totalAmount) === null) throw new Error(`Order #${orderId} could not be read.`);
  return order;
}

function hasPayment(kind: 'cash' | 'card', order: OrderAmounts): boolean {
  const isCash = ({ paymentType }: SplitPayment) => /^(cash|debit_reader)$/i.test(paymentType ?? '');
  return recordedPayments(order).some((payment) => isCash(payment) === (kind === 'cash'));
}

/**
 * Settles a payment whose answer was lost. The order owed the whole amount before it, so only a payment of the same kind
 * that has covered it since can be this one.
 */
export async function isCoveredBy(kind: 'cash' | 'card', orderId: number): Promise<boolean> {
  const order = await readOrder(orderId);
  return hasPayment(kind, order) && !getOrderPaymentSummary(order).hasRemainingBalance;
}

/** Whether cash has paid this order at this total, and so may be the cash that the cashier holds now. */
export async function wasSoldForCash(orderId: number, total: number): Promise<boolean> {
  const order = await readOrder(orderId);
  return plainCents(numberOr(order.totalAmount, 0)) === plainCents(total) && !hasPayment('card', order);
}

export async function validateSavedMobileCheckout(orderId: number, quoted: number, options?: BalanceOptions) {
  const order = asRecord(await ordersRepository.getAdminOrder(orderId));
  assertMobileCheckoutBalance({ ...order, id: orderId }, quoted, options);
}
