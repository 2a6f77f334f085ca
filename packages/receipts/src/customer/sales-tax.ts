import { atLeastZero, isWithin, round2 } from '../money/cents';
import { calculateTax, getTaxAmount, normalizeTaxRatePercent } from '../money/tax-from-rates';
import type { AdminOrderPayload } from '../order/admin-order';
import { isMedicalSale } from '../order/order-facts';
import type { ReceiptFormattingContext } from './context';

/** The register charged no sales tax, so the store's rate must not put one on the receipt. */
function isUntaxed(order: AdminOrderPayload, context: ReceiptFormattingContext): boolean {
  const isExempt = order.taxExempt === true || (context.businessType === 'cannabis' && isMedicalSale(order));
  return isExempt && (order.tax ?? 0) <= 0;
}

export function resolveSalesTaxRatePercent(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  cashSubtotal = 0,
): number {
  if (isUntaxed(order, context)) return 0;
  const storeRate = normalizeTaxRatePercent(context.taxRatePercent);
  if (storeRate !== undefined) return storeRate;
  if (context.businessType === 'cannabis') return order.tax ?? 0;
  return cashSubtotal > 0 ? round2((atLeastZero(order.tax) / cashSubtotal) * 100) : 0;
}

/**
 * The stored tax, when it is the tax on the discounted subtotal. A "total including tax" discount is taxed so; other
 * discounts leave the tax on the whole subtotal.
 */
export function taxStoredOnDiscountedSubtotal(
  order: AdminOrderPayload,
  cashSubtotal: number,
  ratePercent: number,
): number | undefined {
  const { tax, discount = 0 } = order;
  if (tax === undefined || discount <= 0) return undefined;
  return isWithin(0.01, tax, calculateTax(cashSubtotal - discount, ratePercent)) ? round2(tax) : undefined;
}

/** The order's `tax` may be an amount or a rate; it is believed as an amount where the store's rate bears it out. */
export function resolveSalesTaxAmount(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  businessType: string | null | undefined,
  taxIncluded: boolean,
  cashSubtotal: number,
): number {
  if (isUntaxed(order, context)) return 0;
  const stored = order.tax;
  const isCannabis = businessType === 'cannabis';
  if (isCannabis && order.paid && stored !== undefined) return atLeastZero(stored);

  const rate = normalizeTaxRatePercent(context.taxRatePercent);
  if (rate === undefined) {
    const isAmount = !isCannabis && stored !== undefined && stored >= 0;
    return isAmount ? round2(stored) : getTaxAmount(order, businessType, taxIncluded);
  }

  const computed = calculateTax(cashSubtotal, rate);
  if (taxIncluded || stored === undefined || stored < 0) return computed;
  if (stored > 0 && isWithin(0.01, stored, computed)) return round2(stored);
  return taxStoredOnDiscountedSubtotal(order, cashSubtotal, rate) ?? computed;
}
