import { isRldCannabisRecord } from '@brivel/cannabis';
import {
  buildCartLineFromDetail,
  catalogEditRepository,
  finalizeRldProductForCart,
  loadProductPriceTierForRecord,
  productCannabisRecord,
} from '@brivel/catalog';
import type { BootstrapSnapshot, BundlePriceTier, CartLineItem, ProductDetail } from '@brivel/records';
import { authoritativeProductStockQuantity, sumOf, withoutNoise } from '@brivel/sale-rules';
import type { AutomaticBundlePick } from '../../state/sheets';
import { menuIdOf, storeIdOf } from '../../state/store-facts';
import { automaticBundleCannabisSetupNeeds, hasPrice, hasRealName } from './automatic-setup';

export interface PickedProduct {
  /** As the picker showed it. */
  readonly listed: ProductDetail;
  readonly quantity: number;
  /** The line that the cashier made on the product's own sheet. */
  readonly prepared: CartLineItem | undefined;
}

export interface ReadyPick {
  readonly listed: ProductDetail;
  readonly product: ProductDetail;
  readonly line: CartLineItem;
}

const isCount = (value: number) => Number.isInteger(value) && value > 0;
const hasRepeats = (entries: readonly { productId: number }[]) =>
  new Set(entries.map(({ productId }) => productId)).size < entries.length;

export function assertPicksFillTier(
  picks: readonly AutomaticBundlePick[],
  targetQuantity: number,
  tiers: readonly BundlePriceTier[],
): void {
  const fills =
    isCount(targetQuantity) &&
    tiers.some(({ minQuantity }) => minQuantity === targetQuantity) &&
    picks.every(({ productId, quantity }) => Number.isInteger(productId) && isCount(quantity)) &&
    sumOf(picks, ({ quantity }) => quantity) === targetQuantity &&
    !hasRepeats(picks);
  if (!fills) throw new Error('Select exactly the number of products required for this bundle.');
}

export function pickedProducts(
  picks: readonly AutomaticBundlePick[],
  products: readonly ProductDetail[],
  preparedLines: readonly CartLineItem[],
): PickedProduct[] {
  const picked = picks.map(({ productId, quantity }) => {
    const listed = products.find(({ id }) => id === productId);
    if (!listed || listed.active === false || listed.catalogActive === false) {
      throw new Error('A selected bundle product is no longer available.');
    }
    if (listed.soldByWeight || listed.saleUnit) {
      throw new Error(`${listed.name} is sold by weight. Add it from its product card.`);
    }
    return { listed, quantity, prepared: preparedLines.find((line) => line.productId === productId) };
  });

  const fitsItsPick = (line: CartLineItem) =>
    line.lineType === 'product' &&
    line.unitPrice > 0 &&
    picked.some(({ prepared, quantity }) => prepared === line && quantity === line.quantity);
  if (hasRepeats(preparedLines) || !preparedLines.every(fitsItsPick)) {
    throw new Error('Finish the details and price for every selected bundle product.');
  }
  return picked;
}

async function withCannabisSetup(product: ProductDetail, storeId: number | null): Promise<ProductDetail> {
  const record = productCannabisRecord(product);
  if (!record) return product;
  const tags = product.controlledTags?.length
    ? product.controlledTags
    : await catalogEditRepository.fetchProductTags(product.id);
  const { needsTag, needsDetails } = automaticBundleCannabisSetupNeeds(product, tags.length > 0);
  if (needsTag) throw new Error(`${product.name} needs a strain tag. Set it from the product card first.`);
  if (!isRldCannabisRecord(record)) return product;

  if (needsDetails || !hasPrice(product) || !hasRealName(product)) {
    throw new Error(`${product.name} needs price or purchase-limit setup. Open its product card first.`);
  }
  return finalizeRldProductForCart(product, storeId);
}

/** A prepared line has been through all of this on the product's sheet, and brings its own price. */
export async function readyPick(
  { listed, quantity, prepared }: PickedProduct,
  snapshot: BootstrapSnapshot | null,
): Promise<ReadyPick> {
  if (prepared) {
    const cannabisClassification = prepared.cannabisClassification ?? listed.cannabisClassification;
    const productCannabisModel = prepared.productCannabisModel ?? listed.productCannabisModel;
    return { listed, product: { ...listed, cannabisClassification, productCannabisModel }, line: prepared };
  }

  const setUp = await withCannabisSetup(listed, storeIdOf(snapshot));
  const { id: tierId, tier } = await loadProductPriceTierForRecord(setUp, menuIdOf(snapshot));
  if (tierId !== null && !tier) throw new Error(`${setUp.name}'s assigned price tier could not be loaded.`);
  const product = tier ? { ...setUp, priceTierModelList: [tier] } : setUp;
  if (!hasPrice(product)) throw new Error(`${product.name} needs a price before it can be added.`);

  const plain = { selectedVariants: new Map(), addonQuantities: new Map(), lineNote: '' };
  return { listed, product, line: buildCartLineFromDetail({ product, quantity, ...plain }) };
}

export function assertInStock({ listed, product, line }: ReadyPick, cart: readonly CartLineItem[]): void {
  const counts = [product, listed].map(authoritativeProductStockQuantity).filter((count) => count !== null);
  const onTicket = cart.filter(({ productId, lineType }) => productId === listed.id && lineType !== 'bundle_parent');
  if (withoutNoise(sumOf([...onTicket, line], ({ quantity }) => quantity)) > Math.min(...counts)) {
    throw new Error(`${product.name} does not have enough stock for this selection.`);
  }
}
