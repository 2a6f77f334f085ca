import { numberOr } from '@brivel/core/values';
import { roundPlainCurrency } from '@brivel/sale-rules';

/** Rounds to cents as the service does, with no correction: 1.005 gives 1.00. What is no number counts as 0. */
export function demoMoney(value: unknown): number {
  return roundPlainCurrency(numberOr(value, 0));
}

/** Every member of a product that states its price. The demo has no card surcharge. */
export function priceFields(price: number) {
  return {
    price,
    basePrice: price,
    cashPrice: price,
    cardPrice: price,
    pricing: { cashPrice: price, cardPrice: price, displayMode: 'CASH_ONLY', source: 'DEMO', surchargeBps: 0 },
  };
}
