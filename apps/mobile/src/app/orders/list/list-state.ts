import type { ListedOrder, OrderTypeChoice } from './listed-order';

export type OrdersTab = 'saved' | 'paid' | 'deleted';

export interface ListState {
  /** Its local midnight. */
  readonly day: number;
  /** Null for those that aren't known: not read yet, or the read has failed. */
  readonly orders: Readonly<Record<OrdersTab, readonly ListedOrder[] | null>>;
  readonly loading: boolean;
  readonly refreshing: boolean;

  readonly tab: OrdersTab;
  readonly search: string;
  readonly types: readonly OrderTypeChoice[];
  readonly typeId: number | null;

  readonly managing: boolean;
  /** In the order of their choosing. */
  readonly selected: readonly number[];
  readonly excluding: ListedOrder | null;
  readonly note: string;
  /** The deleted order that is being restored or excluded. */
  readonly runningId: number | null;
}

export interface ListRights {
  readonly seesDeleted: boolean;
  readonly mayDelete: boolean;
  readonly mayMerge: boolean;
}

/** By the calendar: when the clocks change, a day has 23 or 25 hours. */
export function midnightOf(moment: number, daysLater = 0): number {
  const date = new Date(moment);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime();
}

export function matchingOrders(orders: readonly ListedOrder[], typeId: number | null, search: string): ListedOrder[] {
  const sought = search.trim() && search.toLowerCase();
  // From its start on: "le" is a guest, and not every table.
  const isSought = ({ searched, table }: ListedOrder) =>
    searched.includes(sought) || table.toLowerCase().startsWith(sought);
  return orders.filter((order) => (typeId === null || order.typeId === typeId) && isSought(order));
}
