import { brivelApi, type CashTenderPaymentModel, cashierApi } from '@brivel/api';
import type { ActiveCashierSession } from '@brivel/core';
import { isFiniteNumber, numberOr } from '@brivel/core/values';
import { assertAsShown, getOrderPaymentSummary } from '@brivel/payments';
import type { SavedOrder } from '@brivel/records';
import { plainCents, roundPlainCurrency } from '@brivel/sale-rules';
import { openDrawerForCash } from '../cash-drawer';
import { fetchSavedOrder } from '../load-and-save/fetch-saved-order';
import { unpaidTipOf } from '../order-actions/order-money';
import { preflightSavedCannabisOrderPayment } from './preflight';

type Cashier = Partial<Pick<ActiveCashierSession, 'cashierId' | 'cashierName'>>;

function cashPaymentOf(order: SavedOrder, due: number, cashTendered: number, cashier: Cashier): CashTenderPaymentModel {
  const total = numberOr(order.totalAmount, 0);
  const shareOf = (amount: unknown) => (total > 0 ? roundPlainCurrency(numberOr(amount, 0) * (due / total)) : 0);
  const tip = unpaidTipOf(order);
  const change = roundPlainCurrency(cashTendered - due);
  return {
    amount: due,
    totalAmount: due,
    paymentType: 'cash',
    tips: tip,
    tipAmount: tip,
    tipSource: 'cash',
    tax: shareOf(order.tax),
    exciseTax: shareOf(order.exciseTax),
    cashTendered,
    change,
    changes: change,
    cashierId: cashier.cashierId ?? undefined,
    cashierName: cashier.cashierName ?? undefined,
  };
}

/** Takes what is still owed on a saved cannabis order, once the regulator has settled the sale. */
export async function recordSavedCannabisCashPayment(
  shown: SavedOrder,
  { cashTendered }: { readonly cashTendered: number },
  cashier: Cashier,
): Promise<{ alreadyPaid: boolean }> {
  const order = await fetchSavedOrder(shown.id);
  const summary = getOrderPaymentSummary({ ...order, orderPaymentModelList: order.orderPayments });
  const due = summary.remainingAmount;
  if (order.paid || due === 0) return { alreadyPaid: true };
  // The keypad asked for what was owed when it opened.
  assertAsShown(shown, order);
  if (!isFiniteNumber(cashTendered) || cashTendered < due) {
    throw new Error('Confirm enough cash for the remaining order balance.');
  }
  await preflightSavedCannabisOrderPayment(order);

  const payment = cashPaymentOf(order, due, cashTendered, cashier);
  // The same balance of the same order is the same payment, however often it is sent.
  const idempotencyKey = `mobile-saved-cash:${order.id}:${plainCents(due)}`;
  const isRest = summary.hasRecordedPayment;
  if (isRest) await brivelApi.orders.createCashierOrderPayment(order.id, payment, idempotencyKey);
  else await cashierApi.orders.markCashPaid(order.id, payment, { idempotencyKey });
  void openDrawerForCash();
  if (isRest) await cashierApi.orders.markOrderAsPaid(order.id);
  return { alreadyPaid: false };
}
