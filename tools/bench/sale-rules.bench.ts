import type { CartDiscount, CartLineItem } from '@brivel/records';
import {
  applyAutomaticVolumePricing,
  applyPosDiscountToCheckout,
  calculateCheckoutDraft,
  cannabisPennySubtotalFloor,
  computeCartLineGrossSubtotal,
  computeCartLineSubtotal,
  couponCartFingerprint,
  couponRequirement,
  extractCouponApply,
  type CouponDefinition,
  type VolumeDeal,
} from '@brivel/sale-rules';
import { medianMs, type BenchRow } from './measure';

// Every second line is sold by weight, every third has options, every fifth a discount of its own.
const cart = Array.from({ length: 200 }, (_, index): CartLineItem => ({
  lineId: `line-${index}`,
  productId: (index % 40) + 1,
  categoryId: (index % 4) + 1,
  name: `Product ${index}`,
  quantity: (index % 3) + 1,
  lineType: 'product',
  unitPrice: 9 + (index % 7) * 1.25,
  basePrice: 9 + (index % 7) * 1.25,
  ...(index % 2 === 0 && { productCannabisModel: { rldInventoryId: index + 1, cannabisQuantity: 1, uom: 'g' } }),
  ...(index % 3 === 0 && {
    variants: [{ groupId: 1, variantId: 2, name: 'Large', price: 1.5 }],
    addons: [{ addonId: 1, name: 'Extra', unitPrice: 0.75 }],
  }),
  ...(index % 5 === 0 && { lineDiscount: { label: 'Staff', mode: 'percent', value: 10 } }),
}));

/** Covers ten products from the given one on. */
function deal(id: number, pricingMode: string, unitPrice: number, firstProductId: number): VolumeDeal {
  const options = Array.from({ length: 10 }, (_, index) => ({ id: index, productId: firstProductId + index }));
  const priceTiers = [{ minQuantity: 3, unitPrice }];
  return { id, dealType: 'AUTOMATIC_QUANTITY', pricingMode, priceTiers, slots: [{ id: 1, options }] };
}

const deals = [deal(1, 'VOLUME_TIER', 8, 1), deal(2, 'THRESHOLD_RATE', 25, 11)];
const discount: CartDiscount = { label: 'Custom Percent', mode: 'percent', value: 5 };

// A ticket takes one coupon. This is the kind with the most steps: by weight, on every category, with a weekly schedule.
const coupon: CouponDefinition = {
  id: 1,
  discountType: 'fixed_price_weight',
  couponValue: 25,
  quantityGrams: 3.5,
  categoryIds: [1, 2, 3, 4],
  activeWeekdays: [1, 2, 3, 4, 5, 6, 7],
  scheduleTimezone: 'America/Denver',
};

// A tap meets lines that the deals have priced already, which costs several times as much as pricing fresh ones.
const afterTap = applyAutomaticVolumePricing(cart, deals).map((line) =>
  line.lineId === 'line-1' ? { ...line, quantity: line.quantity + 1 } : line,
);

function recalculate() {
  const lines = applyAutomaticVolumePricing(afterTap, deals);
  const draft = calculateCheckoutDraft(lines, 0.0775, 15, { exciseTaxRate: 0.12, exciseTaxableSubtotal: 2000 });
  return {
    lines,
    // The register runs the deals again for every new list, until it gets the same one back.
    settled: applyAutomaticVolumePricing(lines, deals) === lines,
    totals: applyPosDiscountToCheckout(draft, discount, { minimumNetSubtotal: cannabisPennySubtotalFloor(lines) }),
    refusal: couponRequirement(coupon, draft.subtotal, lines),
    promo: extractCouponApply(coupon, draft.subtotal, lines, { minimumLineAmount: 0.01 }),
    fingerprint: couponCartFingerprint(lines),
  };
}

/** A saving that doesn't apply returns early, which would flatter the time. */
function assertEverySavingApplies(): void {
  const { lines, settled, totals, refusal, promo } = recalculate();
  const checks = {
    'every deal': deals.every(({ id }) => lines.some((line) => line.bundleId === id)),
    'repricing after the tap': lines !== afterTap && settled,
    'a line discount': lines.some((line) => computeCartLineSubtotal(line) < computeCartLineGrossSubtotal(line)),
    'the ticket discount': totals.cartDiscount > 0,
    'the coupon': refusal === null && Boolean(promo?.appliedValue),
  };
  for (const [name, holds] of Object.entries(checks)) {
    if (!holds) throw new Error(`The measured ticket does not exercise ${name}.`);
  }
}

export async function rows(): Promise<BenchRow[]> {
  assertEverySavingApplies();
  const bareLoop = () => afterTap.reduce((sum, line) => sum + line.quantity * line.unitPrice, 0);
  return [
    {
      name: 'recalculate a 200-line ticket (discounts, deals, coupon)',
      value: await medianMs(recalculate),
      unit: 'ms',
      beside: { name: 'bare loop', value: await medianMs(bareLoop) },
    },
  ];
}
