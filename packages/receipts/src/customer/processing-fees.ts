// What a receipt shows of card fees. What a card is really charged is decided at checkout.
import { numberOr } from '@brivel/core/values';
import { atLeastZero, round2, sum } from '../money/cents';
import { calculateTax } from '../money/tax-from-rates';
import type { AdminOrderPayload } from '../order/admin-order';
import { resolveSalesTaxRatePercent } from './added-taxes';
import {
  isCardPriceRestaurant,
  looseBusinessType,
  type ProcessorFeeRecord,
  type ReceiptFormattingContext,
} from './context';

export interface MethodRates {
  readonly fixedFee: number;
  /** A fraction: 2.9 % is 0.029. */
  readonly percentFee: number;
}

function isInPersonMethod(methodTitle: string): boolean {
  const title = methodTitle.toUpperCase();
  return ['CARD READER', 'STRIPE CARD READER', 'TAP TO PAY'].includes(title) || title.includes('TERMINAL');
}

function fractionOr(percentage: unknown, defaultPercent: number): number {
  const percent = numberOr(percentage, defaultPercent);
  return (percent >= 0 && percent < 100 ? percent : defaultPercent) * 0.01;
}

export function resolveStripeMethodRates(methodTitle: string, fees?: ProcessorFeeRecord | null): MethodRates {
  return isInPersonMethod(methodTitle)
    ? { fixedFee: numberOr(fees?.inPersonFixedFee, 0.05), percentFee: fractionOr(fees?.inPersonFeePercentageFee, 2.7) }
    : { fixedFee: numberOr(fees?.fixedFee, 0.3), percentFee: fractionOr(fees?.percentageFee, 2.9) };
}

export function getLegacyStripePlatformFee(
  amount: number,
  methodTitle: string,
  context: ReceiptFormattingContext,
): number {
  if (context.useConnectedAccounts === false) {
    const basisPoints = looseBusinessType(context) === 'restaurant' ? context.platformFeeBpsForQualifiedTenant : 0;
    return round2((amount * atLeastZero(basisPoints)) / 10000);
  }
  return round2(amount * 0.01 + (isInPersonMethod(methodTitle) && amount >= 10 ? 0.25 : 0.1));
}

/** What must be charged so that `amount` is left once the given fraction of the charge is taken. */
function grossUp(amount: number, fraction: number): number | undefined {
  return fraction < 1 ? amount / (1 - fraction) : undefined;
}

/** What paying `amount` by this method costs above cash, the platform's fee included. */
export function calculateProcessingFee(
  methodTitle: string,
  amount: number,
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  cashSubtotal: number,
): number {
  if (['', 'Cash On Delivery', 'Cash Payment'].includes(methodTitle)) return 0;
  const { fixedFee, percentFee } = resolveStripeMethodRates(methodTitle, context.stripeProcessingFees);
  const platformFee = getLegacyStripePlatformFee(amount, methodTitle, context);

  const hasCardPrices =
    context.cardPriceConfig?.isCardPriceEnabled && context.businessType?.toLowerCase() === 'restaurant';
  if (!hasCardPrices || cashSubtotal <= 0) {
    const owed = amount + platformFee + fixedFee;
    return round2((grossUp(owed, percentFee) ?? owed) - amount);
  }

  // A card price is a higher price for the goods, so the fee itself is taxed. Tip and discount stay as they are.
  const salesTaxRate = resolveSalesTaxRatePercent(order, context, cashSubtotal);
  const withTax = (subtotal: number) => round2(subtotal + calculateTax(subtotal, salesTaxRate));
  const tipAndDiscount = round2(amount - withTax(cashSubtotal));
  const raised =
    grossUp(
      cashSubtotal + percentFee * tipAndDiscount + platformFee + fixedFee,
      percentFee * (1 + salesTaxRate / 100),
    ) ?? cashSubtotal + platformFee + fixedFee;
  const cardTotal = withTax(round2(Math.max(cashSubtotal, raised))) + tipAndDiscount;
  return round2(atLeastZero(cardTotal - amount));
}

/** The fee that was charged: the payments' own, else the order's. */
export function getReceiptProcessingFee(order: AdminOrderPayload): number {
  const paymentFees = sum((order.orderPaymentModelList ?? []).map((payment) => payment.processingFee ?? 0));
  return paymentFees > 0 ? paymentFees : (order.processingFee ?? 0);
}

/** Where card payers pay card prices, their receipt shows those prices and no fee. */
export function shouldFoldProcessingFeeIntoItems(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  recordedFee: number,
): boolean {
  const paidByCard = (order.orderPaymentModelList ?? []).some(
    ({ paymentType = '' }) => !['cash', 'cash on delivery'].includes(paymentType.toLowerCase()),
  );
  return recordedFee > 0 && order.paid === true && paidByCard && isCardPriceRestaurant(context);
}
