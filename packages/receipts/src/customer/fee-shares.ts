import { sum } from '../money/cents';
import { addonPrices, variantPrices } from '../money/line-totals';
import type { AdminOrderLine } from '../order/admin-order';

/** A line's part of a card fee in dollars; variants and add-ons in the line's order. */
export interface LineFeeShares {
  product: number;
  variants: number[];
  addons: number[];
}

interface CostComponent {
  readonly lineIndex: number;
  readonly kind: 'product' | 'variant' | 'addon';
  readonly componentIndex: number;
  readonly amount: number;
}

export function emptyComponentAllocations(line: AdminOrderLine): LineFeeShares {
  return { product: 0, variants: variantPrices(line).map(() => 0), addons: addonPrices(line).map(() => 0) };
}

function costComponents(line: AdminOrderLine, lineIndex: number): CostComponent[] {
  const component = (kind: CostComponent['kind'], price: number, componentIndex: number) => ({
    lineIndex,
    kind,
    componentIndex,
    amount: price * (line.quantity ?? 0),
  });
  return [
    component('product', line.basePrice ?? 0, -1),
    ...variantPrices(line).map((price, index) => component('variant', price, index)),
    ...addonPrices(line).map((price, index) => component('addon', price, index)),
  ].filter(({ amount }) => amount > 0);
}

/** Spreads a fee over products and modifiers by what they cost, in whole cents that add up to the fee. */
export function allocateFeeByCostComponents(lines: readonly AdminOrderLine[], fee: number): LineFeeShares[] {
  const shares = lines.map(emptyComponentAllocations);
  const feeCents = Math.round(fee * 100);
  if (feeCents <= 0) return shares;

  const components = lines.flatMap(costComponents);
  const totalCost = sum(components.map(({ amount }) => amount));
  const portions = components.map((component) => {
    const exact = (feeCents * component.amount) / totalCost;
    return { ...component, cents: Math.floor(exact), remainder: exact - Math.floor(exact) };
  });

  // Leftover cents go to products, where an odd cent is noticed least.
  const products = portions.filter(({ kind }) => kind === 'product');
  const candidates = (products.length > 0 ? products : [...portions]).sort((a, b) => b.remainder - a.remainder);
  const leftover = feeCents - sum(portions.map(({ cents }) => cents));
  candidates.forEach((candidate, rank) => {
    candidate.cents += Math.floor(leftover / candidates.length) + (rank < leftover % candidates.length ? 1 : 0);
  });

  for (const { lineIndex, kind, componentIndex, cents } of portions) {
    const share = shares[lineIndex];
    if (!share) continue;
    if (kind === 'product') share.product = cents / 100;
    else share[kind === 'variant' ? 'variants' : 'addons'][componentIndex] = cents / 100;
  }
  return shares;
}
