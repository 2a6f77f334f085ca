import type { DemoBusinessType } from '@brivel/core';
import { numberOr } from '@brivel/core/values';
import type { GuestRecord } from '@brivel/records';
import { roundPlainCurrency } from '@brivel/sale-rules';
import type { DemoProduct, LocalDemoState } from './state.types';

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;
export const YEAR_MS = 365 * DAY_MS;

/** How long a quote, a payment session or an authorisation holds. */
export const QUOTE_LIFETIME_MS = 5 * MINUTE_MS;

/** Rounds to cents as the service does, with no correction: 1.005 gives 1.00. What is no number counts as 0. */
export function demoMoney(value: unknown): number {
  return roundPlainCurrency(numberOr(value, 0));
}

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

export const DEMO_ADDRESS = '100 Demo Avenue, Las Cruces, NM 88001';

export const demoTenantName = (businessType: DemoBusinessType): string => `local_demo_${businessType}`;

/** The name on the menu and on orders. */
export function demoStoreName(businessType: DemoBusinessType): string {
  return businessType === 'cannabis' ? 'Brivel Cannabis Demo' : 'Brivel Restaurant Demo';
}

export function findProduct(state: LocalDemoState, id: unknown): DemoProduct | undefined {
  return state.products.find((product) => product.id === Number(id));
}

export function findGuest(state: LocalDemoState, id: unknown): GuestRecord | undefined {
  return state.guests.find((guest) => guest.id === Number(id));
}

/** Every member of a product that states its price. The demo has no card surcharge. */
export function priceFields(price: number) {
  return {
    price,
    basePrice: price,
    cashPrice: price,
    cardPrice: price,
    pricing: { cashPrice: price, cardPrice: price, displayMode: 'CASH_ONLY', source: 'DEMO', surchargeBps: 0 },
  };
}
