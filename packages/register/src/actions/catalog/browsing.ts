import { filterAndPageCatalogProducts } from '@brivel/catalog';
import { createLatest } from '@brivel/core';
import type { RestaurantPosTicket } from '@brivel/records';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import { isSamePage, pageOf } from '../../products/product-loader';
import type { Reading } from '../../state/register-state';
import type { RestaurantPosActionContext } from '../action-context.types';
import { whileLoading } from '../while-loading';

export function createBrowsingActions(context: RestaurantPosActionContext) {
  const { ticketRef, changeTicket, loadProductsForTicket } = context;
  const loads = createLatest();
  let awaitedPage: RestaurantPosTicket | null = null;

  /**
   * Only the newest load speaks: the failure of a search that has been typed over is nobody's concern. Nor does it speak
   * into a save or a payment, which it would uncover.
   */
  function showLoad(load: () => Promise<void>, message: string, reading: Reading): Promise<void> {
    const isNewest = loads.begin();
    // The cashier works on under an open shelf, and may begin something else that covers the register.
    const isBusyOtherwise = () =>
      context.orderMutationInFlightRef.isTaken() || (reading === 'shelf' && context.isCovered());
    const maySpeak = () => isNewest() && !isBusyOtherwise();
    async function loadAndTell(): Promise<void> {
      try {
        await load();
        // A second line below an open notice would push the shelf away from under the finger.
        if (maySpeak()) context.showReady(ticketRef.current.checkoutError === null ? message : undefined);
      } catch (error) {
        if (maySpeak()) throw error;
      }
    }
    return whileLoading(context, loadAndTell, () => context.showReading(reading));
  }

  async function appendPage(ticket: RestaurantPosTicket): Promise<void> {
    awaitedPage = ticket;
    try {
      await loadProductsForTicket(ticket, true);
    } catch (error) {
      // The next try asks for this page again.
      if (awaitedPage === ticket && isSamePage(ticket, ticketRef.current)) {
        context.stampTicket({ pageIndex: ticket.pageIndex - 1 });
      }
      throw error;
    } finally {
      if (awaitedPage === ticket) awaitedPage = null;
    }
  }

  /** So that a slow line holds nobody up. False when the device hasn't the whole menu yet. */
  function showFromDevice(ticket: RestaurantPosTicket): boolean {
    const { initialProducts = [], initialProductsComplete } = context.snapshotRef.current ?? {};
    if (!initialProductsComplete) return false;
    context.setProducts(filterAndPageCatalogProducts(initialProducts, pageOf(ticket)));
    return true;
  }

  return {
    onCategorySelect(activeCategoryId: number) {
      const ticket = changeTicket({ activeCategoryId, pageIndex: 0 });
      // The last category's products must not stand under this one's name.
      const reading = showFromDevice(ticket) ? 'shelf' : 'store';
      const load = () => loadProductsForTicket(ticket);
      return showLoad(load, 'Catalog refreshed from the existing product endpoint.', reading);
    },

    onSearchChange(searchQuery: string) {
      const ticket = changeTicket({ searchQuery, pageIndex: 0 });
      return showLoad(() => loadProductsForTicket(ticket), 'Catalog search complete.', 'shelf');
    },

    async onLoadMoreProducts() {
      const shown = ticketRef.current;
      // A page that the next one overtook would be dropped, and leave a gap on the shelf.
      const isPageOnItsWay = awaitedPage !== null && isSamePage(awaitedPage, shown);
      if (isPageOnItsWay || isVirtualPosCategory(shown.activeCategoryId)) return;
      const ticket = changeTicket({ pageIndex: shown.pageIndex + 1 });
      await showLoad(() => appendPage(ticket), 'Loaded the next page from the existing product endpoint.', 'store');
    },
  };
}
