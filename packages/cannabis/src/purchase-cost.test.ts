/*
 * Runs the cost preview on variations of one valid purchase: first entries with a known cost, then
 * entries that must give null.
 */
import { expect, test } from 'vitest';
import { previewCannabisPurchaseCost, type PurchaseCostAmounts } from './purchase-cost';

type Entry = Partial<PurchaseCostAmounts>;

/**
 * Valid as it stands when sold by "EACH", so a failing case fails because of the fields it
 * overrides.
 */
const purchase: PurchaseCostAmounts = {
  purchaseUnit: 'EACH',
  quantity: 2,
  unitsPerCase: null,
  priceBasis: 'TOTAL',
  amount: 100,
  fees: 0,
  discount: 0,
  sellableQuantity: null,
  noCharge: false,
};

// The third case is 3 × 10 − 5 = 25 dollars; in the second, 2 lb make 32 oz.
test.each<[Entry, string, number, number]>([
  [{ purchaseUnit: 'LB', quantity: 1, fees: 5 }, 'G', 105, 453.59237],
  [{ purchaseUnit: 'LB' }, 'OZ', 100, 32],
  [{ priceBasis: 'PER_UNIT', amount: 3, quantity: 10, discount: 5 }, 'EACH', 25, 10],
  [{ purchaseUnit: 'CASE', unitsPerCase: 12 }, 'EACH', 100, 24],
  [{ purchaseUnit: 'L' }, 'ML', 100, 2000],
  [{ purchaseUnit: 'G', sellableQuantity: 10 }, 'EACH', 100, 10],
  [{ amount: 0, noCharge: true }, 'EACH', 0, 2],
])('%j sold by %s', (entry, saleUnit, totalCost, saleQuantity) => {
  expect(previewCannabisPurchaseCost({ ...purchase, ...entry }, saleUnit)).toEqual({
    totalCost,
    saleQuantity,
    unitCost: totalCost / saleQuantity,
  });
});

// A discount of 101 would bring the total to −1, and a yield of 10.5 can't be sold as whole items.
test.each<Entry>([
  { quantity: Number.NaN },
  { quantity: 2.5 },
  { fees: -1 },
  { purchaseUnit: 'CASE', unitsPerCase: 0 },
  { purchaseUnit: 'G' },
  { purchaseUnit: 'G', sellableQuantity: 10.5 },
  { amount: 0 },
  { discount: 101 },
  { discount: 100, noCharge: true },
])('%o has no cost', (entry) => expect(previewCannabisPurchaseCost({ ...purchase, ...entry }, 'EACH')).toBeNull());
