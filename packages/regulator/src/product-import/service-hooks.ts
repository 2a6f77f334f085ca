import { brivelApi } from '@brivel/api';
import { toastMessage } from '@brivel/ui/messages';
import { assertRldImportedProductsVisible } from '../inventory';
import { reportMobileRldSyncFailure } from '../live-catalog';
import type { RldProductImporterHooks } from './import.types';
import { reloadCatalog, stillAwaiting, syncInventory } from './inventory-sync';
import type { ReviewStore } from './review-store';

/** How the app's importer reaches the service, the catalog and the person. */
export function serviceHooks(getScope: () => string, reviews: ReviewStore): RldProductImporterHooks {
  return {
    getScope,
    // The client drops its cached catalog with each setup, and `refresh` builds the live one anew.
    invalidate() {},

    async importProduct({ storeId, menuId }, { inventoryId, categoryId, productName, stockRoom, source }, assertScope) {
      if (!source.productId) {
        throw new Error('This inventory item is not linked to a product. Refresh inventory and retry.');
      }
      assertScope();
      const product = { menuId, inventoryId, categoryId, productName, stockRoom };
      await brivelApi.cannabisCompliance.completeRldInventorySetup(storeId, {
        ...product,
        active: true,
        acceptWithoutPrice: true,
      });
    },

    async refresh(job, assertScope) {
      assertScope();
      const sync = await syncInventory(job).catch((error: unknown) => {
        // After a change of session the report would be filed under the next business.
        assertScope();
        reportMobileRldSyncFailure(error, job.storeId, job.menuId, 'inventory-sync');
        throw error;
      });
      const catalog = await reloadCatalog(job, sync, assertScope);
      if (!catalog) {
        throw new Error('Products were imported, but the catalog could not be refreshed. Retry to refresh the cards.');
      }
      assertRldImportedProductsVisible(job.selections, catalog.products);
      const review = reviews.reviewOf(job);
      if (review) reviews.publish({ ...review, rows: stillAwaiting(sync, catalog), open: false });
      return { deactivatedCount: sync.deactivatedCount };
    },

    notify({ phase, message }) {
      if (phase === 'complete') toastMessage.successToastWith10Seconds(message);
      else toastMessage.errorToastWith10Seconds(message);
    },
  };
}
