import { catalogRepository, filterAndPageCatalogProducts } from '@brivel/catalog';
import { isPositiveId } from '@brivel/core/values';
import type { BootstrapSnapshot, ProductBundle, RestaurantPosTicket } from '@brivel/records';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import type { RegisterServices } from '../actions/action-context.types';
import { pageOf } from '../products/product-loader';
import type { Holdings } from '../state/holdings';
import { menuIdOf, storeIdOf } from '../state/store-facts';
import { freshTicketFor, readUnpaidDraft, restoreDraft } from './opening-ticket';

export interface SnapshotApplication {
  readonly message: string;
  /** Fails once the load is no longer wanted. */
  readonly assertOwner: () => void;
  /** The stored draft came from elsewhere and replaces the open ticket. */
  readonly isDraftImported?: boolean;
}

type ApplicationParts = Pick<RegisterServices, 'loadProductsForTicket' | 'persistCartDraftNow'>;

async function readPackDeals(snapshot: BootstrapSnapshot): Promise<ProductBundle[]> {
  const menuId = menuIdOf(snapshot);
  // The register opens without them, as it does offline.
  return menuId === null ? [] : catalogRepository.getActiveProductBundles(menuId, storeIdOf(snapshot)).catch(() => []);
}

/** Opens a loaded store, with the ticket that the device's draft holds. */
export function createSnapshotApplication(register: Holdings, parts: ApplicationParts) {
  async function showFirstPage(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket, isRestored: boolean) {
    const { initialProducts, initialProductsComplete } = snapshot;
    const categoryId = ticket.activeCategoryId;
    if (isVirtualPosCategory(categoryId)) return register.setProducts([]);
    if (!isRestored) {
      if (initialProductsComplete) {
        return register.setProducts(filterAndPageCatalogProducts(initialProducts, pageOf(ticket)));
      }
      // They are those of the reply's first category, while the tabs go by sequence.
      const fitTab = initialProducts.length > 0 && initialProducts.every((each) => each.categoryId === categoryId);
      if (fitTab || categoryId === null) return register.setProducts(initialProducts);
    }

    const isSameCatalog = register.catalogRevision.hold();
    try {
      await parts.loadProductsForTicket(ticket, false);
    } catch {
      // Something to sell from; the next tap on a tab asks again.
      if (isSameCatalog()) register.setProducts(initialProducts);
    }
  }

  function openingTicket(loaded: RestaurantPosTicket): RestaurantPosTicket {
    const { ticket: open, testMode, lockedCannabisRoomType } = register.getState();
    // A kitchen send may have created the order since the draft was read.
    const hasNewOrder = open.clientOrderKey === loaded.clientOrderKey && isPositiveId(open.latestOrderId);
    return {
      ...loaded,
      testMode,
      latestOrderId: hasNewOrder ? open.latestOrderId : loaded.latestOrderId,
      cannabisRoomType: lockedCannabisRoomType ?? loaded.cannabisRoomType,
    };
  }

  return async function applySnapshot(snapshot: BootstrapSnapshot, application: SnapshotApplication): Promise<void> {
    const { message, assertOwner, isDraftImported } = application;
    assertOwner();
    const [fresh, packDeals] = await Promise.all([freshTicketFor(snapshot), readPackDeals(snapshot)]);
    assertOwner();

    // The draft is written a moment after each tap, and a reload must not lose the last ones. If it can't be written,
    // the last one that could is all there is.
    if (!isDraftImported) await parts.persistCartDraftNow().catch(() => undefined);
    const draft = await readUnpaidDraft(snapshot);
    assertOwner();
    const loaded = draft ? await restoreDraft(snapshot, fresh, draft) : fresh;
    assertOwner();

    const ticket = openingTicket(loaded);
    register.catalogRevision.cancel();
    register.setState({ snapshot, ticket, packDeals });
    await showFirstPage(snapshot, ticket, draft !== null);
    assertOwner();
    register.setState({ guestResults: [], status: 'ready', message });
  };
}
