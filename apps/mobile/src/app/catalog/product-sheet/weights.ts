import { trimmedText } from '@brivel/core/values';
import {
  authoritativeProductStockQuantity,
  computeCartLineSubtotal,
  WEIGHT_PRICE_STEPS,
  weightTierForQuantity,
  weightTierGramsPerUnit,
  weightTierSteps,
  withoutNoise,
  type WeightTier,
} from '@brivel/sale-rules';
import { NO_CHOICES } from './choices';
import { configuredLine, startingCartOf } from './configured-line';
import type { SheetFacts } from './sheet-facts';
import type { SheetState } from './sheet-state';

export interface WeightChoice {
  readonly label: string;
  /** In the product's sale unit. */
  readonly quantity: number;
  /** Null where the tier gives none. */
  readonly price: number | null;
  readonly isOverStock: boolean;
  readonly isSelected: boolean;
}

export function activeWeightTier({ quantity }: SheetState, { priceTier, sheetProduct }: SheetFacts): WeightTier | null {
  return weightTierForQuantity(priceTier.tier, quantity, sheetProduct.saleUnit);
}

/** What the cart's other lines leave for this one; null where stock isn't counted. */
function remainingStock(state: SheetState, { effectiveRecord }: SheetFacts): number | null {
  const stock = authoritativeProductStockQuantity(effectiveRecord);
  if (stock === null) return null;
  const taken = startingCartOf(state)
    .filter((line) => line.productId === effectiveRecord.id && line.lineType !== 'bundle_parent')
    .filter((line) => line.lineId !== state.props.editingLineId)
    .reduce((sum, line) => sum + line.quantity, 0);
  return Math.max(0, withoutNoise(stock - taken));
}

/** Of so much without its options, by the same rule as the line's own. */
function priceOf(quantity: number, state: SheetState, { effectiveRecord, priceTier }: SheetFacts): number {
  const plain = { ...state, ...NO_CHOICES, quantity };
  return computeCartLineSubtotal(configuredLine(plain, effectiveRecord, priceTier.tier));
}

/** The five weights, and what to say when the stock doesn't reach all that have a price. */
export function weightChoices(state: SheetState, facts: SheetFacts) {
  const { sheetProduct, priceTier, cannabis } = facts;
  const priced = weightTierSteps(priceTier.tier);
  const active = activeWeightTier(state, facts);
  const remaining = remainingStock(state, facts) ?? Infinity;

  const choices = WEIGHT_PRICE_STEPS.map(({ key, grams, label }): WeightChoice => {
    const quantity = grams / weightTierGramsPerUnit(sheetProduct.saleUnit);
    const isOverStock = quantity > remaining;
    const price = priced.some((step) => step.key === key) ? priceOf(quantity, state, facts) : null;
    return { label, quantity, price, isOverStock, isSelected: !isOverStock && active?.key === key };
  });

  const unit = trimmedText(cannabis?.rldSaleUnit) || sheetProduct.saleUnit || 'units';
  const stockNote = choices.some(({ price, isOverStock }) => price !== null && isOverStock)
    ? `${Number(remaining.toFixed(4))} ${unit} available · Larger weights are unavailable.`
    : null;
  return { choices, stockNote };
}
