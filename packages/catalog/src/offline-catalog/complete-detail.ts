import { brivelApi, cashierApi, productPriceTierId } from '@brivel/api';
import { cannabisProductClassification } from '@brivel/cannabis';
import { withoutAbsent } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { enrichProductRecord, hasAddOns, hasVariantGroups } from '../options/menu-modifiers';
import { embeddedProductPriceTier } from '../price-tiers/product-tier';
import { listedRecords, productCannabisRecord, productMenuId, requireProduct } from '../product/product-facts';
import { isListReply } from '../start-data/list-reply';
import { catalogEdits } from './catalog-edits';
import { overlaid } from './product-change';
import { createTagReader, isUntagged, type TagReader } from './product-tags';

interface CompletedDetail {
  readonly detail: ProductDetail;
  /** False when options, add-ons or a tier that the product only refers to could not be read. It needs no tags for that. */
  readonly isWhole: boolean;
}

export interface ReadDetail extends CompletedDetail {
  /** Of the edits, when the read began. */
  readonly mark: number;
}

/** Null for a list that could not be read: taken for an empty one, it would strip the product of its options. */
async function listOr<Entry>(
  isNeeded: boolean,
  read: () => Promise<readonly Entry[] | null | undefined>,
): Promise<Entry[] | null> {
  if (!isNeeded) return [];
  try {
    const reply = await read();
    return isListReply(reply) ? listedRecords(reply) : null;
  } catch {
    return null;
  }
}

/**
 * The one place where a product gets what the service only refers to: options and add-ons of the menu at the product's
 * own prices, its weight tier and its tags. For selling only: what is sent back to the service must stay as it was read.
 */
async function completeDetail(product: ProductDetail, menuId: number, tagReader: TagReader): Promise<CompletedDetail> {
  const tierId = productPriceTierId(product);
  const needsTier = tierId !== null && !embeddedProductPriceTier(product);
  const needsTags = isUntagged(product);
  const [groups, addOns, tiers, tags] = await Promise.all([
    listOr(!hasVariantGroups(product) && Boolean(product.variantMappings?.length), () =>
      cashierApi.menu.getVariantGroups(menuId),
    ),
    listOr(!hasAddOns(product) && Boolean(product.addOnIds?.length), () => cashierApi.menu.getAddOns(menuId)),
    listOr(needsTier, () => brivelApi.catalog.fetchPriceTiersForMenu(menuId)),
    needsTags ? tagReader.read(product.id) : undefined,
  ]);
  const tier = tiers?.find(({ id }) => Number(id) === tierId);
  // Without the groups the links would become options without names.
  const linking = groups ? product : { ...product, variantMappings: null };
  const detail = {
    ...product,
    ...(needsTier && tier && { priceTierModelList: [tier] }),
    ...(needsTags && { controlledTags: tags }),
  };
  const { productVariantGroups, productAddOnList } = enrichProductRecord(linking, groups ?? [], addOns ?? []);
  return {
    detail: withoutAbsent({ ...detail, productVariantGroups, productAddOnList }),
    isWhole: [groups, addOns, tiers].every((list) => list !== null),
  };
}

/** An empty list beside links to the menu is one that was not filled in, not a product that lost its options. */
function freshOrKept<List extends readonly unknown[]>(
  fresh: List | null | undefined,
  links: readonly unknown[] | null | undefined,
  kept: List | null | undefined,
): List | null | undefined {
  return fresh?.length === 0 && links?.length ? (kept ?? fresh) : (fresh ?? kept);
}

/** For a record of the service that may only refer to its options: those that the completed one has. */
export function keptOptions(fresh: Partial<ProductDetail>, kept: ProductDetail) {
  return {
    productVariantGroups: freshOrKept(fresh.productVariantGroups, fresh.variantMappings, kept.productVariantGroups),
    productAddOnList: freshOrKept(fresh.productAddOnList, fresh.addOnIds, kept.productAddOnList),
  };
}

/** What is newer of a product, such as an edit or a record that is not whole, over the device's copy. */
export function overKeptDetail(fresh: Partial<ProductDetail>, kept: ProductDetail): ProductDetail {
  const merged = overlaid(kept, fresh);
  const cannabis = productCannabisRecord(fresh);
  const wasRegulated = cannabisProductClassification(kept) === 'REGULATED';
  const hasSameTier = productPriceTierId(merged) === productPriceTierId(kept);
  return withoutAbsent({
    ...merged,
    cannabisClassification: wasRegulated ? 'REGULATED' : (fresh.cannabisClassification ?? kept.cannabisClassification),
    ...(cannabis && { productCannabisModel: cannabis, productCannabis: cannabis }),
    ...keptOptions(fresh, kept),
    ...(hasSameTier && !fresh.priceTierModelList?.length && { priceTierModelList: kept.priceTierModelList }),
    controlledTags: fresh.controlledTags?.length ? fresh.controlledTags : kept.controlledTags,
  });
}

/** The product as the service holds it now, past every cache. Keep it with `keepDetail`. */
export async function readDetail(
  productId: number,
  menuId: number | null | undefined,
  tagReader = createTagReader(),
): Promise<ReadDetail> {
  const mark = catalogEdits.mark();
  const reply = requireProduct(await cashierApi.menu.getProductDetailForPos(productId));
  const product = withoutAbsent({ ...reply, menuId: reply.menuId ?? menuId ?? undefined });
  const menu = menuId ?? productMenuId(product);
  return { ...(menu ? await completeDetail(product, menu, tagReader) : { detail: product, isWhole: true }), mark };
}
