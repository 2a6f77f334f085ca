import { textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { plainCents, sumOf } from '@brivel/sale-rules';
import { demoMoney, type DemoOrder, type DemoPayment, type LocalDemoState, takeId } from '../state';
import { COMPLETED_STATUS } from './save-order';

export const demoCardReference = (id: number): string => `demo_manual_card_${id}`;

/**
 * A saved order's cash has the balance as its `amount`, already without the change, and beside it what was handed over.
 * Queued cash has no `amount`, and names its change otherwise: it pays the order's total.
 */
function amountTendered(order: DemoOrder, request: UnknownRecord): number {
  if (request.amount == null) return demoMoney(request.totalAmount ?? order.totalAmount);
  return demoMoney(request.cashTendered ?? request.amount);
}

function changeGiven(request: UnknownRecord, cash: boolean): number {
  return cash ? demoMoney(request.change ?? request.changes) : 0;
}

function amountKept(order: DemoOrder): number {
  return sumOf(order.orderPayments, (payment) => payment.amount - payment.refundAmount);
}

/** One cent may be missing. Compared in whole cents, or binary fractions would decide about that cent. */
function assertCovered(order: DemoOrder, amount: number): void {
  if (plainCents(amount) + 1 < plainCents(order.totalAmount)) {
    throw new Error('Payment does not cover the order balance.');
  }
}

/** Refuses a payment that would leave the order short. */
export function assertFullPayment(order: DemoOrder, request: UnknownRecord, cash: boolean): void {
  assertCovered(order, amountKept(order) + amountTendered(order, request) - changeGiven(request, cash));
}

/** Adds a payment to the order. It checks nothing. */
export function recordPayment(state: LocalDemoState, order: DemoOrder, request: UnknownRecord): DemoPayment {
  const now = device.clock.now();
  const cash = textOf(request.paymentType ?? 'cash').toLowerCase() === 'cash';
  const paymentType = cash ? 'cash' : 'card';
  const tenderedAmount = amountTendered(order, request);
  const changeAmount = changeGiven(request, cash);

  const payment: DemoPayment = {
    id: takeId(state),
    orderId: order.id,
    amount: demoMoney(tenderedAmount - changeAmount),
    paymentType,
    paymentMethodType: paymentType,
    tipSource: paymentType,
    paymentVendorId: cash ? `demo_cash_${order.id}` : demoCardReference(order.id),
    processingFee: demoMoney(request.processingFee),
    platformFee: demoMoney(request.platformFee),
    refundAmount: 0,
    refundedTipAmount: 0,
    cashRoundingAmount: 0,
    subtotalAmount: order.subtotal,
    taxAmount: order.tax,
    exciseTaxAmount: order.exciseTax,
    discountAmount: order.discount,
    tenderedAmount,
    changeAmount,
    cashRoundingApplied: false,
    preRoundingAmount: order.totalAmount,
    tipAmount: demoMoney(request.tipAmount ?? request.tips ?? order.tips),
    cashierId: 1,
    drawerId: 1,
    cashierName: 'Demo Cashier',
    transactionType: 'SALE',
    provider: cash ? 'CASH' : 'DEMO_MANUAL_CARD',
    providerStatus: 'succeeded',
    cardBrand: cash ? null : 'visa',
    cardLast4: cash ? null : '4242',
    cardReadMethod: cash ? null : 'DEMO',
    providerMetadata: JSON.stringify({ simulated: true, runtime: 'local-demo' }),
    createdDate: now,
  };

  order.orderPayments.push(payment);
  order.paymentType = paymentType;
  order.modifiedDate = now;
  const received = sumOf(order.orderPayments, ({ amount }) => amount);
  order.pendingAmount = demoMoney(Math.max(0, order.totalAmount - received));
  return payment;
}

/** Completes an order, or refuses when its payments don't cover it. */
export function markPaid(order: DemoOrder): DemoOrder {
  assertCovered(order, amountKept(order));
  return Object.assign(order, {
    paid: true,
    orderStatusId: COMPLETED_STATUS.id,
    orderStatusModel: COMPLETED_STATUS,
    pendingAmount: 0,
    modifiedDate: device.clock.now(),
    kdsTicketState: 'COMMITTED',
  });
}
