import { catalogRepository, type CatalogPageOptions } from '@brivel/catalog';
import { createLatest } from '@brivel/core';
import type { RestaurantPosTicket } from '@brivel/records';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import type { RegisterServices } from '../actions/action-context.types';
import type { Holdings } from '../state/holdings';
import { menuIdOf, storeIdOf } from '../state/store-facts';
import { mergeProducts } from './listed-products';

export function pageOf({
  activeCategoryId,
  searchQuery,
  pageIndex,
  pageSize,
}: RestaurantPosTicket): CatalogPageOptions {
  return { categoryId: activeCategoryId, search: searchQuery, pageIndex, pageSize };
}

/** Every page that the cashier has scrolled through, as one. */
export function shownPagesOf(ticket: RestaurantPosTicket): CatalogPageOptions {
  return { ...pageOf(ticket), pageIndex: 0, pageSize: (ticket.pageIndex + 1) * ticket.pageSize };
}

export function isSamePage(one: RestaurantPosTicket, other: RestaurantPosTicket): boolean {
  return JSON.stringify(pageOf(one)) === JSON.stringify(pageOf(other));
}

/** Fills the page for a ticket's category and search. The newest request wins, in whatever order the answers come. */
export function createRestaurantPosProductLoader(register: Holdings): RegisterServices['loadProductsForTicket'] {
  const { snapshotRef, ticketRef, setProducts } = register;
  const loads = createLatest();
  /** The shelf isn't the ticket's until the load that takes its place has come. */
  let isReplacing = false;

  async function load(ticket: RestaurantPosTicket, append: boolean, refresh: boolean): Promise<void> {
    const isNewest = loads.begin();
    const isSameCatalog = register.catalogRevision.hold();
    const storeId = storeIdOf(snapshotRef.current);
    const menuId = menuIdOf(snapshotRef.current);
    if (menuId === null || isVirtualPosCategory(ticket.activeCategoryId)) return setProducts([]);

    // What takes the shelf's place must bring all that was on it. A next page that overtakes it does so instead.
    isReplacing ||= !append;
    const wanted = isReplacing ? shownPagesOf(ticket) : pageOf(ticket);
    const page = await catalogRepository.getProducts({ menuId, storeId, refresh, ...wanted });
    const isSameMenu = storeIdOf(snapshotRef.current) === storeId && menuIdOf(snapshotRef.current) === menuId;
    const isWanted = isNewest() && isSameCatalog() && isSameMenu && isSamePage(ticket, ticketRef.current);
    if (!isWanted || !register.isProducerCurrent()) return;
    setProducts((shown) => (isReplacing ? page : mergeProducts(shown, page)));
    isReplacing = false;
  }

  return async (ticket, append = false, refresh = false) => {
    const edited = register.editedPageRef.current;
    register.editedPageRef.current = null;
    const loading = load(ticket, append, refresh);
    // Whoever saved an edit asks for the page again. The edit is on the shelf already, so nobody waits for the others.
    if (edited && !append && !refresh && isSamePage(ticket, edited)) loading.catch(() => undefined);
    else await loading;
  };
}
