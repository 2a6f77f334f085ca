import { createStore } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import { authoritativeProductStockQuantity, sumOf } from '@brivel/sale-rules';

export interface DealPicksState {
  readonly size: number;
  /** By product id. */
  readonly counts: Readonly<Record<number, number>>;
  readonly search: string;
  readonly focusedId: number | null;
}

export const pickedTotal = ({ counts }: DealPicksState): number => sumOf(Object.values(counts), (count) => count);
export const countOf = ({ counts }: DealPicksState, product: ProductDetail): number => counts[product.id] ?? 0;
export const hasPrice = (product: ProductDetail): boolean => Number(product.basePrice) > 0;

const stockOf = (product: ProductDetail) => authoritativeProductStockQuantity(product) ?? Number.POSITIVE_INFINITY;

export function unavailableReason(product: ProductDetail): string | null {
  if (product.active === false || product.catalogActive === false) return 'Inactive product';
  if (stockOf(product) <= 0) return 'Out of stock';
  return product.soldByWeight || product.saleUnit ? 'Sold by weight; add separately' : null;
}

export function canAdd(state: DealPicksState, product: ProductDetail): boolean {
  return (
    !unavailableReason(product) && pickedTotal(state) < state.size && countOf(state, product) + 1 <= stockOf(product)
  );
}

/** The list may have changed under the picks: each must still be on it, for sale and in stock. */
export function picksAreValid(state: DealPicksState, products: readonly ProductDetail[]): boolean {
  const sellable = products.filter(
    (product) => !unavailableReason(product) && countOf(state, product) <= stockOf(product),
  );
  const total = pickedTotal(state);
  return total > 0 && total === state.size && sumOf(sellable, (product) => countOf(state, product)) === total;
}

export function productsMatching(products: readonly ProductDetail[], search: string): readonly ProductDetail[] {
  const wanted = search.trim().toLowerCase();
  return products.filter(({ id, name }) => name?.toLowerCase().includes(wanted) || String(id).includes(wanted));
}

/** Every tap counts against the newest picks, so quick ones never pass the deal's size or the stock. */
export function createDealPicks(size: number) {
  const store = createStore<DealPicksState>({ size, counts: {}, search: '', focusedId: null });

  function count(product: ProductDetail, change: number): void {
    const state = store.getState();
    store.setState({ counts: { ...state.counts, [product.id]: Math.max(0, countOf(state, product) + change) } });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    add(product: ProductDetail): void {
      if (canAdd(store.getState(), product)) count(product, 1);
    },
    remove: (product: ProductDetail) => count(product, -1),
    chooseSize: (chosen: number) => store.setState({ size: chosen, counts: {} }),
    setSearch: (search: string) => store.setState({ search }),
    focus: (focusedId: number | null) => store.setState({ focusedId }),
  };
}

export type DealPicks = ReturnType<typeof createDealPicks>;
