import { atLeastZero, isWithin, round2, sum } from '../money/cents';
import {
  calculateCannabisCartTotalPrice,
  calculateCartTotalPrice,
  calculateLineDiscountAmountForGross,
  calculateProductLineGrossTotal,
  orderDetailsForFulfillmentDisplay,
  splitAllocatedLineSubtotal,
} from '../money/line-totals';
import { calculateTax, normalizeTaxRatePercent } from '../money/tax-from-rates';
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { normalizedDeliveryReceiptBreakdown } from '../order/delivery-breakdown';
import { isMedicalSale } from '../order/order-facts';
import { includedCannabisReceiptAmounts, resolveExciseTaxDisplay } from './cannabis-taxes';
import type { ReceiptFormattingContext } from './context';
import { allocateFeeByCostComponents, type LineFeeShares } from './fee-shares';
import { getReceiptProcessingFee, shouldFoldProcessingFeeIntoItems } from './processing-fees';
import { resolveSalesTaxAmount, resolveSalesTaxRatePercent, taxStoredOnDiscountedSubtotal } from './sales-tax';

interface ReceiptTaxes {
  /**
   * - "added": on top of the prices.
   * - "itemised": included in the prices, and backed out of every line and of the subtotal.
   * - "unstated": included in the prices and not shown, as on a medical sale.
   */
  readonly taxForm: 'added' | 'itemised' | 'unstated';
  readonly tax: number;
  readonly salesTaxRate: number;
  readonly exciseTax: number;
  readonly exciseRate?: number;
  readonly subtotal: number;
  /** For each shown line, when itemised. */
  readonly lineTaxes?: readonly number[];
}

/** Every amount of one receipt, worked out once, so that no two lines can disagree. */
export interface ReceiptAmounts extends ReceiptTaxes {
  readonly shownLines: readonly AdminOrderLine[];
  readonly feeShares: readonly LineFeeShares[];
  readonly discount: number;
  /** Already taken off the lines and the subtotal. */
  readonly itemDiscounts: number;
  readonly cashSubtotal: number;
  /** 0 when the fee is folded into the prices. */
  readonly processingFee: number;
  readonly staffTip: number;
  readonly hasDeliveryBreakdown: boolean;
  /** Only from a confirmed breakdown. */
  readonly delivery?: { readonly fee: number; readonly driverTip: number };
  readonly unconfirmed: boolean;
  readonly cashRounding: number;
  readonly preRoundingTotal: number;
  readonly calculatedTotal: number;
}

type TaxBasis = Pick<
  ReceiptAmounts,
  'shownLines' | 'cashSubtotal' | 'discount' | 'processingFee' | 'hasDeliveryBreakdown'
> & {
  readonly foldedFee: number;
};

function itemDiscountsOf(lines: readonly AdminOrderLine[], includeModifiers: boolean): number {
  const discounts = lines
    .filter((line) => splitAllocatedLineSubtotal(line) === null)
    .map((line) =>
      calculateLineDiscountAmountForGross(line, calculateProductLineGrossTotal(line, { includeModifiers })),
    );
  return round2(sum(discounts));
}

function addedSalesTax(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  basis: TaxBasis,
  rate: number,
): number {
  const { preserveStoredTaxOnUnpaidReceipt: keepStored, taxIncluded = false } = context;
  if (keepStored && order.tax !== undefined) return round2(atLeastZero(order.tax));
  // An open order may have changed since its tax was stored.
  const recompute = !order.paid && !keepStored && !taxIncluded && !basis.hasDeliveryBreakdown;
  if (recompute && rate > 0) {
    return taxStoredOnDiscountedSubtotal(order, basis.cashSubtotal, rate) ?? calculateTax(basis.cashSubtotal, rate);
  }
  return resolveSalesTaxAmount(order, context, context.businessType, taxIncluded, basis.cashSubtotal);
}

function taxesInPrices(order: AdminOrderPayload, context: ReceiptFormattingContext, basis: TaxBasis): ReceiptTaxes {
  const { shownLines, cashSubtotal, discount } = basis;
  const storeRate = normalizeTaxRatePercent(context.taxRatePercent);
  const exciseRate = normalizeTaxRatePercent(context.exciseTaxRatePercent);
  if (storeRate === undefined || exciseRate === undefined || isMedicalSale(order)) {
    // Whatever tax there is, the prices hold it: adding one that no line shows would give a total nobody paid.
    return { taxForm: 'unstated', tax: 0, salesTaxRate: 0, exciseTax: 0, subtotal: cashSubtotal };
  }
  const salesTaxRate = order.taxExempt ? 0 : storeRate;
  const included = includedCannabisReceiptAmounts(shownLines, cashSubtotal, discount, salesTaxRate, exciseRate);
  const { salesTax: tax, exciseTax, lineTaxes } = included;
  const subtotal = round2(cashSubtotal - tax - exciseTax);
  return { taxForm: 'itemised', tax, salesTaxRate, exciseTax, exciseRate, subtotal, lineTaxes };
}

function taxesOnPrices(order: AdminOrderPayload, context: ReceiptFormattingContext, basis: TaxBasis): ReceiptTaxes {
  const { cashSubtotal, foldedFee, processingFee, discount } = basis;
  const subtotal = round2(cashSubtotal + foldedFee);
  const salesTaxRate = resolveSalesTaxRatePercent(order, context, cashSubtotal);
  const tax = addedSalesTax(order, context, basis, salesTaxRate);
  const excise = resolveExciseTaxDisplay(
    order,
    context,
    context.taxIncluded ?? false,
    subtotal,
    tax,
    processingFee,
    discount,
  );
  return { taxForm: 'added', tax, salesTaxRate, exciseTax: excise.amount, exciseRate: excise.ratePercent, subtotal };
}

export function receiptAmounts(order: AdminOrderPayload, context: ReceiptFormattingContext): ReceiptAmounts {
  const isCannabis = context.businessType === 'cannabis';
  const lines = order.orderDetailsModelList;
  const shownLines = orderDetailsForFulfillmentDisplay(lines);
  const cashSubtotal = isCannabis ? calculateCannabisCartTotalPrice(lines) : calculateCartTotalPrice(lines);
  const discount = order.discount ?? 0;

  const breakdown = normalizedDeliveryReceiptBreakdown(order.deliveryReceiptBreakdown, order.id);
  const frozen = breakdown?.state === 'CONFIRMED' ? breakdown.receipt : undefined;
  const delivery = frozen && { fee: frozen.deliveryFeeCents / 100, driverTip: frozen.driverTipCents / 100 };
  const staffTip = frozen ? frozen.staffTipCents / 100 : (order.tips ?? 0);

  const recordedFee = atLeastZero(getReceiptProcessingFee(order));
  const foldedFee = shouldFoldProcessingFeeIntoItems(order, context, recordedFee) ? recordedFee : 0;
  const processingFee = recordedFee - foldedFee;

  const basis = {
    shownLines,
    cashSubtotal,
    discount,
    processingFee,
    foldedFee,
    hasDeliveryBreakdown: breakdown !== undefined,
  };
  const taxes =
    isCannabis && context.taxIncluded ? taxesInPrices(order, context, basis) : taxesOnPrices(order, context, basis);

  const roundedPayments = (order.orderPaymentModelList ?? []).filter(
    (payment) => payment.cashRoundingApplied || Math.abs(payment.cashRoundingAmount ?? 0) > 0.0001,
  );
  const cashRounding = round2(sum(roundedPayments.map((payment) => payment.cashRoundingAmount ?? 0)));

  const charges = [
    taxes.subtotal,
    taxes.tax,
    taxes.exciseTax,
    staffTip,
    delivery?.fee ?? 0,
    delivery?.driverTip ?? 0,
    processingFee,
  ];
  const computedTotal = round2(round2(sum(charges) - discount) + cashRounding);
  // Only the service knows all parts of a delivery's total.
  const serviceTotal = frozen ? frozen.totalCents / 100 : (order.totalAmount ?? 0);
  const calculatedTotal = breakdown ? serviceTotal : computedTotal;

  return {
    ...basis,
    ...taxes,
    feeShares: allocateFeeByCostComponents(shownLines, foldedFee),
    itemDiscounts: itemDiscountsOf(shownLines, !isCannabis),
    staffTip,
    delivery,
    unconfirmed: breakdown?.state === 'UNCONFIRMED' || !isWithin(0.01, computedTotal, calculatedTotal),
    cashRounding,
    preRoundingTotal: round2(roundedPayments.at(-1)?.preRoundingAmount || calculatedTotal - cashRounding),
    calculatedTotal,
  };
}
