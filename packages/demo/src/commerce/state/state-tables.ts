import type { GuestRecord } from '@brivel/records';
import type { DemoProduct, LocalDemoState } from './state.types';

export function takeId(state: LocalDemoState): number {
  return state.nextId++;
}

/** A backend's own data beside a state: made on first use, and gone with the state when the demo is reset. */
export function sideTable<Table>(create: (state: LocalDemoState) => Table): (state: LocalDemoState) => Table {
  const tables = new WeakMap<LocalDemoState, Table>();
  return (state) => {
    const table = tables.get(state) ?? create(state);
    tables.set(state, table);
    return table;
  };
}

export function findProduct(state: LocalDemoState, id: unknown): DemoProduct | undefined {
  return state.products.find((product) => product.id === Number(id));
}

export function findGuest(state: LocalDemoState, id: unknown): GuestRecord | undefined {
  return state.guests.find((guest) => guest.id === Number(id));
}
