import { ordersRepository } from '@brivel/api';
import { asRecord, numberOr, statedNumber } from '@brivel/core/values';
import { isCashPayment, isDebitReaderPayment, plainCents, type SplitPayment, sumOf } from '@brivel/sale-rules';
import { getOrderPaymentSummary, type OrderAmounts, paymentGrossAmount, recordedPayments } from './payment-summary';

/** An empty or foreign reply says nothing about what was paid. */
async function readOrder(orderId: number): Promise<OrderAmounts> {
  const order = asRecord(await ordersRepository.getAdminOrder(orderId));
  if (statedNumber(order.totalAmount) === null) throw new Error(`Order #${orderId} could not be read.`);
  return order;
}

/** One that names no type counts as a card's. */
const isCash = (payment: SplitPayment) => isCashPayment(payment) || isDebitReaderPayment(payment);

export const countCardPayments = (order: OrderAmounts): number =>
  recordedPayments(order).filter((payment) => !isCash(payment)).length;

function hasPayment(kind: 'cash' | 'card', order: OrderAmounts): boolean {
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

/** Whether a card has paid some of an order, and not all: its total may have been raised since the card was charged. */
export async function isPaidInPart(orderId: number): Promise<boolean> {
  const order = await readOrder(orderId);
  return hasPayment('card', order) && getOrderPaymentSummary(order).hasRemainingBalance;
}

export async function owesMoreThan(orderId: number, cents: number): Promise<boolean> {
  return plainCents(getOrderPaymentSummary(await readOrder(orderId)).remainingAmount) > cents;
}

/** Whether cash has paid this order at this total, and so may be the cash that the cashier holds now. */
export async function wasSoldForCash(orderId: number, total: number): Promise<boolean> {
  const order = await readOrder(orderId);
  return plainCents(numberOr(order.totalAmount, 0)) === plainCents(total) && !hasPayment('card', order);
}

/** The service takes a card for such an order too, and lists it nowhere. */
export function isCoveredByCashAlone(order: OrderAmounts): boolean {
  const cash = sumOf(recordedPayments(order).filter(isCash), paymentGrossAmount);
  return cash > 0 && plainCents(cash) >= plainCents(statedNumber(order.totalAmount) ?? Infinity);
}
