import { textOf } from '@brivel/core/values';
import { demoMoney, type DemoOrder, type DemoPayment, localDemoTimeClockSessions, route } from '@brivel/demo';
import type { CloseoutReport } from '@brivel/receipts';
import { sumOf } from '@brivel/sale-rules';
import type { StaffRequest, StaffRoute } from './demo-bridge';
import { findMember } from './staff-routes';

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
  const payments = orders.flatMap(({ orderPayments }) => orderPayments);
  const ofType = (type: string) => payments.filter(({ paymentType }) => paymentType === type);
  const ordered = (amount: (order: DemoOrder) => number) => demoMoney(sumOf(orders, amount));
  const kept = (some: DemoPayment[]) => demoMoney(sumOf(some, ({ amount, refundAmount }) => amount - refundAmount));
  const refunds = demoMoney(sumOf(payments, ({ refundAmount }) => refundAmount));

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
      grossSales: ordered(({ subtotal }) => subtotal),
      discounts: ordered(({ discount }) => discount),
      refunds,
      netSales: demoMoney(ordered(({ subtotal, discount }) => subtotal - discount) - refunds),
      tax: ordered(({ tax }) => tax),
      exciseTax: ordered(({ exciseTax }) => exciseTax),
      tips: ordered(({ tips }) => tips),
      amountCollected: kept(payments),
    },
    tenderTotals: ['cash', 'card'].map((type) => ({ type, count: ofType(type).length, total: kept(ofType(type)) })),
    cashDeposit: { cashCollected: kept(ofType('cash')) },
  };
}

export const closeoutRoutes: readonly StaffRoute[] = [route('GET', 'reports/employee-closeout', employeeCloseout)];
