import { asRecord, numberOr, trimmedText } from '@brivel/core/values';
import { isCannabisBusiness } from '../order-types/business-types';
import { productAllowsOrderType, type OrderTypeRestriction } from '../order-types/product-restrictions';
import type { Instant } from '../time/wall-clock';
import { createScheduleEvaluation, storeTimeZoneOrDefault, type Scheduled } from './schedules';

export interface CategorizedProduct {
  categoryModel?: { id?: number; active?: boolean } | null;
  categoryId?: number | null;
}

export interface ListedProduct extends CategorizedProduct, OrderTypeRestriction, Scheduled {
  id?: number;
  active?: boolean;
  /** Offered only within its hours, and then in place of the products that link to it. */
  special?: boolean | null;
  linkedSpecialProductIds?: readonly (number | string)[] | null;
  productCannabisModel?: unknown;
  productCannabis?: unknown;
}

export interface ScheduledCategory extends Scheduled {
  id: number;
}

export interface PosVisibilityOptions {
  orderTypeId?: number | null;
  dineIn?: boolean;
  timeZone?: string | null;
  now?: Instant;
  businessType?: string | null;
  /** In a dispensary, the location whose stock may show. Null shows only products without one; absent shows all. */
  savedLocationId?: string | number | null;
}

function categoryIdOf(product: CategorizedProduct): number {
  return numberOr(product.categoryModel?.id ?? product.categoryId, 0);
}

function isStockedElsewhere(product: ListedProduct, { businessType, savedLocationId }: PosVisibilityOptions): boolean {
  if (savedLocationId === undefined || !isCannabisBusiness(businessType)) return false;
  const locationId = trimmedText(asRecord(product.productCannabisModel ?? product.productCannabis).locationId);
  return locationId !== '' && locationId !== trimmedText(savedLocationId);
}

/** A test of whether the register shows a product, made once for a pass over the catalog. */
export function productVisibility(
  categories: readonly ScheduledCategory[],
  options: PosVisibilityOptions = {},
): (product: ListedProduct) => boolean {
  const schedules = createScheduleEvaluation(options.now ?? Date.now());
  const storeZone = storeTimeZoneOrDefault(options.timeZone);

  const openCategories = new Map<number, boolean>();
  for (const category of categories) {
    const id = Number(category.id);
    if (id > 0 && !openCategories.has(id)) openCategories.set(id, schedules.available(category, options.timeZone));
  }

  return (product) => {
    if (product.active === false || product.categoryModel?.active === false) return false;
    if (!productAllowsOrderType(product, options.orderTypeId, options.dineIn === true)) return false;
    const isOffered = product.special === true ? schedules.available : schedules.productAvailableOnDay;
    if (!isOffered(product, storeZone) || isStockedElsewhere(product, options)) return false;
    return openCategories.get(categoryIdOf(product)) ?? true;
  };
}

/** No caller in the app. */
export function isProductPosVisible(
  product: ListedProduct,
  categories: readonly ScheduledCategory[],
  options?: PosVisibilityOptions,
): boolean {
  return productVisibility(categories, options)(product);
}

/** The products to show. A special takes the place of those that link to it; of several, the newest does. */
export function filterProductsForPos<Product extends ListedProduct>(
  products: readonly Product[],
  categories: readonly ScheduledCategory[],
  options?: PosVisibilityOptions,
): Product[] {
  const visible = products.filter(productVisibility(categories, options));
  const specials = visible.filter((product) => product.special === true && product.id != null);
  if (specials.length === 0) return visible;

  const specialIds = new Set(specials.map((special) => Number(special.id)));
  const linkedSpecials = (product: Product) =>
    (product.linkedSpecialProductIds ?? []).map(Number).filter((id) => specialIds.has(id));

  // A product that is itself hidden still settles which of its specials shows.
  const replacedIds = new Set<number>();
  for (const product of products) {
    const linked = linkedSpecials(product);
    if (linked.length === 0) continue;
    if (product.special !== true && product.id != null) replacedIds.add(Number(product.id));
    const newest = Math.max(...linked);
    for (const id of linked) if (id !== newest) replacedIds.add(id);
  }
  return visible.filter((product) => !replacedIds.has(Number(product.id)) && linkedSpecials(product).length === 0);
}

/**
 * The heading under which the list of all products shows this one: the nearest group at or before its category.
 * No caller in the app.
 */
export function resolveGroupCategoryIdForAllView(
  product: CategorizedProduct,
  groupIds: ReadonlySet<number>,
  orderedCategoryIds: readonly number[],
): number | null {
  const categoryId = categoryIdOf(product);
  const firstGroup = orderedCategoryIds.find((id) => groupIds.has(id));
  if (firstGroup === undefined) return categoryId > 0 ? categoryId : (orderedCategoryIds[0] ?? null);
  if (categoryId <= 0) return firstGroup;
  if (groupIds.has(categoryId)) return categoryId;

  const before = orderedCategoryIds.slice(0, Math.max(0, orderedCategoryIds.indexOf(categoryId)));
  return before.filter((id) => groupIds.has(id)).pop() ?? firstGroup;
}
