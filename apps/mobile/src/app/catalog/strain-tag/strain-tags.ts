import type { ProductTagDefinition } from '@brivel/api';
import { catalogEditRepository } from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';

export type ProductTags = NonNullable<ProductDetail['controlledTags']>;

export interface StrainTags {
  /** The store's active tags, in its own order. */
  readonly definitions: readonly ProductTagDefinition[];
  readonly productTags: ProductTags;
  /** The first of the product's tags that can still be chosen. */
  readonly tagId: number | null;
}

/** Tags that can't be read are asked for again, which at worst saves the same one twice. */
export function productTagsOr(productId: number, fallback: ProductTags): Promise<ProductTags> {
  return catalogEditRepository.fetchProductTags(productId).catch(() => fallback);
}

export async function loadStrainTags(productId: number, knownTags: ProductTags = []): Promise<StrainTags> {
  const [all, productTags] = await Promise.all([
    catalogEditRepository.fetchProductTagDefinitions(),
    productTagsOr(productId, knownTags),
  ]);
  const definitions = all.filter((tag) => tag.active).sort((a, b) => (a.sortOrder ?? 0) - (b.sortOrder ?? 0));
  const tagId = productTags.find(({ id }) => definitions.some((tag) => tag.id === id))?.id ?? null;
  return { definitions, productTags, tagId };
}
