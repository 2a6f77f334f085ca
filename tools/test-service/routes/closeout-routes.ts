import { numberOr, textOf } from '@brivel/core/values';
import {
  demoMoney,
  type DemoOrder,
  type DemoOrderLine,
  type DemoPayment,
  localDemoTimeClockSessions,
  route,
} from '@brivel/demo';
import type { CloseoutReport } from '@brivel/receipts';
import {
  DEBIT_READER_PAYMENT_TYPE,
  orderDiscount,
  savedDiscountedPrice,
  savedOrderItemUnitPrice,
  sumOf,
} from '@brivel/sale-rules';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { findMember } from './staff-routes';
import { keptOf, paymentsOf, refundedOf, takenOf } from '../takings';

/** After the line's own discount. The demo rounds a deal's share of each unit, which makes 20.01 of three for 20.00. */
const unitPriceOf = (line: DemoOrderLine) =>
  savedDiscountedPrice(line) ?? numberOr(line.allocatedUnitPrice, savedOrderItemUnitPrice(line));

const subtotalOf = ({ orderDetails }: DemoOrder) =>
  demoMoney(sumOf(orderDetails, (line) => unitPriceOf(line) * line.quantity));

/** A ticket that is saved again leaves its coupon out of the order's `discount`. */
const discountOf = (order: DemoOrder) =>
  orderDiscount(order, subtotalOf(order) + order.tax + order.exciseTax + order.tips);

const changeOf = (payments: DemoPayment[]) => demoMoney(sumOf(payments, ({ changeAmount }) => Number(changeAmount)));

function tenderTotal(orders: DemoOrder[], type: string) {
  const payments = paymentsOf(orders, type);
  if (payments.length === 0) return null;
  const tender = { type, count: payments.length, total: keptOf(payments) };
  if (type !== DEBIT_READER_PAYMENT_TYPE) return tender;
  const changeReturned = changeOf(payments);
  return { ...tender, readerCharged: demoMoney(takenOf(payments) + changeReturned), changeReturned };
}

/** The orders of one employee that were paid during one shift, by their last payment. */
function employeeCloseout({ business, query, state }: StaffRequest): CloseoutReport {
  const session = localDemoTimeClockSessions(state).find(({ id }) => id === Number(query.get('sessionId')));
  if (!session) throw new Error('There is no such shift.');
  const { userId, clockInAt: from, clockOutAt: to = Date.now() } = session;
  const member = findMember(business, userId);
  const store = business.stores.find(({ id }) => id === Number(query.get('storeId')));
  if (!store) throw new Error('There is no such store.');

  const orders = state.orders.filter(({ paid, cashierId, orderPayments }) => {
    const paidAt = orderPayments.at(-1)?.createdDate ?? 0;
    return paid && cashierId === userId && paidAt >= from && paidAt <= to;
  });
  const ordered = (amount: (order: DemoOrder) => number) => demoMoney(sumOf(orders, amount));
  const refunds = refundedOf(paymentsOf(orders));
  const cash = paymentsOf(orders, 'cash');
  const cashBack = changeOf(paymentsOf(orders, DEBIT_READER_PAYMENT_TYPE));
  const cashCollected = demoMoney(keptOf(cash) - cashBack);

  return {
    business: {
      name: textOf(business.settings.restaurantName),
      address: textOf(store.address),
      currencyCode: 'USD',
      businessType: state.businessType,
    },
    range: { from, to, timezone: 'America/Denver', generatedAt: Date.now(), cashierId: userId },
    employeeReceipt: { employeeName: member && `${member.firstName} ${member.lastName}`.trim() },
    salesSummary: {
      orderCount: orders.length,
      grossSales: ordered(subtotalOf),
      discounts: ordered(discountOf),
      refunds,
      netSales: demoMoney(ordered((order) => subtotalOf(order) - discountOf(order)) - refunds),
      tax: ordered(({ tax }) => tax),
      exciseTax: ordered(({ exciseTax }) => exciseTax),
      tips: ordered(({ tips }) => tips),
      amountCollected: keptOf(paymentsOf(orders)),
    },
    tenderTotals: ['cash', 'card', DEBIT_READER_PAYMENT_TYPE].flatMap((type) => tenderTotal(orders, type) ?? []),
    cashDeposit: {
      cashSales: takenOf(cash),
      cashRefunds: refundedOf(cash),
      cashBack,
      cashCollected,
      expectedDeposit: cashCollected,
    },
  };
}

export const closeoutRoutes: readonly StaffRoute[] = [route('GET', 'reports/employee-closeout', employeeCloseout)];
