import type { ProductTagDefinition } from '@brivel/api';
import { catalogEditRepository } from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';

export type ProductTags = NonNullable<ProductDetail['controlledTags']>;

export interface StrainTags {
  readonly definitions: readonly ProductTagDefinition[];
  readonly productTags: ProductTags;
  /** The first of the product's tags that can still be chosen. */
  readonly tagId: number | null;
}

/** Tags that can't be read are asked for again, which at worst saves the same one twice. */
export function productTagsOr(productId: number, fallback: ProductTags): Promise<ProductTags> {
  return catalogEditRepository.fetchProductTags(productId).catch(() => fallback);
}

/** The store's active tags, in its own order. */
export async function fetchActiveTags(): Promise<ProductTagDefinition[]> {
  const all = await catalogEditRepository.fetchProductTagDefinitions();
  return all.filter((tag) => tag.active).sort((a, b) => (a.sortOrder ?? 0) - (b.sortOrder ?? 0));
}

export async function loadStrainTags(productId: number, knownTags: ProductTags = []): Promise<StrainTags> {
  const [definitions, productTags] = await Promise.all([fetchActiveTags(), productTagsOr(productId, knownTags)]);
  const tagId = productTags.find(({ id }) => definitions.some((tag) => tag.id === id))?.id ?? null;
  return { definitions, productTags, tagId };
}
