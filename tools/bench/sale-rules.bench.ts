import type { CartDiscount, CartLineItem } from '@brivel/records';
import {
  applyAutomaticVolumePricing,
  applyPosDiscountToCheckout,
  calculateCheckoutDraft,
  cannabisPennySubtotalFloor,
  couponCartFingerprint,
  couponRequirement,
  extractCouponApply,
  isAutomaticallyPriced,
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

// A ticket takes one coupon. This is the slowest kind: by weight, on every category, with a weekly schedule.
const coupon: CouponDefinition = {
  id: 1,
  discountType: 'fixed_price_weight',
  couponValue: 25,
  quantityGrams: 3.5,
  categoryIds: [1, 2, 3, 4],
  activeWeekdays: [1, 2, 3, 4, 5, 6, 7],
  scheduleTimezone: 'America/Denver',
};

function recalculate() {
  const lines = applyAutomaticVolumePricing(cart, deals);
  const draft = calculateCheckoutDraft(lines, 0.0775, 15, { exciseTaxRate: 0.12, exciseTaxableSubtotal: 2000 });
  return {
    lines,
    totals: applyPosDiscountToCheckout(draft, discount, { minimumNetSubtotal: cannabisPennySubtotalFloor(lines) }),
    refusal: couponRequirement(coupon, draft.subtotal, lines),
    promo: extractCouponApply(coupon, draft.subtotal, lines, { minimumLineAmount: 0.01 }),
    fingerprint: couponCartFingerprint(lines),
  };
}

export async function rows(): Promise<BenchRow[]> {
  // A deal or a coupon that doesn't apply returns early, which would flatter the time.
  const { lines, totals, refusal, promo } = recalculate();
  if (refusal || !promo?.appliedValue || !totals.cartDiscount || !lines.some(isAutomaticallyPriced)) {
    throw new Error(refusal ?? 'A saving does not apply to the measured ticket.');
  }

  const bareLoop = () => cart.reduce((sum, line) => sum + line.quantity * line.unitPrice, 0);
  return [
    {
      name: 'recalculate a 200-line ticket (discounts, deals, coupon)',
      value: await medianMs(recalculate),
      unit: 'ms',
      beside: { name: 'bare loop', value: await medianMs(bareLoop) },
    },
  ];
}
