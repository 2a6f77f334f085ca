import { productPriceTierId } from '@brivel/api';
import { rldProductName, withRldCannabisAliases } from '@brivel/cannabis';
import { numberOr, statedNumber, textOf, withoutAbsent } from '@brivel/core/values';
import type {
  CartLineAddon,
  CartLineItem,
  CartLineVariant,
  PriceTier,
  ProductDetail,
  ProductVariant,
} from '@brivel/records';
import { type LineIdSource, newLineId, weightTierForQuantity } from '@brivel/sale-rules';
import { isVariantActive, mobileVariantId, mobileVariantName, mobileVariantPrice } from '../options/variants';
import { embeddedProductPriceTier } from '../price-tiers/product-tier';
import { listedRecords, productCannabisRecord } from '../product/product-facts';
import { keptIds } from '../start-data/members';

export interface LineConfiguration {
  readonly product: ProductDetail;
  /** In the product's sale unit; a fraction for weighed goods. */
  readonly quantity: number;
  /** By variant group id. The order decides which toppings are the included ones. */
  readonly selectedVariants: ReadonlyMap<number, ProductVariant | readonly ProductVariant[]>;
  /** By add-on id; 0 is not chosen. */
  readonly addonQuantities: ReadonlyMap<number, number>;
  readonly lineNote: string;
  readonly existingLineId?: string | null;
  /** A tier that the caller has loaded. Without one, the tier that the product carries counts. */
  readonly priceTier?: PriceTier | null;
}

/** With 3 toppings included at 0.75 each, five options cost 0, 0, 0, 0.75 and 0.75, whichever groups they are of. */
function chosenVariants({ product, selectedVariants }: LineConfiguration): CartLineVariant[] {
  const groups = listedRecords(product.productVariantGroups);
  const special = groups.find((group) => group.active !== false && group.special);
  const kept = Array.from(selectedVariants).flatMap(([groupId, chosen]) => {
    if (groups.find((group) => Number(group.id) === groupId)?.active === false) return [];
    return [chosen]
      .flat()
      .filter(isVariantActive)
      .map((option) => ({ groupId, option }));
  });

  function priceOf(option: ProductVariant, chosenBefore: number): number {
    if (!special) return mobileVariantPrice(option);
    return chosenBefore < numberOr(special.maxIncludedToppings, 0) ? 0 : numberOr(special.pricePerExtraTopping, 0);
  }

  return kept.map(({ groupId, option }, chosenBefore) =>
    withoutAbsent({
      groupId,
      defaultSelected: option.defaultSelected,
      variantId: mobileVariantId(option),
      name: mobileVariantName(option),
      price: priceOf(option, chosenBefore),
    }),
  );
}

function chosenAddOns({ product, addonQuantities }: LineConfiguration): CartLineAddon[] {
  const offered = listedRecords(product.productAddOnList);
  return Array.from(addonQuantities).flatMap(([addonId, quantity]) => {
    const addOn = offered.find(({ id }) => Number(id) === addonId);
    if (!(quantity > 0) || !addOn || addOn.active === false) return [];
    return { addonId, name: textOf(addOn.addOnName), unitPrice: numberOr(addOn.addOnPrice, 0), quantity };
  });
}

const unlessEmpty = <Entry>(list: Entry[]): Entry[] | undefined => (list.length > 0 ? list : undefined);

/** The shelf may show other products when the order type is chosen, so the line must know it itself. */
export const restrictionOf = ({ dineInOnly, allowedOrderTypeIds }: ProductDetail) => ({
  dineInOnly: dineInOnly === true || undefined,
  allowedOrderTypeIds: keptIds(allowedOrderTypeIds) ?? undefined,
});

/** Priced for adult use and unrounded: the ticket's sale mode and its arithmetic come afterwards. */
export function buildCartLineFromDetail(configuration: LineConfiguration, ids?: LineIdSource): CartLineItem {
  const { product, quantity, lineNote, existingLineId } = configuration;
  const priceTier = configuration.priceTier ?? embeddedProductPriceTier(product);
  const step = weightTierForQuantity(priceTier, quantity, product.saleUnit);
  const unitPrice = step?.unitPrice ?? numberOr(product.basePrice, 0);
  const cannabis = withRldCannabisAliases(productCannabisRecord(product)) ?? null;

  return withoutAbsent<CartLineItem>({
    lineId: existingLineId || newLineId(`line_${product.id}`, 5, ids),
    productId: product.id,
    ...restrictionOf(product),
    categoryId: numberOr(product.categoryModel?.id, 0),
    name: rldProductName(cannabis, textOf(product.name)),
    quantity,
    unitPrice,
    adultUseUnitPrice: unitPrice,
    medicalUnitPrice: statedNumber(product.medicalPrice),
    priceTierId: productPriceTierId(product),
    priceTier,
    saleUnit: product.saleUnit ?? null,
    lineType: 'product',
    basePrice: unitPrice,
    lineNote: lineNote.trim() || undefined,
    variants: unlessEmpty(chosenVariants(configuration)),
    addons: unlessEmpty(chosenAddOns(configuration)),
    cannabisClassification: product.cannabisClassification,
    productCannabisModel: cannabis,
  });
}
