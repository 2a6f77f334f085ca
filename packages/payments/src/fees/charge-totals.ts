// Estimates of what a customer pays by card once the processor's and the platform's fees are passed on.
import { isFiniteNumber, numberOr, trimmedText } from '@brivel/core/values';
import { notBelowZero, roundPlainCurrency } from '@brivel/sale-rules';
import { getPlatformFeeForStripeLegacyParity } from './platform-fee';
import { resolveStripeMethodRates, type StripeMethodRates, type StripeProcessingFees } from './processor-rates';

export interface ChargeMethod {
  /** Only "cash" matters here: card methods are told apart by their titles. */
  readonly type: 'cash' | 'card_reader' | 'card_manual' | 'tap_to_pay';
  readonly title?: string | null;
  readonly legacyTitle?: string | null;
}

export interface ChargeFeeSettings {
  readonly useConnectedAccounts: boolean;
  readonly stripeProcessingFees?: StripeProcessingFees | null;
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
}

export interface CardPriceContext {
  readonly subtotal: number;
  readonly tip: number;
  /** A percentage when above 1, else a fraction: pass a rate of 1 % or less as a fraction. */
  readonly taxRatePercent?: number | null;
  readonly taxExempt?: boolean;
  /** True unless exactly false. */
  readonly taxBaseIncludesTip?: boolean;
}

export interface ChargeTotals {
  readonly total: number;
  readonly platformFee: number;
  /** All that the method costs above cash, the platform fee included. */
  readonly processingFee: number;
  // Only where the fees are worked into a card price.
  readonly cardPriceSubtotal?: number;
  readonly cardPriceTax?: number;
  readonly cardPriceAdjustment?: number;
  readonly cardPriceTaxRatePercent?: number;
}

interface MethodCosts extends StripeMethodRates {
  readonly platformFee: number;
}

export const round2 = roundPlainCurrency;

const CARD_READER: ChargeMethod = { type: 'card_reader', title: 'Card Reader' };

export function legacyPaymentTitleForFees(method: Pick<ChargeMethod, 'title' | 'legacyTitle'>): string {
  return trimmedText(method.legacyTitle ?? method.title) || 'Card Reader';
}

function methodCosts(label: string, orderSubtotal: number, settings: ChargeFeeSettings): MethodCosts {
  const payment = { useConnectedAccount: settings.useConnectedAccounts, orderSubtotal, paymentMethodLabel: label };
  return {
    ...resolveStripeMethodRates(label, settings.stripeProcessingFees),
    platformFee: getPlatformFeeForStripeLegacyParity(payment, settings.restaurantName, settings.businessType),
  };
}

/** The processor takes its percentage of the fee too. */
function grossUpFee(amount: number, { fixedFee, percentFee, platformFee }: MethodCosts): number {
  const kept = 1 - percentFee;
  const owed = amount + platformFee + fixedFee;
  return numberOr(round2((kept > 0 && kept < 1 ? owed / kept : owed) - amount), 0);
}

/** No caller in the app. */
export function calculateStripeProcessingFeeLegacy(
  label: string,
  orderSubtotal: number,
  fees: StripeProcessingFees | null | undefined,
  settings: ChargeFeeSettings,
): number {
  return grossUpFee(orderSubtotal, methodCosts(label, orderSubtotal, { ...settings, stripeProcessingFees: fees }));
}

function taxFraction({ taxExempt, taxRatePercent }: CardPriceContext): number {
  const rate = taxExempt ? 0 : notBelowZero(taxRatePercent);
  return rate > 1 ? rate / 100 : rate;
}

/** Raises the subtotal until the markup covers the fees on all that is charged: goods, tip and the tax on both. */
function cardPriceTotals(amount: number, context: CardPriceContext, costs: MethodCosts): ChargeTotals {
  const { fixedFee, percentFee, platformFee } = costs;
  const subtotal = notBelowZero(context.subtotal);
  const tip = notBelowZero(context.tip);
  const taxRate = taxFraction(context);
  const taxesTip = context.taxBaseIncludesTip !== false;

  // Discounts come off after the taxes, and off a card price as well.
  const discount = notBelowZero(round2(subtotal + tip + subtotal * taxRate - amount));
  const tipWithTax = taxesTip ? tip * (1 + taxRate) : tip;
  const kept = 1 - percentFee * (1 + taxRate);
  const raised =
    kept > 0
      ? (subtotal + percentFee * (tipWithTax - discount) + platformFee + fixedFee) / kept
      : subtotal + platformFee + fixedFee;

  const cardPriceSubtotal = round2(Math.max(subtotal, raised));
  const cardPriceTax = round2((cardPriceSubtotal + (taxesTip ? tip : 0)) * taxRate);
  const total = round2(cardPriceSubtotal + tip + cardPriceTax - discount);
  return {
    total,
    platformFee,
    processingFee: round2(Math.max(0, total - amount)),
    cardPriceSubtotal,
    cardPriceTax,
    cardPriceAdjustment: round2(Math.max(0, cardPriceSubtotal - subtotal)),
    cardPriceTaxRatePercent: round2(taxRate * 100),
  };
}

/** A restaurant, given the ticket's figures, gets a card price; everyone else a fee on top of the amount. */
export function computeWebChargeTotals(
  method: ChargeMethod,
  orderSubtotal: number,
  settings: ChargeFeeSettings,
  context?: CardPriceContext | null,
): ChargeTotals {
  if (method.type === 'cash') return { total: round2(orderSubtotal), platformFee: 0, processingFee: 0 };

  const costs = methodCosts(legacyPaymentTitleForFees(method), orderSubtotal, settings);
  const hasCardPrices = ['', 'restaurant'].includes(trimmedText(settings.businessType).toLowerCase());
  if (context && hasCardPrices && notBelowZero(context.subtotal) > 0) {
    return cardPriceTotals(orderSubtotal, context, costs);
  }

  const processingFee = grossUpFee(orderSubtotal, costs);
  return { total: round2(orderSubtotal + processingFee), platformFee: costs.platformFee, processingFee };
}

/** No caller in the app. */
export function cardReaderTotalsForOrderSubtotal(
  orderSubtotal: number,
  settings: ChargeFeeSettings,
  context?: CardPriceContext | null,
): ChargeTotals {
  return computeWebChargeTotals(CARD_READER, orderSubtotal, settings, context);
}

/** No caller in the app. */
export function estimateProductCardPrice(
  price: number | null | undefined,
  settings: ChargeFeeSettings,
  method: ChargeMethod = CARD_READER,
): number {
  return isFiniteNumber(price) && price > 0 ? computeWebChargeTotals(method, price, settings).total : 0;
}
