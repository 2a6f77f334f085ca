/*
 * Holds the picker's fixed wording and builds the short texts that describe a choice and a
 * bundle's price. The price label depends on the pricing mode, and the modes with tiers list one
 * offer for each tier.
 */
import { plainDollars } from '../money';
import type { BundleChoice } from './bundle-picker';
import type { ParsedBundle } from './bundle-row';

export const BUNDLE_PICKER_COPY = {
  complete: 'Complete each bundle choice. Pricing is verified by the server before it reaches the ticket.',
  confirm: 'Confirm adding this pack to the ticket.',
  cannabisGuidance: 'Cannabis: selected inventory lines follow the same compliance rules as other menu items.',
  standardGuidance: 'Pack total is split evenly per unit in the cart (legacy POS behavior).',
  noEligibleProducts: 'No eligible products for this pack. Refresh the menu or check pack rules.',
  optionalSuffix: ' (optional)',
  noSelection: 'No selection',
  cancel: 'Cancel',
  validating: 'Validating…',
  add: 'Add bundle',
  update: 'Update bundle',
  validationFailed: 'This bundle could not be validated.',
} as const;

/** What sets a choice apart from one plain unit, such as "× 2 · -$0.50". */
export function bundleChoiceDetail(choice: Pick<BundleChoice, 'quantity' | 'priceAdjustment'>): string {
  const { quantity, priceAdjustment } = choice;
  const parts: string[] = [];
  // A single unit and a zero adjustment add no part, so a plain choice gives an empty text.
  if (quantity !== 1) parts.push(`× ${quantity}`);
  // The sign is written by hand before the absolute amount, which puts it ahead of the dollar
  // sign: -0.5 reads "-$0.50".
  if (priceAdjustment !== 0) parts.push((priceAdjustment > 0 ? '+' : '-') + plainDollars(Math.abs(priceAdjustment)));
  return parts.join(' · ');
}

/**
 * The mode, tiers and discount may be absent; a bundle with just a fixed price is labelled as
 * FIXED.
 */
export type BundlePricing = Pick<ParsedBundle, 'fixedPrice'> &
  Partial<Pick<ParsedBundle, 'pricingMode' | 'priceTiers' | 'discountBps'>>;

export function bundlePricingLabel(bundle: BundlePricing): string {
  const { pricingMode = 'FIXED', priceTiers = [], discountBps = 0 } = bundle;
  if (pricingMode === 'FIXED') return `Fixed bundle price ${plainDollars(bundle.fixedPrice)}`;
  // Hundredths of a percent become a percentage: 1250 reads "12.50%".
  if (pricingMode === 'SUM_MINUS_PERCENT') return `Component subtotal less ${(discountBps / 100).toFixed(2)}%`;

  const offers = priceTiers.map(({ minQuantity, unitPrice }) => {
    // A volume tier's price is for one unit, so 6 at 1.75 reads "6 for $10.50". A threshold tier's
    // price already covers the whole minimum quantity.
    const price = pricingMode === 'VOLUME_TIER' ? unitPrice * minQuantity : unitPrice;
    return `${minQuantity} for ${plainDollars(price)}`;
  });
  // Without tiers the label is empty.
  return offers.join(' · ');
}
