/*
 * Reads a report's store, time span and time zone from the query and picks the orders that belong
 * to it. Ends are epoch milliseconds, and a missing one leaves the span open to the past or up to
 * a day from now.
 */
import { numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import { DEFAULT_STORE_TIME_ZONE } from '@brivel/sale-rules';
import { DAY_MS, type DemoOrder, type LocalDemoState } from '../commerce/state';

/** Both ends are included. */
export interface ReportRange {
  readonly storeId: number;
  readonly from: number;
  readonly to: number;
  readonly timezone: string;
}

/** A text that is no time gives NaN, which no order matches. */
function readMoment(text: string | null, missing: number): number {
  if (!text) return missing;
  // Digits alone are taken as epoch milliseconds, so "2024" is a moment just after the start of
  // 1970, not a year.
  return /^\d+$/.test(text) ? Number(text) : Date.parse(text);
}

export function readReportRange(query: URLSearchParams): ReportRange {
  return {
    storeId: numberOr(query.get('storeId'), 0) || 1,
    from: readMoment(query.get('from'), 0),
    to: readMoment(query.get('to'), device.clock.now() + DAY_MS),
    timezone: query.get('timezone') || DEFAULT_STORE_TIME_ZONE,
  };
}

/**
 * An order without the exclusion flag is reported; just an explicit true leaves it out.
 */
export const isReported = (order: DemoOrder): boolean =>
  order.paid && !order.deleted && order.excludeFromDashboardReports !== true;

export function ordersIn({ orders }: LocalDemoState, { storeId, from, to }: ReportRange): DemoOrder[] {
  return orders.filter(
    (order) =>
      isReported(order) && numberOr(order.storeId, 0) === storeId && order.orderDate >= from && order.orderDate <= to,
  );
}
