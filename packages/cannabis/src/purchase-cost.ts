/** What a store paid for one batch. Amounts are dollars; a form's empty quantity or amount is NaN. */
export interface PurchaseCostDetails {
  /** "EACH", "CASE", "G", "OZ", "LB", "ML" or "L". */
  purchaseUnit: string;
  quantity: number;
  unitsPerCase: number | null;
  /** Whether `amount` is for the whole purchase or for each purchase unit. */
  priceBasis: 'TOTAL' | 'PER_UNIT';
  amount: number;
  fees: number;
  discount: number;
  /** The sale units that the purchase yields, where the two units don't convert. */
  sellableQuantity: number | null;
  noCharge: boolean;
  vendor: string;
  invoiceReference: string;
  purchasedOn: string | null;
  notes: string;
  currency: 'USD';
}

export type PurchaseCostAmounts = Omit<
  PurchaseCostDetails,
  'vendor' | 'invoiceReference' | 'purchasedOn' | 'notes' | 'currency'
>;

/** Nothing in it is rounded. */
export interface PurchaseCostPreview {
  totalCost: number;
  saleQuantity: number;
  unitCost: number;
}

const MASS_UNIT_GRAMS = new Map([
  ['G', 1],
  ['OZ', 28.349523125],
  ['LB', 453.59237],
]);

function hasSoundAmounts({
  purchaseUnit,
  quantity,
  unitsPerCase,
  amount,
  fees,
  discount,
}: PurchaseCostAmounts): boolean {
  if (![quantity, amount, fees, discount].every((value) => Number.isFinite(value) && value >= 0)) return false;
  if (quantity === 0) return false;
  if (purchaseUnit === 'EACH') return Number.isInteger(quantity);
  if (purchaseUnit !== 'CASE') return true;
  return Number.isInteger(quantity) && unitsPerCase !== null && Number.isInteger(unitsPerCase) && unitsPerCase > 0;
}

/** Whether the two units don't convert, so that the buyer must say how much can be sold. */
export function purchaseNeedsYield(purchaseUnit: string, saleUnit: string): boolean {
  if (saleUnit === 'EACH') return purchaseUnit !== 'EACH' && purchaseUnit !== 'CASE';
  if (saleUnit === 'ML') return purchaseUnit !== 'ML' && purchaseUnit !== 'L';
  return !MASS_UNIT_GRAMS.has(purchaseUnit) || !MASS_UNIT_GRAMS.has(saleUnit);
}

function saleQuantityOf(details: PurchaseCostAmounts, saleUnit: string): number | null {
  const { purchaseUnit, quantity } = details;
  const gramsBought = MASS_UNIT_GRAMS.get(purchaseUnit);
  const gramsSold = MASS_UNIT_GRAMS.get(saleUnit);
  if (gramsBought && gramsSold) return (quantity * gramsBought) / gramsSold;
  if (saleUnit === 'EACH' && purchaseUnit === 'EACH') return quantity;
  if (saleUnit === 'EACH' && purchaseUnit === 'CASE') return quantity * (details.unitsPerCase ?? 0);
  if (saleUnit === 'ML' && purchaseUnit === 'ML') return quantity;
  if (saleUnit === 'ML' && purchaseUnit === 'L') return quantity * 1000;
  return details.sellableQuantity;
}

/** The cost of one sale unit of a purchase, or null while the entry is not valid. */
export function previewCannabisPurchaseCost(
  details: PurchaseCostAmounts,
  saleUnit: string,
): PurchaseCostPreview | null {
  if (!hasSoundAmounts(details)) return null;

  const { quantity, amount, fees, discount } = details;
  const totalCost = (details.priceBasis === 'TOTAL' ? amount : amount * quantity) + fees - discount;
  // Free goods must be marked as such, so that a forgotten amount isn't taken for a gift.
  const costAgrees = details.noCharge ? amount === 0 && fees === 0 && discount === 0 : totalCost > 0;
  if (!costAgrees) return null;

  const saleQuantity = saleQuantityOf(details, saleUnit);
  if (saleQuantity === null || !Number.isFinite(saleQuantity) || saleQuantity <= 0) return null;
  if (saleUnit === 'EACH' && !Number.isInteger(saleQuantity)) return null;
  return { totalCost, saleQuantity, unitCost: totalCost / saleQuantity };
}
