import { ordersRepository } from '@brivel/api';
import { asRecord, statedNumber } from '@brivel/core/values';
import { plainCents, sumOf } from '@brivel/sale-rules';
import { centsText } from '../money-text';
import { reportMobilePaymentMismatch } from './mismatch-report';
import { canCompleteFreeCashOrder, type OrderAmounts, paymentGrossAmount, recordedPayments } from './payment-summary';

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

export async function validateSavedMobileCheckout(orderId: number, quoted: number, options?: BalanceOptions) {
  const order = asRecord(await ordersRepository.getAdminOrder(orderId));
  assertMobileCheckoutBalance({ ...order, id: orderId }, quoted, options);
}
