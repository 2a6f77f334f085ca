/*
 * Adds up the tips in the demo's orders by cashier, by day and in total. One pass over the paid
 * orders turns payments into tip figures and books them to their owner; the order's sum then goes
 * to its day and to the totals. The team report is the whole result, the personal one the same
 * pass narrowed to one cashier id, without the employee list.
 */
import { numberOr, positiveIdOf, textOf } from '@brivel/core/values';
import { demoMoney, type DemoOrder, type DemoPayment, type LocalDemoState } from '../commerce/state';
import { calendarDateInTimezone, dateText } from '../dashboard/calendar';
import { DEMO_STORE_ID, getStore } from '../workforce/workforce-store';
import { DEMO_CASHIER } from '../workspace/account';

const TOTALS = ['cashTips', 'cardTips', 'otherTips', 'totalTips', 'refundedTips', 'tippedOrderCount'] as const;

/** Dollars, after refunds; but for the count. */
export type LocalDemoTipTotals = Record<(typeof TOTALS)[number], number>;

type DayTips = LocalDemoTipTotals & { readonly date: string };

/** The id is null for payments that name nobody. */
type CashierTips = LocalDemoTipTotals & { readonly cashierId: number | null; readonly cashierName: string };

export interface LocalDemoTipsReport extends LocalDemoTipTotals {
  readonly storeId: number;
  readonly from: number;
  readonly to: number;
  readonly daily: DayTips[];
  readonly employees: CashierTips[];
}

/**
 * A new object for each call, because `addTips` changes its first argument in place.
 */
const noTips = (): LocalDemoTipTotals => ({
  cashTips: 0,
  cardTips: 0,
  otherTips: 0,
  totalTips: 0,
  refundedTips: 0,
  tippedOrderCount: 0,
});

function addTips(
  totals: LocalDemoTipTotals,
  more: LocalDemoTipTotals,
  round: (sum: number) => number = demoMoney,
): void {
  // By default each sum is rounded at once, so that remainders do not build up: 2.1 + 0.2 becomes
  // 2.3, not 2.3000000000000003.
  for (const name of TOTALS) totals[name] = round(totals[name] + more[name]);
}

/** Null for a payment that had no tip. One that was refunded in full still counts as tipped. */
function tipsOfPayment(payment: DemoPayment): LocalDemoTipTotals | null {
  // The staff amount wins even when it is 0, since `??` passes over null and undefined alone: a
  // staff tip of 1 beside a tip of 9 counts as 1.
  const tip = numberOr(payment.staffTipAmount ?? payment.tipAmount, 0);
  const refund = numberOr(payment.staffRefundedTipAmount ?? payment.refundedTipAmount, 0);
  if (payment.deleted || payment.isDeleted || (tip === 0 && refund === 0)) return null;
  const source = textOf(payment.tipSource).toLowerCase();
  const bucket = source === 'cash' ? 'cashTips' : source === 'card' ? 'cardTips' : 'otherTips';
  return { ...noTips(), [bucket]: tip - refund, totalTips: tip - refund, refundedTips: refund };
}

function ownerOfTip(order: DemoOrder, payment: DemoPayment) {
  // An order taker goes before the payment's cashier. An id of 0 ends the search as well and
  // becomes null, which puts the tip under Unassigned.
  const cashierId = positiveIdOf(order.orderTakerId ?? payment.cashierId ?? order.cashierId);
  const name = textOf(order.orderTakerName || payment.cashierName || order.cashierName) || `Employee #${cashierId}`;
  return { cashierId, cashierName: cashierId === null ? 'Unassigned' : name };
}

/** They are listed also when they have no tips. */
function activeStaff(state: LocalDemoState, storeId: number): CashierTips[] {
  const employees = storeId === DEMO_STORE_ID ? getStore(state, storeId).employees : [];
  return employees
    .filter(({ active }) => active)
    .map(({ id, firstName, lastName }) => ({
      ...noTips(),
      cashierId: id,
      cashierName: `${firstName} ${lastName}`.trim(),
    }));
}

function aggregateDemoTips(state: LocalDemoState, query: URLSearchParams, onlyCashierId?: number): LocalDemoTipsReport {
  const [storeId = 0, from = 0, to = 0] = ['storeId', 'from', 'to'].map((name) => numberOr(query.get(name), 0));
  const dateOf = (time: number) => dateText(calendarDateInTimezone(time, query.get('timezone') || 'UTC'));
  // An unknown zone is refused also when no order needs a date.
  dateOf(0);

  // Tips without an owner have a null id and so stay out of a personal report; a wanted id of NaN
  // matches nobody.
  const isWanted = ({ cashierId }: Pick<CashierTips, 'cashierId'>) =>
    onlyCashierId === undefined || cashierId === onlyCashierId;
  const cashiers = new Map(
    activeStaff(state, storeId)
      .filter(isWanted)
      .map((member) => [member.cashierId, member]),
  );
  const days = new Map<string, DayTips>();
  const totals = noTips();

  for (const order of state.orders) {
    const inRange = order.orderDate >= from && order.orderDate <= to;
    if (Number(order.storeId) !== storeId || !order.paid || order.deleted || !inRange) continue;
    // The count is set beforehand: tips of a payment carry a count of 0, so an order with several
    // of them still adds 1.
    const ofOrder = { ...noTips(), tippedOrderCount: 1 };
    const tipped = new Set<number | null>();
    for (const payment of order.orderPayments) {
      const tips = tipsOfPayment(payment);
      const owner = ownerOfTip(order, payment);
      if (!tips || !isWanted(owner)) continue;
      // Active staff keep the name from the staff list; anyone else gets a row with the first tip
      // found.
      const cashier = cashiers.get(owner.cashierId) ?? { ...noTips(), ...owner };
      cashiers.set(owner.cashierId, cashier);
      // Counts the order once per cashier, so this has to run before the id enters `tipped`.
      addTips(cashier, { ...tips, tippedOrderCount: tipped.has(owner.cashierId) ? 0 : 1 });
      addTips(ofOrder, tips, (sum) => sum);
      tipped.add(owner.cashierId);
    }
    // An order without a wanted tip must not open an empty day or raise the count.
    if (tipped.size === 0) continue;

    const date = dateOf(order.orderDate);
    const day = days.get(date) ?? { ...noTips(), date };
    days.set(date, day);
    addTips(day, ofOrder);
    addTips(totals, ofOrder);
  }

  return {
    ...totals,
    storeId,
    from,
    to,
    daily: [...days.values()].sort((a, b) => a.date.localeCompare(b.date)),
    employees: [...cashiers.values()].sort(
      (a, b) => b.totalTips - a.totalTips || a.cashierName.localeCompare(b.cashierName),
    ),
  };
}

export const localDemoTeamTips = (state: LocalDemoState, query: URLSearchParams) => aggregateDemoTips(state, query);

export function localDemoPersonalTips(state: LocalDemoState, query: URLSearchParams, cashierId: number) {
  // With one cashier wanted there is at most one row, and none for somebody who is neither active
  // staff nor tipped.
  const { employees, storeId: _storeId, ...report } = aggregateDemoTips(state, query, cashierId);
  return { ...report, cashierId, cashierName: employees[0]?.cashierName ?? DEMO_CASHIER.employeeName };
}
