import type { ReadableStore } from '@brivel/core';
import { createDiscovery } from './discovery';
import { createImportScope } from './import-scope';
import type { RldImportReview, RldImportSelection } from './import.types';
import { createRldProductImporter } from './product-importer';
import { createReviewStore } from './review-store';
import { serviceHooks } from './service-hooks';

/** Discovery, the review of what it found, and the importer. Nothing of it is stored on the device. */
export function createRldImports() {
  const getScope = createImportScope();
  const reviews = createReviewStore(getScope);
  const importer = createRldProductImporter(serviceHooks(getScope, reviews));
  const mobileRldReviewStore: ReadableStore<{ readonly review: RldImportReview | null }> = reviews;

  function startMobileRldImport(selections: readonly RldImportSelection[]): boolean {
    const { review } = reviews.getState();
    if (!review || review.scope !== getScope() || review.loading) return false;
    const started = importer.start({ storeId: review.storeId, menuId: review.menuId, selections });
    if (started) reviews.publish({ ...review, open: false });
    return started;
  }

  return {
    getMobileRldImportScope: getScope,
    discoverMobileRldImports: createDiscovery({ getScope, reviews, importer }),
    mobileRldReviewStore,
    setMobileRldReviewOpen: reviews.setOpen,
    removeMobileRldReviewRow: reviews.removeRow,
    startMobileRldImport,
    mobileRldProductImporter: importer,
  };
}

export const {
  discoverMobileRldImports,
  getMobileRldImportScope,
  mobileRldProductImporter,
  mobileRldReviewStore,
  removeMobileRldReviewRow,
  setMobileRldReviewOpen,
  startMobileRldImport,
} = createRldImports();
