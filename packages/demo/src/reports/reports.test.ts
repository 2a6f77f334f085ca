/*
 * Checks the demo's sales and tips reports against figures worked out from the same orders. The
 * sales cases ask the report routes through `demoBusiness` and compare the replies with sums over
 * `state.orders`. The tips cases first hand a state and a query straight to the builders, then go
 * through `localDemoFetch`, where the acting cashier decides what is shown. The last table covers
 * the date rules.
 */
import { resetCoreState } from '@brivel/core/testing';
import { asRecord, recordsIn } from '@brivel/core/values';
import { sumOf } from '@brivel/sale-rules';
import { describe, expect, test } from 'vitest';
import {
  buildPersonalTipsRange,
  canViewTeamTips,
  localDemoPersonalTips,
  localDemoTeamTips,
  validatePersonalTipsDates,
} from '.';
import { createOrder, demoMoney, markPaid, recordPayment } from '../commerce';
import { localDemoFetch } from '../install';
import { activateDemoRuntimeSession, startLocalMobileDemoSession } from '../session';
import { demoBusiness, OPEN_ORDER } from '../testing/demo-business';

const ALL_TIME = `storeId=1&from=0&to=${Number.MAX_SAFE_INTEGER}`;
const summed = (rows: unknown, name: string) => demoMoney(sumOf(recordsIn(rows), (row) => Number(row[name])));

describe('sales', () => {
  test("the restaurant's month", () => {
    const { record, ask } = demoBusiness('restaurant');
    // The figures hang together: 912 net + 75.31 tax + 137.04 tips = 1124.35, and 835.81 cash +
    // 288.54 card gives the same. 1124.35 / 89 orders rounds to 12.63, and 912 - 291.84 leaves
    // 620.16 gross profit.
    expect(record('GET reports/dashboard')).toMatchObject({
      totals: {
        orderCount: 89,
        totalSales: 1124.35,
        taxCollected: 75.31,
        tips: 137.04,
        netSales: 912,
        grossSales: 920,
        averageOrderValue: 12.63,
        cogs: 291.84,
        grossProfit: 620.16,
        laborCostVisible: true,
      },
      paymentTypes: [
        { id: 1, label: 'Cash', amount: 835.81, orderCount: 59 },
        { id: 1, label: 'Card', amount: 288.54, orderCount: 30 },
      ],
    });
    expect(record('GET reports/closeout').cashDeposit).toMatchObject({ closingCount: 1035.81 });
    expect(ask('GET reports/cash/7/9')).toBe(835.81);
  });

  test.each(['restaurant', 'cannabis'] as const)('%s: every report adds up with the orders, as they change', (type) => {
    const { state, record, ask } = demoBusiness(type);
    ask(`POST order/paid/cash/${OPEN_ORDER}`);
    // The first two orders are taken out, one deleted and one hidden, and `slice(2)` drops the
    // same two from the expected sums. For the restaurant that makes 89 + 1 newly paid - 2 = 88
    // orders.
    const [deleted, hidden] = state.orders;
    ask(`PATCH order/${deleted?.id}/paid-cash-delete`);
    ask(`PATCH order/${hidden?.id}/hide-from-deleted-reports`);
    const orders = state.orders.slice(2);
    const [total, subtotal, tips] = ['totalAmount', 'subtotal', 'tips'].map((name) => summed(orders, name));

    const summary = record('GET reports/summary');
    expect(summary).toMatchObject({ totalOrders: 88, totalRevenue: total, grossSales: subtotal, totalTips: tips });
    expect(ask('GET reports/total-sales')).toBe(total);
    expect(summed(record('GET reports/closeout').tenderTotals, 'total')).toBe(total);
    expect(summed(ask('GET reports/tips/1/2/3'), 'tips')).toBe(tips);
    expect(summed(asRecord(record('GET reports/owner-dashboard').salesStory).trend, 'netSales')).toBe(summary.netSales);
    expect(summed(record('GET dashboard/analytics/products/performance').categoryMix, 'amount')).toBe(subtotal);
    expect(summed(record('GET dashboard/analytics/inventory/health').fastMoving, 'netSales')).toBe(subtotal);
  });

  // Another store, a start that is no date and an end too early: with no orders left, averages and
  // percentages have to be 0, not the NaN of 0 / 0.
  test.each(['storeId=2', 'from=soon', 'to=2001-01-01T00:00:00Z'])('%s finds no sales', (query) => {
    expect(demoBusiness('restaurant').record(`GET reports/owner-dashboard?${query}`)).toMatchObject({
      totals: { totalSales: 0, averageOrderValue: 0, grossMarginPct: 0 },
      salesStory: { trend: [], worstWindow: { label: 'No sales in range' } },
    });
  });

  test('a write and an unknown report get no answer, and an unknown zone is refused', () => {
    const { ask } = demoBusiness('restaurant');
    expect([ask('POST reports/dashboard'), ask('GET reports/employee-closeout')]).toEqual([undefined, undefined]);
    expect(() => ask('GET reports/owner-dashboard?timezone=Mars')).toThrow('time zone');
  });
});

describe('tips', () => {
  test('go to whoever took the payment, less refunds, on the local day', () => {
    const { state } = demoBusiness('cannabis');
    // 03:30 UTC on 2 March is 20:30 on 1 March in Denver, so the day row has to say 2024-03-01.
    const order = createOrder(state, { totalAmount: 0, orderDate: Date.parse('2024-03-02T03:30Z') });
    // Cashier 2 gets 2.1 + 0.2. Cashier 9 nets 5 - 5 = 0 but keeps the refund. Id 0 names nobody;
    // its staff amount of 1 goes before the 9 and, without a source, lands in other tips. The
    // deleted 50 counts for nobody.
    for (const payment of [
      { cashierId: 2, tipAmount: 2.1 },
      { cashierId: 2, tipAmount: 0.2, tipSource: 'CARD' },
      { cashierId: 9, cashierName: null, tipAmount: 5, refundedTipAmount: 5 },
      { cashierId: 0, tipAmount: 9, staffTipAmount: 1, tipSource: null },
      { cashierId: 1, tipAmount: 50, deleted: true },
    ]) {
      Object.assign(recordPayment(state, order, {}), payment);
    }
    // An unpaid order is left out of the report. The order's cashier name is cleared because it
    // would otherwise stand in for the missing name of cashier 9.
    markPaid(order).cashierName = null;
    const query = new URLSearchParams(`${ALL_TIME}&timezone=America/Denver`);

    const team = localDemoTeamTips(state, query);
    const totals = { cashTips: 2.1, cardTips: 0.2, otherTips: 1, totalTips: 3.3, refundedTips: 5, tippedOrderCount: 1 };
    expect(team).toMatchObject({ ...totals, daily: [{ ...totals, date: '2024-03-01' }] });
    // Highest total first, ties by name. Two payments on one order make one tipped order for
    // cashier 2, and cashier 1 is listed as active staff without tips.
    expect(team.employees.map((row) => [row.cashierId, row.totalTips, row.tippedOrderCount])).toEqual([
      [2, 2.3, 1],
      [null, 1, 1],
      [1, 0, 0],
      [9, 0, 1],
    ]);
    expect(localDemoPersonalTips(state, query, 9)).toMatchObject({ cashierName: 'Employee #9', refundedTips: 5 });
    expect(localDemoPersonalTips(state, query, 77)).toMatchObject({ cashierName: 'Demo Cashier', daily: [] });
  });

  test("the acting cashier sees their own, and the team's only as a manager", async () => {
    resetCoreState();
    activateDemoRuntimeSession(await startLocalMobileDemoSession('restaurant'));
    async function get(path: string, cashierId?: string) {
      const headers = cashierId ? { 'X-Acting-Cashier-Id': cashierId } : undefined;
      const reply = await localDemoFetch(`/app/v2/reports/${path}`, { headers });
      return { status: reply.status, ...asRecord(await reply.json()) };
    }
    expect(await get(`team-tips?${ALL_TIME}`)).toMatchObject({
      totalTips: 137.04,
      employees: [{ cashierId: 1 }, { totalTips: 0 }],
    });
    // `toEqual` and not `toMatchObject`: the refusal must carry no tip figures beside its message.
    expect(await get(`team-tips?${ALL_TIME}`, '2')).toEqual({
      status: 403,
      message: 'Team tips are available to owners, admins and managers.',
    });
    expect(await get(`my-tips?${ALL_TIME}`, '2')).toMatchObject({ status: 200, cashierId: 2, totalTips: 0 });
    for (const path of ['team-tips', 'my-tips?timezone=Mars']) {
      expect(await get(path)).toMatchObject({ status: 400, code: 'LOCAL_DEMO_VALIDATION' });
    }
    // `01` does not pass as a cashier id, so the owner roles beside it do not help. `ADMIN` falls
    // back to the profile's role, a manager here.
    expect([canViewTeamTips('OWNER', '01', 'OWNER'), canViewTeamTips('store_manager', 'ADMIN', null)]).toEqual([
      false,
      true,
    ]);
  });

  // 2024 is a leap year: 1 January to 31 December is 366 days with both ends counted, and one day
  // more is refused. 29 February 2023 does not exist.
  test.each([
    ['2024-01-01', '2024-12-31', null],
    ['2024-01-01', '2025-01-01', 'Choose a date range of 366 days or fewer.'],
    ['2023-02-29', '2023-03-01', 'Enter valid start and end dates (YYYY-MM-DD).'],
    ['2024-03-02', '2024-03-01', 'The end date must be on or after the start date.'],
  ])('a period from %s to %s: %s', (start, end, fault) => {
    expect(validatePersonalTipsDates(start, end)).toBe(fault);
    const build = () => buildPersonalTipsRange('custom', 'UTC', start, end);
    if (fault) expect(build).toThrow(fault);
    else expect(build()).toMatchObject({ fromDate: start, toDate: end });
  });
});
