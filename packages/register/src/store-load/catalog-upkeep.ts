import {
  changedProducts,
  filterAndPageCatalogProducts,
  mapCategories,
  mapProducts,
  onCatalogUpdated,
  onProductsEdited,
  resetEmptyNeedsPriceCategory,
} from '@brivel/catalog';
import { captureOfflineOwner, connectivityStore } from '@brivel/core';
import { prepareOfflineCatalog } from '@brivel/offline';
import type { PosCategory, PosProduct } from '@brivel/records';
import { isRldCatalogProductAvailable } from '@brivel/regulator';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import type { RegisterServices } from '../actions/action-context.types';
import { getDisplayError } from '../display-error';
import { pageOf, shownPagesOf } from '../products/product-loader';
import { shownCategories } from '../products/shown-categories';
import type { Holdings } from '../state/holdings';
import type { Run } from '../state/reactor';
import { isCannabisStore } from '../state/store-facts';
import { onKnownTab } from './opening-ticket';
import { isAtPlace } from './workspace';

/** Puts a whole catalog in the place of the snapshot's. Every page that was shown stays shown. */
export function replaceCatalog(register: Holdings, categories: PosCategory[], initialProducts: PosProduct[]): void {
  const { snapshot: earlier, ticket } = register.getState();
  if (!earlier) return;
  const snapshot = { ...earlier, categories, initialProducts, initialProductsComplete: true };
  register.catalogRevision.cancel();
  register.setState({ snapshot });
  if (!isVirtualPosCategory(ticket.activeCategoryId)) {
    register.setProducts(filterAndPageCatalogProducts(initialProducts, shownPagesOf(ticket)));
  }
}

/** Takes each synchronised catalog, readies it for selling offline, and leaves a tab that is gone or has emptied. */
export function keepCatalogCurrent(
  register: Holdings,
  loadProductsForTicket: RegisterServices['loadProductsForTicket'],
): void {
  const { reactor, snapshotRef, ticketRef } = register;

  async function prepare(run: Run): Promise<void> {
    const owner = captureOfflineOwner();
    try {
      if (snapshotRef.current) await prepareOfflineCatalog(snapshotRef.current);
    } catch (error) {
      if (!run.isCurrent()) return;
      // A cashier who unlocks meanwhile ends the preparation, and no new snapshot follows that would begin another.
      if (!owner.isCurrent() && captureOfflineOwner().isCurrent()) return prepare(run);
      register.setMessage(`Offline preparation incomplete: ${getDisplayError(error)}`);
    }
  }

  reactor.whileOpen((run) => {
    run.onEnd(
      onCatalogUpdated((notice) => {
        if (!isAtPlace(snapshotRef, notice)) return;
        replaceCatalog(register, mapCategories(notice.categories), mapProducts(notice.products));
      }),
    );
    run.onEnd(
      onProductsEdited((notice) => {
        if (!isAtPlace(snapshotRef, notice)) return;
        register.changeProducts((products) => changedProducts(products, notice.changes));
        register.editedPageRef.current = ticketRef.current;
      }),
    );
  });

  // Sales and edits change single products. The device's copy has them already, and the next catalog brings them too.
  reactor.react(
    () => [connectivityStore.isConnected(), register.getLoadedSnapshot()],
    (run, [online, snapshot]) => {
      if (online && snapshot?.initialProductsComplete && !snapshot.unread) void prepare(run);
    },
  );

  reactor.react(
    () => [connectivityStore.isConnected()],
    (_, [online]) => {
      // Offline the shelf holds what can be sold offline. When that can't be read, what is shown stays.
      if (!online) loadProductsForTicket(ticketRef.current).catch(() => undefined);
    },
  );

  reactor.react(
    () => [snapshotRef.current, register.getState().products, ticketRef.current.activeCategoryId],
    (_, [snapshot, products]) => {
      if (!snapshot) return;
      // Something to sell on the shelf spares the look through the whole stock.
      const tabs = products.some(isRldCatalogProductAvailable)
        ? snapshot.categories
        : shownCategories(snapshot, products);
      const known = onKnownTab(tabs, ticketRef.current);
      const ticket = isCannabisStore(snapshot) ? resetEmptyNeedsPriceCategory(known, snapshot, products) : known;
      if (ticket === ticketRef.current) return;
      register.setTicket(ticket);
      if (snapshot.initialProductsComplete) {
        register.setProducts(filterAndPageCatalogProducts(snapshot.initialProducts, pageOf(ticket)));
      } else {
        loadProductsForTicket(ticket).catch((error: unknown) => register.setError(getDisplayError(error)));
      }
    },
  );
}
