import { populatedCatalogCategories } from '@brivel/api';
import type { BootstrapSnapshot, PosCategory, PosProduct } from '@brivel/records';
import { isRldCatalogProductAvailable } from '@brivel/regulator';
import { isCannabisStore } from '../state/store-facts';

/** Those that have a tab. A dispensary's category has none while it is sold out. */
export function shownCategories(snapshot: BootstrapSnapshot, visible: readonly PosProduct[]): readonly PosCategory[] {
  if (!isCannabisStore(snapshot)) return snapshot.categories;
  const isComplete = snapshot.initialProductsComplete === true;
  const known = isComplete ? snapshot.initialProducts : [...snapshot.initialProducts, ...visible];
  const stocked = new Set(known.filter(isRldCatalogProductAvailable).map(({ categoryId }) => categoryId));
  return populatedCatalogCategories(snapshot.categories, stocked, isComplete);
}
