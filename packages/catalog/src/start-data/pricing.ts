import { resolveRldProductCardPrice, rldTierPriceSource, withRldCannabisAliases } from '@brivel/cannabis';
import { asRecord, statedNumber, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { PricingPolicy, ProductPricing } from '@brivel/records';
import { keptText, recordOrNull } from './members';

export const DEFAULT_CASH_PRICE_DISCLAIMER =
  'All prices shown are CASH prices. Card payments are subject to an additional processing fee and a higher displayed price when enabled.';

const namesDualPricing = (mode: unknown): boolean => trimmedText(mode).toUpperCase() === 'DUAL_PRICING';

/** Takes the policy itself, or a record that holds it as `pricingPolicy`. */
export function mapPricingPolicy(raw?: unknown): PricingPolicy {
  const policy = asRecord(asRecord(raw).pricingPolicy ?? raw);
  const showCardPrices =
    typeof policy.showCardPrices === 'boolean'
      ? policy.showCardPrices
      : namesDualPricing(policy.displayMode || policy.pricingDisplayMode);
  return {
    displayMode: showCardPrices ? 'DUAL_PRICING' : 'CASH_ONLY',
    showCardPrices,
    cardPriceStrategy: trimmedText(policy.cardPriceStrategy || 'SURCHARGE').toUpperCase(),
    defaultCardSurchargeBps: statedNumber(policy.defaultCardSurchargeBps),
    disclaimer: textOf(policy.disclaimer || policy.cashPriceDisclaimer || DEFAULT_CASH_PRICE_DISCLAIMER),
  };
}

/** The first price that is present decides, even when it is no number. */
export function untieredCashPrice(product: UnknownRecord): number {
  return statedNumber(asRecord(product.pricing).cashPrice ?? product.cashPrice ?? product.basePrice) ?? 0;
}

/** What the card of a cannabis product shows when only its weight tiers have prices. */
function tierDisplayPrice(product: UnknownRecord): Pick<ProductPricing, 'cashPrice' | 'source'> | null {
  const cannabis = recordOrNull(product.productCannabisModel ?? product.productCannabis);
  if (!cannabis) return null;
  const price = resolveRldProductCardPrice({
    productType: withRldCannabisAliases(cannabis).type,
    pricingCashPrice: untieredCashPrice(product),
    cashPrice: product.cashPrice,
    basePrice: product.basePrice,
    priceTierModelList: product.priceTierModelList,
  });
  return price.source === 'tier' ? { cashPrice: price.cashPrice, source: rldTierPriceSource(price.label) } : null;
}

export function mapProductPricing(product: UnknownRecord): ProductPricing {
  const pricing = asRecord(product.pricing);
  const cardPrice = statedNumber(pricing.cardPrice ?? product.cardPrice);
  return {
    cashPrice: untieredCashPrice(product),
    cardPrice,
    displayMode: cardPrice !== null || namesDualPricing(pricing.displayMode) ? 'DUAL_PRICING' : 'CASH_ONLY',
    source: keptText(pricing.source) ?? null,
    surchargeBps: statedNumber(pricing.surchargeBps),
    disclaimer: textOf(pricing.disclaimer || DEFAULT_CASH_PRICE_DISCLAIMER),
    ...tierDisplayPrice(product),
  };
}
