/*
 * Turns a product's price fields into the text shown for it, preferring the nested pricing record
 * over the product's own fields.
 */
import { numberOr } from '@brivel/core/values';
import type { ProductPricing } from '@brivel/records';
import { plainMoney } from '@brivel/ui';

export type Amount = number | string | null | undefined;

export interface PricedProduct {
  readonly pricing?: Partial<ProductPricing> | null;
  readonly cashPrice?: Amount;
  readonly cardPrice?: Amount;
  readonly basePrice?: Amount;
}

export const dollars = (amount: Amount): string => plainMoney(numberOr(amount, 0));

/** "$10.00", or "Cash $10.00 | Card $10.40" where the store shows both prices. */
export function formatProductPrice({ pricing, cashPrice, cardPrice, basePrice }: PricedProduct): string {
  // A cash price of 0 is kept, because only null and undefined fall through to the next source.
  const cash = dollars(pricing?.cashPrice ?? cashPrice ?? basePrice);
  const card = pricing?.cardPrice ?? cardPrice;
  // Without the null check, a missing card price would be shown as a price of zero.
  return pricing?.displayMode === 'DUAL_PRICING' && card != null ? `Cash ${cash} | Card ${dollars(card)}` : cash;
}
