import { catalogRepository, filterAndPageCatalogProducts } from '@brivel/catalog';
import type { BootstrapSnapshot, ProductBundle, RestaurantPosTicket } from '@brivel/records';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import type { RegisterServices } from '../actions/action-context.types';
import { haveSameDraft, type RestaurantPosDraftFields } from '../draft/stored-draft';
import { pageOf } from '../products/product-loader';
import type { Holdings } from '../state/holdings';
import { menuIdOf, storeIdOf } from '../state/store-facts';
import { freshTicketFor, grantsOn, openDraftOf, readOpenDraft, restoreDraft } from './opening-ticket';

export interface SnapshotApplication {
  readonly message: string;
  /** Fails once the load is no longer wanted. */
  readonly assertOwner: () => void;
  /** The stored draft came from elsewhere and replaces the open ticket. */
  readonly isDraftImported?: boolean;
}

/** The payment's result would find another cart, and be dropped after the money was taken. */
export class ReloadDuringPaymentError extends Error {}

/** A payment that has begun since tells for itself how it goes, and stays covered. */
export function showLoaded(register: Holdings, message: string): void {
  if (!register.totalStands()) register.setState({ status: 'ready', message });
}

type ApplicationParts = Pick<RegisterServices, 'loadProductsForTicket' | 'persistCartDraftNow'>;

/** Opens a loaded store, with the ticket that the device's draft holds. */
export function createSnapshotApplication(register: Holdings, parts: ApplicationParts) {
  async function readPackDeals(snapshot: BootstrapSnapshot): Promise<readonly ProductBundle[]> {
    const menuId = menuIdOf(snapshot);
    if (menuId === null) return [];
    const isSameMenu = menuIdOf(register.snapshotRef.current) === menuId;
    return (
      catalogRepository
        .getActiveProductBundles(menuId, storeIdOf(snapshot))
        // The register opens without them, but a reload must not put the open ticket back to full prices.
        .catch(() => (isSameMenu ? register.getState().packDeals : []))
    );
  }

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

  return async function applySnapshot(snapshot: BootstrapSnapshot, application: SnapshotApplication): Promise<void> {
    const { message, assertOwner, isDraftImported } = application;
    assertOwner();
    const [fresh, packDeals] = await Promise.all([freshTicketFor(snapshot), readPackDeals(snapshot)]);
    assertOwner();

    const isReload = !isDraftImported && storeIdOf(register.snapshotRef.current) === storeIdOf(snapshot);
    // The last taps at the store that is left. If they can't be written, the last draft that could is all there is.
    if (!isDraftImported && !isReload) await parts.persistCartDraftNow().catch(() => undefined);

    let open: RestaurantPosTicket;
    let draft: RestaurantPosDraftFields | null;
    let loaded: RestaurantPosTicket;
    // A scan, a kitchen send or the end of the sale during these waits must not be undone.
    do {
      open = register.ticketRef.current;
      draft = await (isReload ? openDraftOf(open) : readOpenDraft(snapshot));
      assertOwner();
      loaded = draft ? await restoreDraft(snapshot, fresh, draft) : fresh;
      assertOwner();
    } while (isReload && !haveSameDraft(open, register.ticketRef.current));
    if (isReload && register.totalStands()) throw new ReloadDuringPaymentError();

    const grants = isReload && draft ? grantsOn(register.ticketRef.current) : {};
    const ticket = { ...loaded, ...grants, testMode: register.getState().testMode };
    register.catalogRevision.cancel();
    register.setState({ snapshot, ticket, packDeals });
    await showFirstPage(snapshot, ticket, draft !== null);
    assertOwner();
    register.setGuestResults([]);
    showLoaded(register, message);
  };
}
