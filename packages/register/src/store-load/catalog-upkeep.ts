import {
  filterAndPageCatalogProducts,
  mapCategories,
  mapProducts,
  onCatalogUpdated,
  resetEmptyNeedsPriceCategory,
} from '@brivel/catalog';
import { captureOfflineOwner, connectivityStore } from '@brivel/core';
import { prepareOfflineCatalog } from '@brivel/offline';
import type { BootstrapSnapshot, PosCategory, PosProduct } from '@brivel/records';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import type { RegisterServices } from '../actions/action-context.types';
import { getDisplayError } from '../display-error';
import { pageOf, shownPagesOf } from '../products/product-loader';
import type { Holdings } from '../state/holdings';
import type { Run } from '../state/reactor';
import { isCannabisStore } from '../state/store-facts';
import { saveForOffline } from './store-load';
import { isAtPlace } from './workspace';

/** Puts a whole catalog in the place of the snapshot's. Every page that was shown stays shown. */
export function replaceCatalog(
  register: Holdings,
  categories: PosCategory[],
  initialProducts: PosProduct[],
): BootstrapSnapshot | null {
  const { snapshot: earlier, ticket } = register.getState();
  if (!earlier) return null;
  const snapshot = { ...earlier, categories, initialProducts, initialProductsComplete: true };
  register.catalogRevision.cancel();
  register.setState({ snapshot });
  if (!isVirtualPosCategory(ticket.activeCategoryId)) {
    register.setProducts(filterAndPageCatalogProducts(initialProducts, shownPagesOf(ticket)));
  }
  return snapshot;
}

/** Takes each synchronised catalog, readies it for selling offline, and leaves a "Needs price" tab that has emptied. */
export function keepCatalogCurrent(
  register: Holdings,
  loadProductsForTicket: RegisterServices['loadProductsForTicket'],
): void {
  const { reactor, snapshotRef, ticketRef } = register;

  async function prepare(run: Run, snapshot: BootstrapSnapshot): Promise<void> {
    const owner = captureOfflineOwner();
    try {
      await prepareOfflineCatalog(snapshot);
    } catch (error) {
      if (!run.isCurrent()) return;
      // A cashier who unlocks meanwhile ends the preparation, and no new snapshot follows that would begin another.
      if (!owner.isCurrent() && captureOfflineOwner().isCurrent()) return prepare(run, snapshot);
      register.setMessage(`Offline preparation incomplete: ${getDisplayError(error)}`);
    }
  }

  reactor.whileOpen((run) =>
    run.onEnd(
      onCatalogUpdated((notice) => {
        if (!isAtPlace(snapshotRef, notice)) return;
        const snapshot = replaceCatalog(register, mapCategories(notice.categories), mapProducts(notice.products));
        if (snapshot) void saveForOffline(snapshot);
      }),
    ),
  );

  reactor.react(
    () => [connectivityStore.isConnected(), snapshotRef.current],
    (run, [online, snapshot]) => {
      if (!online || !snapshot?.initialProductsComplete) return;
      void prepare(run, snapshot);
    },
  );

  reactor.react(
    () => [snapshotRef.current, register.getState().products, ticketRef.current.activeCategoryId],
    (_, [snapshot, products]) => {
      if (!snapshot || !isCannabisStore(snapshot)) return;
      const ticket = resetEmptyNeedsPriceCategory(ticketRef.current, snapshot, products);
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
