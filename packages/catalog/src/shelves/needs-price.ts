import { numberOr } from '@brivel/core/values';
import type { BootstrapSnapshot, PosProduct, RestaurantPosTicket } from '@brivel/records';
import { isRldCatalogProductAvailable } from '@brivel/regulator';
import { isSalesStock, POS_CATEGORY_NEEDS_PRICE } from '@brivel/sale-rules';
import { type DatedProduct, newestFirst } from './added-date';

export interface PricedProduct extends DatedProduct {
  readonly freeItem?: boolean | null;
  readonly active?: boolean | null;
  readonly stockRoom?: string | null;
  readonly pricing?: { readonly cashPrice?: unknown } | null;
  readonly cashPrice?: unknown;
  readonly basePrice?: unknown;
  readonly price?: unknown;
}

type CatalogSnapshot = Pick<BootstrapSnapshot, 'initialProducts' | 'initialProductsComplete'> | null | undefined;

/** The first price that is present decides, even when it is 0 and a later one is not. */
export function productNeedsPrice(product: PricedProduct): boolean {
  if (product.freeItem === true || product.active === false || !isSalesStock(product)) return false;
  return numberOr(product.pricing?.cashPrice ?? product.cashPrice ?? product.basePrice ?? product.price, 0) <= 0;
}

/** Newest first. */
export function productsNeedingPrice<Product extends PricedProduct>(products: readonly Product[]): Product[] {
  return newestFirst(products.filter(productNeedsPrice)).map(({ product }) => product);
}

function knownProducts(snapshot: CatalogSnapshot, loaded: readonly PosProduct[]): readonly PosProduct[] {
  if (snapshot?.initialProductsComplete) return snapshot.initialProducts;
  const all = [...(snapshot?.initialProducts ?? []), ...loaded];
  return [...new Map(all.map((product) => [product.id, product])).values()];
}

/** Whether the register offers the "Needs price" category at all. */
export function hasNativeProductsNeedingPrice(snapshot: CatalogSnapshot, loaded: readonly PosProduct[]): boolean {
  return knownProducts(snapshot, loaded).some(
    (product) => productNeedsPrice(product) && isRldCatalogProductAvailable(product),
  );
}

/** Leaves the category once its last product has a price. Otherwise the very same ticket comes back. */
export function resetEmptyNeedsPriceCategory<
  Ticket extends Pick<RestaurantPosTicket, 'activeCategoryId' | 'pageIndex'>,
>(ticket: Ticket, snapshot: CatalogSnapshot, loaded: readonly PosProduct[]): Ticket {
  if (ticket.activeCategoryId !== POS_CATEGORY_NEEDS_PRICE || hasNativeProductsNeedingPrice(snapshot, loaded)) {
    return ticket;
  }
  return { ...ticket, activeCategoryId: null, pageIndex: 0 };
}
