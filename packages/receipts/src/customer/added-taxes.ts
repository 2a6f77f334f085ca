// An order's `tax` and `exciseTax` hold an amount on most orders and a rate on some, and an open order may have changed
// since they were stored. Whether they are believed is decided here, and nowhere else.
import { orderTax } from '@brivel/sale-rules';
import { atLeastZero, isWithin, round2, sum } from '../money/cents';
import { calculateProductLineNetTotal } from '../money/line-totals';
import { calculateTax, getExciseTaxAmount, normalizeTaxRatePercent } from '../money/tax-from-rates';
import type { AdminOrderPayload } from '../order/admin-order';
import { isMedicalSale } from '../order/order-facts';
import type { ReceiptFormattingContext } from './context';

export interface AddedTaxes {
  readonly tax: number;
  readonly salesTaxRate: number;
  readonly exciseTax: number;
  readonly exciseRate?: number;
}

export interface TaxedAmounts {
  readonly cashSubtotal: number;
  /** The card fee, whether or not the prices show it. */
  readonly fee: number;
}

/** The register and the receipt may round a half cent to different sides; the register's side is what was asked for. */
const agrees = (amount: number, other: number) => isWithin(0.01, amount, other);

/** As `agrees`, where the service may have rounded the prices per unit: two ounces then miss up to 28 cents of goods. */
const agreesWithGoods = (tax: number, other: number) => isWithin(0.03, tax, other);

/** One that was worked out from a rounded tax is a little off. */
function isSalesTaxRate(tax: number, context: ReceiptFormattingContext, goods: number): boolean {
  const storeRate = normalizeTaxRatePercent(context.taxRatePercent);
  return storeRate !== undefined && tax > 0 && agrees(calculateTax(goods, tax), calculateTax(goods, storeRate));
}

const isExciseRate = (tax: number, context: ReceiptFormattingContext): boolean =>
  tax > 0 && isWithin(0.0001, tax, normalizeTaxRatePercent(context.exciseTaxRatePercent) ?? 0);

/** Whether a tax is stored as the store's rate, in place of dollars. */
export function hasStoreRates(order: AdminOrderPayload, context: ReceiptFormattingContext, goods: number): boolean {
  return isSalesTaxRate(order.tax ?? 0, context, goods) || isExciseRate(order.exciseTax ?? 0, context);
}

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
  return cashSubtotal > 0 ? round2((atLeastZero(orderTax(order, cashSubtotal)) / cashSubtotal) * 100) : 0;
}

/** The taxes on top of the prices. A stored amount stands where a rate or the total bears it out; else it is redone. */
export function resolveAddedTaxes(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  { cashSubtotal, fee }: TaxedAmounts,
): AddedTaxes {
  const { exciseTax: storedExcise = 0, discount = 0, tips = 0, totalAmount } = order;
  const isCannabis = context.businessType === 'cannabis';
  const salesTaxRate = resolveSalesTaxRatePercent(order, context, cashSubtotal);

  const hasStoreRate = normalizeTaxRatePercent(context.taxRatePercent) !== undefined;
  const fromRate = calculateTax(cashSubtotal, salesTaxRate);
  const untaxed = cashSubtotal + fee + tips + atLeastZero(storedExcise) - discount;
  // The total is what the guest owes, also when the tax rate has changed since. A fee may stand beside it.
  const isTotalWith = (tax: number) => [untaxed, untaxed - fee].some((sum) => round2(sum + tax) === totalAmount);
  // On goods for about 100.00, the rate and the dollars are the same number, and only the total tells.
  const isRate = (tax: number) => isSalesTaxRate(tax, context, cashSubtotal);
  const isAtStoreRate = (tax: number) =>
    hasStoreRate &&
    !isRate(tax) &&
    ((tax > 0 && agreesWithGoods(tax, fromRate)) ||
      // A typed total and the penny floor are taxed after their discount; other discounts leave the tax as it was.
      (discount > 0 && agrees(tax, calculateTax(cashSubtotal - discount, salesTaxRate))));
  // Some services leave out a tax of 0. Dollars that the store's rate gives need no total to bear them out.
  const dollars = order.tax !== undefined && isAtStoreRate(order.tax) ? order.tax : orderTax(order, cashSubtotal);
  const storedTax = order.tax === undefined ? (isTotalWith(0) ? 0 : -1) : dollars;
  const isInTotal = isTotalWith(storedTax);
  const isBorneOut = isInTotal || isAtStoreRate(storedTax);
  const storedTaxStands =
    context.preserveStoredTaxOnUnpaidReceipt ||
    (isCannabis && order.paid && !isRate(storedTax)) ||
    (hasStoreRate ? isBorneOut && !context.taxIncluded : !isCannabis || isInTotal);
  const tax = storedTaxStands && storedTax >= 0 ? round2(storedTax) : atLeastZero(fromRate);
  if (!isCannabis) return { tax, salesTaxRate, exciseTax: 0 };

  const storeRate = normalizeTaxRatePercent(context.exciseTaxRatePercent);
  const withExcise = (exciseTax: number, exciseRate = storeRate) => ({ tax, salesTaxRate, exciseTax, exciseRate });
  // What the total leaves for the excise. That is nothing for a sale that was discounted to a few cents.
  const implied = totalAmount === undefined ? NaN : round2(totalAmount + discount - cashSubtotal - fee - tax - tips);
  if (isInTotal || agrees(atLeastZero(storedExcise), implied)) return withExcise(round2(atLeastZero(storedExcise)));

  const cannabisLines = (order.orderDetailsModelList ?? []).filter((line) => line.productCannabisModel);
  const computed = calculateTax(sum(cannabisLines.map((line) => calculateProductLineNetTotal(line))), storeRate ?? 0);
  if (storedExcise <= 0) return withExcise(isMedicalSale(order) ? 0 : computed);
  if (storeRate) {
    const storedIsTheRate = computed > 0 && isExciseRate(storedExcise, context);
    return withExcise(storedIsTheRate ? computed : round2(storedExcise));
  }
  const atStoredRate = getExciseTaxAmount(order, false);
  return atStoredRate > 0 ? withExcise(atStoredRate, storedExcise) : withExcise(round2(storedExcise));
}
