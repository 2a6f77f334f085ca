import type { Route, RouteRequest } from '../routes';
import type { LocalDemoWorkforceStore } from './workforce-store';

export interface WorkforceRequest extends RouteRequest {
  readonly store: LocalDemoWorkforceStore;
  /** The record that the path names. */
  readonly id: number;
  /** Who acts: the user named by the request, else the owner. */
  readonly userId: number;
  /** The query's range and employee filter. */
  readonly from: number;
  readonly to: number;
  readonly employeeId: number | undefined;
  readonly now: number;
  newId(): number;
}

/** Its pattern leaves out the leading "workforce/". */
export type WorkforceRoute = Route<WorkforceRequest>;

/** Strictly by number: an id sent as text names nothing. */
export function requireById<Item extends { readonly id: number }>(
  items: readonly Item[],
  id: unknown,
  refusal: string,
) {
  const item = items.find((candidate) => candidate.id === id);
  if (!item) throw new Error(refusal);
  return item;
}
