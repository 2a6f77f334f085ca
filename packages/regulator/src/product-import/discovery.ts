/*
 * Syncs a store's regulator inventory, reloads the catalog on it and publishes the records that
 * still lack a product there. A call first deals with a running import, then joins the run under
 * way for its key, rests after a recent success, or starts a new run. The key last asked for is
 * shared by all runs, and a run checks it and the session after its waits, so that a late reply
 * cannot overwrite a newer workspace.
 */
import { brivelApi, type CannabisComplianceCapabilities } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';
import { formatRldUnmappedProductDeactivationNotice } from '../inventory';
import { MOBILE_RLD_INVENTORY_SYNC_INTERVAL_MS, reportMobileRldSyncFailure } from '../live-catalog';
import { importKey } from './import-scope';
import type { RldImportReview, StoreMenu } from './import.types';
import { reloadCatalog, stillAwaiting, syncInventory } from './inventory-sync';
import { isRldImportRunning, type RldProductImporter } from './product-importer';
import type { ReviewStore } from './review-store';

interface DiscoveryParts {
  readonly getScope: () => string;
  readonly reviews: ReviewStore;
  readonly importer: RldProductImporter;
}

type Place = StoreMenu & { readonly scope: string };

/** Stricter than the test for selling: a sync writes to the catalog, so the provider's name must match exactly. */
function mayImport(capabilities: CannabisComplianceCapabilities | null | undefined): boolean {
  // An effective provider outranks the active one. Without capabilities the provider is undefined
  // and the answer is false.
  const provider = capabilities?.effectiveProvider ?? capabilities?.activeProvider;
  return (provider === 'RLD' || provider === 'DAV2I') && capabilities?.rldMode !== 'DISABLED';
}

/** Finds the regulator's records that are not on the menu yet. Only the store and menu last asked for may publish. */
export function createDiscovery({ getScope, reviews, importer }: DiscoveryParts) {
  // Both by import key.
  const running = new Map<string, Promise<void>>();
  const succeededAt = new Map<string, number>();
  let currentKey = '';

  // Fields left out fall back to an empty review, except `open`, which keeps what the place's
  // present review says.
  function publish(place: Place, fields: Partial<RldImportReview>): void {
    const open = reviews.reviewOf(place)?.open ?? false;
    reviews.publish({ ...place, categoryId: 0, rows: [], loading: false, error: null, open, ...fields });
  }

  async function run(place: Place, open: boolean): Promise<void> {
    const { scope, storeId, menuId } = place;
    const key = importKey(place);
    // Must begin before the first wait, so that a closing at any later point of the run is
    // noticed.
    const wasNotClosed = reviews.watchForClosing();
    const isWanted = () => getScope() === scope && currentKey === key;
    function assertWanted(): void {
      if (!isWanted()) throw new Error('Workspace changed while refreshing products.');
    }

    // Moves along with the steps, so that a failure report can name the one that failed.
    let stage = 'capabilities';
    try {
      const capabilities = await brivelApi.cannabisCompliance.capabilities(storeId);
      assertWanted();
      if (!mayImport(capabilities)) {
        // Returning instead of throwing files no report and sets no success time, so the next call
        // checks the capabilities again.
        if (open) publish(place, { error: 'Connect RLD before importing inventory.' });
        return;
      }
      stage = 'inventory-sync';
      const sync = await syncInventory(place);
      stage = 'catalog-refresh';
      const catalog = await reloadCatalog(place, sync, assertWanted);
      assertWanted();

      const notice = formatRldUnmappedProductDeactivationNotice(sync.deactivatedCount);
      if (notice) toastMessage.warningToastWith10Seconds(notice);
      // Set only after the sync and the reload have both succeeded. A failed run therefore starts
      // no rest.
      succeededAt.set(key, device.clock.now());
      // A record that the importer still holds could otherwise be chosen and set up a second time.
      const rows = stillAwaiting(sync, catalog).filter(
        (row) => !importer.ownsPending(storeId, menuId, row.inventoryId),
      );
      // When the condition is false the spread adds nothing, and `open` stays as it is.
      publish(place, { categoryId: sync.categoryId, rows, ...(rows.length > 0 && wasNotClosed() && { open: true }) });
    } catch (error) {
      // An outdated run ends without an error, even for a caller that waits.
      if (!isWanted()) return;
      reportMobileRldSyncFailure(error, storeId, menuId, stage);
      if (open) publish(place, { error: errorMessage(error, 'Inventory could not be loaded. Try again.') });
      throw error;
    }
  }

  function joinOrStart(place: Place, open: boolean, wait: boolean): Promise<void> | undefined {
    const key = importKey(place);
    // The key must change before the run starts, because the run compares itself with it. The old
    // place's review goes at the same moment.
    if (key !== currentKey) {
      currentKey = key;
      reviews.publish(null);
    }
    if (open && reviews.reviewOf(place)) reviews.setOpen(true);
    // A caller that joins shares the outcome, including a failure.
    if (running.has(key)) return running.get(key);

    const isRecent = device.clock.now() - (succeededAt.get(key) ?? 0) < MOBILE_RLD_INVENTORY_SYNC_INTERVAL_MS;
    if (isRecent && !open && !wait) return undefined;
    if (open) publish(place, { open, loading: true });
    // The removal runs in a later microtask even if the run ends early, so it comes after the
    // `set` below.
    const discovery = run(place, open).finally(() => running.delete(key));
    running.set(key, discovery);
    return discovery;
  }

  /** `open` shows the workspace at once. `wait` outwaits a running import, and fails when the discovery does. */
  return async function discover(storeId: number, menuId: number, open = false, wait = false): Promise<void> {
    const scope = getScope();
    if (!scope) return;
    // A loop, because another import may have started by the time this one is idle.
    while (isRldImportRunning(importer.getSnapshot())) {
      if (!wait) return;
      await importer.whenIdle();
      if (getScope() !== scope) return;
    }
    try {
      await joinOrStart({ scope, storeId, menuId }, open, wait);
    } catch (error) {
      // It has been reported, and the next focus of the register tries again.
      if (wait) throw error;
    }
  };
}
