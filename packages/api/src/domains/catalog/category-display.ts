import { numberOr, textOf, trimmedText } from '@brivel/core/values';

/** What the category rules read of a category. */
export interface CatalogCategory {
  readonly id?: number | null;
  readonly parentCategoryId?: number | null;
  readonly activeProductsCount?: number | string | null;
}

interface NamedCategory {
  readonly id?: unknown;
  readonly name?: unknown;
  /** The name that the service shows today. */
  readonly displayName?: unknown;
}

export function categoryDisplayName(category: NamedCategory, fallback = 'Category'): string {
  const name = trimmedText(category.displayName) || trimmedText(category.name);
  if (name) return name;
  return category.id == null ? fallback : `${fallback} ${textOf(category.id)}`;
}

/**
 * The categories that have something to sell, and their parents. `categoryIds` are known to have products; unless that
 * knowledge is `complete`, any other category stays too until its count says that it is empty.
 */
export function populatedCatalogCategories<Category extends CatalogCategory>(
  categories: readonly Category[],
  categoryIds: Iterable<number>,
  complete = false,
): Category[] {
  const populated = new Set(categoryIds);
  const parents = new Map<number, number>();
  for (const category of categories) {
    if (category.id == null) continue;
    if (category.parentCategoryId != null) parents.set(category.id, category.parentCategoryId);
    if (!complete && mayHaveProducts(category)) populated.add(category.id);
  }
  // A set's loop also visits what is added on the way, each id once, so parents that name each other end it too.
  for (const id of populated) {
    const parentId = parents.get(id);
    if (parentId !== undefined) populated.add(parentId);
  }
  return categories.filter(({ id }) => id != null && populated.has(id));
}

function mayHaveProducts({ activeProductsCount }: CatalogCategory): boolean {
  if (activeProductsCount == null || activeProductsCount === '') return true;
  const count = numberOr(activeProductsCount, null);
  return count === null || count > 0;
}
