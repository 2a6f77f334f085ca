// Tickets of every sort, and how a cashier rings them up.
import { brivelApi, cashierApi } from '@brivel/api';
import type { CartDiscount, CartLineItem, LineDiscount, ProductBundle } from '@brivel/records';
import {
  computeCartLineUnitPrice,
  createCartLineItem,
  createTaxInclusiveDiscount,
  PENNY_PRICE_LABEL,
  type CouponDefinition,
} from '@brivel/sale-rules';
import fc from 'fast-check';
import { expect, vi } from 'vitest';
import { type loadedRegister, PATIENCE } from './online-register';

export type Register = Awaited<ReturnType<typeof loadedRegister>>;

const dollars = (min: number, max: number) =>
  fc.integer({ min: min * 100, max: max * 100 }).map((cents) => cents / 100);
/** Absent in all but about one case of `cases`. */
const oneIn = <Value>(cases: number, arbitrary: fc.Arbitrary<Value>) =>
  fc.oneof({ arbitrary: fc.constant(undefined), weight: cases - 1 }, { arbitrary, weight: 1 });

const lineDiscounts = fc.oneof(
  fc.constantFrom(10, 15, 33, 100).map((value): LineDiscount => ({ label: 'Staff', mode: 'percent', value })),
  fc
    .tuple(dollars(1, 5), fc.boolean())
    .map(([value, perUnit]): LineDiscount => ({ label: 'Damaged', mode: 'fixed', value, perUnit })),
  fc.constant<LineDiscount>({ label: PENNY_PRICE_LABEL, mode: 'fixed', value: 1, perUnit: true }),
);

const lines = fc.record({
  product: fc.nat(4),
  price: dollars(2, 60),
  units: fc.integer({ min: 1, max: 5 }),
  grams: fc.constantFrom(0.3, 0.5, 1, 1.14, 3.5, 7, 10.5),
  /** The price is that of the whole weight, in whole dollars. */
  byWeightTier: fc.boolean(),
  variantPrices: oneIn(3, fc.array(dollars(0, 5), { minLength: 1, maxLength: 2 })),
  addon: oneIn(3, fc.record({ unitPrice: dollars(-0.5, 3), quantity: fc.integer({ min: 1, max: 3 }) })),
  discount: oneIn(3, lineDiscounts),
});

const cartDiscounts = fc.oneof(
  fc.constantFrom(10, 50, 100).map((value): CartDiscount => ({ label: 'Custom Percent', mode: 'percent', value })),
  dollars(1, 30).map((value): CartDiscount => ({ label: 'Custom Amount', mode: 'fixed', value })),
);

const coupons = fc.oneof(
  fc.constant<CouponDefinition>({ id: 7, discountType: 'percentage', couponValue: 15 }),
  dollars(1, 20).map((couponValue): CouponDefinition => ({ id: 7, discountType: 'fixed', couponValue })),
);

export const ticketPlans = fc.record({
  lines: fc.array(lines, { minLength: 1, maxLength: 4 }),
  keypad: oneIn(4, dollars(1, 20)),
  bundlePrice: oneIn(4, dollars(5, 30)),
  tipPercent: fc.constantFrom(0, 0, 15, 18),
  taxExempt: oneIn(6, fc.constant(true)),
  medical: oneIn(3, fc.constant(true)),
  discount: oneIn(3, cartDiscounts),
  /** The share of its price at which the cashier sets the ticket's total. */
  typedShare: oneIn(6, fc.constantFrom(0.02, 0.5, 0.9, 1)),
  reward: oneIn(4, dollars(1, 25)),
  coupon: oneIn(5, coupons),
  byCard: fc.boolean(),
  /** Whether the service keeps a price per unit as it was sent, or rounds it to cents. */
  keepsUnitPrices: fc.boolean(),
});

export type TicketPlan = typeof ticketPlans extends fc.Arbitrary<infer Plan> ? Plan : never;

const slotOf = (productId: number) => ({
  id: productId,
  name: 'Item',
  minSelections: 1,
  maxSelections: 7,
  options: [{ id: productId, productId, quantity: 1, priceAdjustment: 0 }],
});
const deal = { fixedPrice: 0, requiredQuantity: 1, active: true, dealType: 'AUTOMATIC_QUANTITY' } as const;
const BUNDLE_ID = 3;
/** In the dispensary. */
const BY_THE_GRAM = 11;
const GUEST_ID = 101;
const PATIENT_ID = 102;

export const DEALS: readonly ProductBundle[] = [
  {
    ...deal,
    id: 1,
    name: '3 for $10',
    pricingMode: 'THRESHOLD_RATE',
    priceTiers: [{ minQuantity: 3, unitPrice: 10 }],
    slots: [slotOf(1)],
  },
  {
    ...deal,
    id: 2,
    name: 'Pairs',
    pricingMode: 'VOLUME_TIER',
    priceTiers: [{ minQuantity: 2, unitPrice: 4.45 }],
    slots: [slotOf(2)],
  },
  {
    ...deal,
    id: 4,
    name: '7 g for $38.50',
    pricingMode: 'THRESHOLD_RATE',
    priceTiers: [{ minQuantity: 7, unitPrice: 38.5 }],
    slots: [slotOf(BY_THE_GRAM)],
  },
  { ...deal, id: BUNDLE_ID, name: 'Combo', dealType: 'BUNDLE', pricingMode: 'FIXED', slots: [slotOf(4), slotOf(5)] },
];

function cartLineOf({ core }: Register, plan: TicketPlan['lines'][number]): CartLineItem {
  const products = core.getVisibleProducts();
  const weighed = plan.product === 4 ? products.find(({ name }) => name.endsWith('by the Gram')) : undefined;
  const product = weighed ?? products.find(({ id }) => id === plan.product + 1);
  if (!product) throw new Error(`The menu has no product ${plan.product + 1}.`);
  const price = weighed && plan.byWeightTier ? Math.ceil(plan.price) / plan.grams : plan.price;
  const medicalPrice = Math.round(price * 80) / 100;
  // No shop takes more off for leaving something out than the goods cost.
  const leastAddon = -Math.floor((medicalPrice * 100) / (plan.addon?.quantity ?? 1)) / 100;
  const line = {
    ...createCartLineItem({ ...product, price, adultUsePrice: price, medicalPrice }),
    quantity: weighed ? plan.grams : plan.units,
    // Two groups may well offer an option of the same name.
    variants: plan.variantPrices?.map((price, index) => ({
      variantId: index + 1,
      groupId: index + 1,
      name: 'Large',
      price,
    })),
    addons: plan.addon && [
      { addonId: 9, name: 'Extra', ...plan.addon, unitPrice: Math.max(plan.addon.unitPrice, leastAddon) },
    ],
  };
  return { ...line, unitPrice: computeCartLineUnitPrice(line) };
}

async function addBundle({ actions, ticket }: Register, total: number): Promise<void> {
  vi.spyOn(cashierApi.bundles, 'quote').mockResolvedValue({ total });
  await actions.onSelectPackDeal(BUNDLE_ID);
  await actions.onConfirmBundleSelections(
    [4, 5].map((id) => ({ slotId: id, optionId: id, productId: id, quantity: id === 4 ? 7 : 1 })),
  );
  expect(ticket().cart.at(-1)).toMatchObject({ lineType: 'bundle_child' });
}

/** What the register refuses, such as a reward beside a typed total, stays off the ticket. */
export async function ringUp(register: Register, plan: TicketPlan, isDispensary: boolean): Promise<void> {
  const { actions, ticket } = register;
  const isMedical = isDispensary && plan.medical;
  await actions.onGuestSelect(isMedical ? PATIENT_ID : GUEST_ID);
  if (isMedical) {
    const patient = () => ticket().selectedGuest?.rawGuest?.userOtherInfoModel;
    await vi.waitFor(() => expect(patient()?.medicalBalanceAuthoritative).toBe(true), PATIENCE);
  }
  for (const line of plan.lines) {
    const added = cartLineOf(register, line);
    expect(await actions.onProductDetailConfirmCart([...ticket().cart, added])).toBe(true);
    if (line.discount) actions.onUpdateLineDiscount(added.lineId, line.discount);
  }
  if (plan.keypad) actions.onAddCustomProduct(plan.keypad);
  if (plan.bundlePrice && !isDispensary) await addBundle(register, plan.bundlePrice);
  actions.onTipChange(plan.tipPercent);
  actions.onTaxExemptChange(plan.taxExempt === true);

  const draft = register.register.getState().checkout;
  const typedTotal = Math.round(draft.total * (plan.typedShare ?? 0) * 100) / 100;
  if (typedTotal > 0.05) actions.onUpdateCartDiscount(createTaxInclusiveDiscount(draft, typedTotal));
  else if (plan.discount) actions.onUpdateCartDiscount(plan.discount);
  if (plan.reward) {
    // The service has no loyalty program and no coupons of its own.
    vi.spyOn(brivelApi.loyalty, 'reserveRedemption').mockResolvedValue({ redemptionId: 1 });
    actions.onApplyLoyaltyReward({
      rewardId: 4,
      rewardName: 'Reward',
      pointsRequired: 10,
      discountAmount: plan.reward,
    });
  }
  if (plan.coupon) {
    vi.spyOn(cashierApi.coupons, 'getByCode').mockResolvedValue(plan.coupon);
    await actions.onApplyCouponCode('SPRING');
  }
  if (isDispensary)
    await vi.waitFor(() => expect(register.context.cannabisCompliance?.checkoutAllowed).toBe(true), PATIENCE);
}
