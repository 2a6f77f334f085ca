import { orderDiscount } from '@brivel/sale-rules';
import { atLeastZero, isWithin, round2, sum } from '../money/cents';
import {
  calculateCartTotalPrice,
  calculateLineDiscountAmountForGross,
  calculateProductLineGrossTotal,
  orderDetailsForFulfillmentDisplay,
  splitAllocatedLineSubtotal,
} from '../money/line-totals';
import { normalizeTaxRatePercent } from '../money/tax-from-rates';
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { normalizedDeliveryReceiptBreakdown } from '../order/delivery-breakdown';
import { isMedicalSale } from '../order/order-facts';
import { hasStoreRates, resolveAddedTaxes } from './added-taxes';
import type { ReceiptFormattingContext } from './context';
import { allocateFeeByCostComponents, type LineFeeShares } from './fee-shares';
import { includedCannabisReceiptAmounts } from './included-taxes';
import { getReceiptProcessingFee, shouldFoldProcessingFeeIntoItems } from './processing-fees';
import { paidAmount } from './tender';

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

interface TaxBasis extends Pick<ReceiptAmounts, 'shownLines' | 'cashSubtotal' | 'discount' | 'processingFee'> {
  readonly foldedFee: number;
}

function itemDiscountsOf(lines: readonly AdminOrderLine[]): number {
  const discounts = lines
    .filter((line) => splitAllocatedLineSubtotal(line) === null)
    .map((line) => calculateLineDiscountAmountForGross(line, calculateProductLineGrossTotal(line)));
  return round2(sum(discounts));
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
  const { cashSubtotal, foldedFee, processingFee } = basis;
  const taxes = resolveAddedTaxes(order, context, { cashSubtotal, fee: foldedFee + processingFee });
  return { taxForm: 'added', ...taxes, subtotal: round2(cashSubtotal + foldedFee) };
}

function amountsAtStatedDiscount(order: AdminOrderPayload, context: ReceiptFormattingContext): ReceiptAmounts {
  const isCannabis = context.businessType === 'cannabis';
  const lines = order.orderDetailsModelList;
  const shownLines = orderDetailsForFulfillmentDisplay(lines);
  const cashSubtotal = calculateCartTotalPrice(lines);

  const breakdown = normalizedDeliveryReceiptBreakdown(order.deliveryReceiptBreakdown, order.id);
  const frozen = breakdown?.state === 'CONFIRMED' ? breakdown.receipt : undefined;
  const delivery = frozen && { fee: frozen.deliveryFeeCents / 100, driverTip: frozen.driverTipCents / 100 };
  const staffTip = frozen ? frozen.staffTipCents / 100 : (order.tips ?? 0);

  const recordedFee = atLeastZero(getReceiptProcessingFee(order));
  const foldedFee = shouldFoldProcessingFeeIntoItems(order, context, recordedFee) ? recordedFee : 0;
  const processingFee = recordedFee - foldedFee;

  const basis = { shownLines, cashSubtotal, discount: order.discount ?? 0, processingFee, foldedFee };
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
  // A reward is stored in full even where it was worth more than the order.
  const discount = Math.min(basis.discount, atLeastZero(round2(sum(charges))));
  const computedTotal = round2(round2(sum(charges) - discount) + cashRounding);
  // Only the service knows all parts of a delivery's total.
  const serviceTotal = frozen ? frozen.totalCents / 100 : (order.totalAmount ?? 0);
  const calculatedTotal = breakdown ? serviceTotal : computedTotal;

  return {
    ...basis,
    ...taxes,
    discount,
    hasDeliveryBreakdown: breakdown !== undefined,
    feeShares: allocateFeeByCostComponents(shownLines, foldedFee),
    itemDiscounts: itemDiscountsOf(shownLines),
    staffTip,
    delivery,
    unconfirmed: breakdown?.state === 'UNCONFIRMED' || !isWithin(0.01, computedTotal, calculatedTotal),
    cashRounding,
    preRoundingTotal: round2(roundedPayments.at(-1)?.preRoundingAmount || calculatedTotal - cashRounding),
    calculatedTotal,
  };
}

export function receiptAmounts(order: AdminOrderPayload, context: ReceiptFormattingContext): ReceiptAmounts {
  const amounts = amountsAtStatedDiscount(order, context);
  const { cashSubtotal, staffTip, cashRounding, taxForm, hasDeliveryBreakdown } = amounts;
  if (order.totalAmount === undefined || hasDeliveryBreakdown) return amounts;

  // A card fee stands beside the total, in the payment only, unless too little was paid for that. One cent may be missing.
  const fee = atLeastZero(getReceiptProcessingFee(order));
  const withFee = round2(order.totalAmount + fee);
  const paid = paidAmount(order);
  const isFeeInTotal = (order.paid || paid === 0) && round2(withFee + cashRounding - paid) > 0.01;
  const totalAmount = isFeeInTotal ? order.totalAmount : withFee;

  // Another discount would come to it too, with a tax rate taken for dollars.
  if (round2(amounts.calculatedTotal - cashRounding) === totalAmount) return amounts;

  function atDiscountFor(taxes: readonly (number | undefined)[]): ReceiptAmounts | undefined {
    const charges = sum([cashSubtotal, staffTip, fee, ...taxes].map(atLeastZero));
    // A reward that was worth more than the goods doesn't pay a tip that was added later: only the total tells.
    const isWorthMore = (order.discount ?? 0) > charges - staffTip - fee;
    const discount = isWorthMore
      ? atLeastZero(round2(charges - totalAmount))
      : orderDiscount({ ...order, totalAmount }, charges);
    const isStated = discount === (order.discount ?? 0);
    const discounted = isStated ? amounts : amountsAtStatedDiscount({ ...order, discount }, context);
    return isWithin(0.01, discounted.calculatedTotal - cashRounding, totalAmount) ? discounted : undefined;
  }

  if (taxForm !== 'added') return atDiscountFor([]) ?? amounts;
  // Taxes that are stored as rates say nothing of a coupon. What they come to does.
  const { tax, exciseTax } = hasStoreRates(order, context, cashSubtotal) ? amounts : order;
  return atDiscountFor([tax, exciseTax]) ?? atDiscountFor([amounts.tax, amounts.exciseTax]) ?? amounts;
}
