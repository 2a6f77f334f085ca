/*
 * Lays out a dashboard's figures as an end-of-day closeout, with sales, tenders and the cash
 * drawer. The amounts come from the dashboard as they are, and just the closing count is worked
 * out here. Refunds, payouts and drawer movements are fixed at zero, which is why expected deposit
 * and cash collected both equal cash sales.
 */
import { device } from '@brivel/device';
import { demoMoney, type LocalDemoState } from '../commerce/state';
import type { LocalDemoDashboard } from './dashboard-report';

/**
 * Part of the closing count but not of the deposit: with 50.25 in cash sales, 50.25 is due for
 * deposit and 250.25 is counted.
 */
const OPENING_FLOAT = 200;

export function closeoutReport({ businessType }: LocalDemoState, dashboard: LocalDemoDashboard) {
  const { range, totals, paymentTypes, dataNotes } = dashboard;
  const { grossSales, discounts, netSales, exciseTax, tips, orderCount, cashSales } = totals;
  // Taken by position: the dashboard puts cash first and card second.
  const [, card] = paymentTypes;
  return {
    range: { ...range, reportType: 'DAILY', generatedAt: device.clock.now() },
    business: { name: `Brivel ${businessType} Demo`, businessType: businessType.toUpperCase(), currencyCode: 'USD' },
    salesSummary: {
      grossSales,
      discounts,
      refunds: 0,
      netSales,
      tax: totals.taxCollected,
      exciseTax,
      tips,
      additionalCharges: 0,
      amountCollected: totals.totalSales,
      orderCount,
      paymentCount: orderCount,
      refundCount: 0,
    },
    tenderTotals: paymentTypes.map((row) => ({
      type: row.label,
      count: row.orderCount,
      grossAmount: row.amount,
      refunds: 0,
      tips: 0,
      additionalCharges: 0,
      total: row.amount,
    })),
    cashDeposit: {
      cashSales,
      cashRefunds: 0,
      cashAdded: 0,
      cashRemoved: 0,
      cashBack: 0,
      cashCollected: cashSales,
      tipsPayout: 0,
      expectedDeposit: cashSales,
      openingFloat: OPENING_FLOAT,
      closingCount: demoMoney(OPENING_FLOAT + cashSales),
    },
    cardTypeTotals: [{ type: 'Demo Card', count: card.orderCount, total: card.amount }],
    stripeReconciliation: null,
    employeeTotals: [],
    batchTotals: [],
    deletedOrders: [],
    dataNotes,
  };
}
