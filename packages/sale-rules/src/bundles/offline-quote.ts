/*
 * Prices a finished set of picks without the server. Each item is first matched to an eligible
 * product and, in a bundle with slots, to its option, which gives the amount the items would cost
 * separately. Then the counts are checked, and the pricing mode turns units and subtotal into the
 * bundle's price. Any mismatch throws, so a returned quote has passed every check.
 */
import type { BundlePriceTier } from '@brivel/records';
import { plainCents, roundNudgedCurrency, sumOf } from '../money';
import { optionalNumber } from '../payload-values';
import type { BundleItem } from './bundle-picker';
import { getEligibleProductsForBundle, optionNamesProduct, type BundleProduct } from './bundle-products';
import type { ParsedBundle } from './bundle-row';

export interface BundleQuote {
  total: number;
  /** What the items would cost on their own. */
  componentSubtotal: number;
  discount: number;
}

type PricedProduct = BundleProduct & { basePrice?: number | null };

function priceAdjustmentOf(bundle: ParsedBundle, item: BundleItem, product: BundleProduct): number {
  // Without slots there is no option to look up, and the item's slot and option ids are ignored.
  if (bundle.slots.length === 0) return 0;
  const slot = bundle.slots.find(({ id }) => id === item.slotId);
  const option = slot?.options.find(({ id }) => id === item.optionId);
  // The quantity must equal the option's own, so a choice of two can't be quoted as one. An
  // unknown slot or option id ends here as well.
  if (!option || !optionNamesProduct(option, product) || item.quantity !== option.quantity) {
    throw new Error('The bundle choice does not match its prepared slot.');
  }
  if (!Number.isFinite(option.priceAdjustment)) throw new Error('Invalid bundle price adjustment.');
  return option.priceAdjustment;
}

function componentAmount(bundle: ParsedBundle, item: BundleItem, product: PricedProduct | undefined): number {
  if (!Number.isFinite(item.quantity) || item.quantity <= 0) throw new Error('Invalid bundle quantity.');
  // A price of 0 is accepted; a missing or negative one is treated like a product that isn't on
  // the menu.
  const basePrice = optionalNumber(product?.basePrice);
  if (!product || basePrice === undefined || basePrice < 0) {
    throw new Error('A bundle product is unavailable in the prepared menu.');
  }
  // The adjustment applies to each unit: base 4 plus 1, taken twice, is 10.
  return (basePrice + priceAdjustmentOf(bundle, item, product)) * item.quantity;
}

function assertComplete({ slots, requiredQuantity }: ParsedBundle, items: readonly BundleItem[], units: number): void {
  // Without slots units are counted, so one item with quantity 5 fills a bundle of 5.
  if (slots.length === 0 && units !== requiredQuantity) {
    throw new Error(`Choose exactly ${requiredQuantity} bundle items.`);
  }
  for (const slot of slots) {
    // Slots count picks, not units: one choice of quantity 2 is a single pick.
    const picks = items.filter((item) => item.slotId === slot.id).length;
    if (picks < slot.minSelections || picks > slot.maxSelections) {
      throw new Error(`Complete the selections for ${slot.name}.`);
    }
  }
}

function reachedTier(tiers: readonly BundlePriceTier[], units: number): BundlePriceTier {
  const reached = tiers.filter(({ minQuantity }) => minQuantity <= units);
  // Takes the highest minimum that the units reach: with tiers at 3 and 6, five units use the tier
  // at 3. The filter has made a new array, so sorting leaves the bundle's tiers untouched.
  const tier = reached.sort((a, b) => a.minQuantity - b.minQuantity).pop();
  if (!tier || !Number.isFinite(tier.unitPrice) || tier.unitPrice < 0) {
    throw new Error('No prepared count price applies to this quantity.');
  }
  return tier;
}

function bundlePrice(bundle: ParsedBundle, units: number, componentSubtotal: number): number {
  const { pricingMode, discountBps } = bundle;
  if (pricingMode === 'FIXED') return bundle.fixedPrice;
  if (pricingMode === 'VOLUME_TIER') return reachedTier(bundle.priceTiers, units).unitPrice * units;
  if (pricingMode === 'THRESHOLD_RATE') {
    const { unitPrice, minQuantity } = reachedTier(bundle.priceTiers, units);
    // The tier's price covers its minimum quantity and is extended in proportion. Multiplying in
    // cents and rounding once at the end keeps thirds accurate: 1000 × 5 / 3 rounds to 1667, or
    // 16.67.
    return Math.round((plainCents(unitPrice) * units) / minQuantity) / 100;
  }
  if (!Number.isInteger(discountBps) || discountBps < 0 || discountBps > 10_000) {
    throw new Error('Invalid bundle discount.');
  }
  // At 1500, a subtotal of 20 becomes 20 × 8500 / 10,000 = 17.
  return (componentSubtotal * (10_000 - discountBps)) / 10_000;
}

/**
 * Prices a picked bundle from the menu on this device. Throws a sentence for the cashier when the picks don't fit.
 * No caller in the app.
 */
export function quoteBundleOffline(
  bundle: ParsedBundle,
  items: readonly BundleItem[],
  products: readonly PricedProduct[],
): BundleQuote {
  if (items.length === 0) throw new Error('Choose the bundle items.');
  const eligible = getEligibleProductsForBundle(bundle, products);
  // Holds eligible products only, so an inactive or foreign product is not found and is refused as
  // unavailable.
  const productsById = new Map(eligible.map((product) => [Number(product.id), product]));

  // Runs before the units are summed, because it refuses zero, negative and non-finite quantities
  // that would distort the count.
  const components = sumOf(items, (item) => componentAmount(bundle, item, productsById.get(item.productId)));
  const units = sumOf(items, (item) => item.quantity);
  assertComplete(bundle, items, units);

  const componentSubtotal = roundNudgedCurrency(components);
  const price = bundlePrice(bundle, units, componentSubtotal);
  // Must come before the floor at 0, since Math.max would pass NaN on into the total.
  if (!Number.isFinite(price)) throw new Error('Invalid bundle total.');
  const total = roundNudgedCurrency(Math.max(0, price));
  // Taken from the rounded amounts, so it agrees with the two figures beside it, and held at 0
  // when the bundle costs more than its parts.
  return { total, componentSubtotal, discount: roundNudgedCurrency(Math.max(0, componentSubtotal - total)) };
}
