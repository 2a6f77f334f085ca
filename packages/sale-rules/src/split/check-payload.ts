import { numberOr } from '@brivel/core/values';
import { computeCartLineSubtotal } from '../cart/line-pricing';
import { roundPlainCurrency, sumOf } from '../money';
import type { SplitSuborder } from './split-by-item';

/** A check on the screen that splits an order by item. */
export interface SplitCheck extends SplitSuborder {
  /** Null until the service has saved the check. */
  id: number | null;
  splitCheckId?: number | null;
  label: string;
  processingFee?: number;
  platformFee?: number;
  /** Of the check's first payment. */
  paymentType?: string;
}

export interface SplitCheckItemPayload {
  orderDetailId: number | null;
  quantity: number;
  allocatedSubtotal: number;
  allocatedTax: number;
  allocatedExciseTax: number;
  allocatedDiscount: number;
  allocatedTip: number;
  allocatedTotal: number;
}

/** One check as the service takes it, in dollars. */
export interface SplitCheckPayload {
  splitMode: 'ITEM' | 'AMOUNT';
  label: string;
  subtotalAmount: number;
  taxAmount: number;
  exciseTaxAmount: number;
  discountAmount: number;
  tipAmount: number;
  processingFeeAmount: number;
  platformFeeAmount: number;
  totalAmount: number;
  items: SplitCheckItemPayload[];
}

/** Shares that add up to the amount. The last takes the rest, so it may be negative: 0.02 over four ends in −0.01. */
export function allocateBySubtotal(weights: readonly number[], amount: number): number[] {
  const whole = roundPlainCurrency(numberOr(amount, 0));
  const totalWeight = roundPlainCurrency(sumOf(weights, (weight) => weight));
  let dealtOut = 0;
  return weights.map((weight, index) => {
    if (index === weights.length - 1) return roundPlainCurrency(whole - dealtOut);
    const share = roundPlainCurrency(totalWeight > 0 ? (weight / totalWeight) * whole : whole / weights.length);
    dealtOut = roundPlainCurrency(dealtOut + share);
    return share;
  });
}

function itemsOf(check: SplitCheck): SplitCheckItemPayload[] {
  const subtotals = check.itemList.map((line) => roundPlainCurrency(computeCartLineSubtotal(line)));
  const amounts = [check.taxAmount, check.exciseTaxAmount, check.tipAmount, check.discountAmount];
  const shares = amounts.map((amount) => allocateBySubtotal(subtotals, amount));
  return check.itemList.map((line, index) => {
    const [subtotal = 0, tax = 0, excise = 0, tip = 0, discount = 0] = [subtotals, ...shares].map((all) => all[index]);
    return {
      orderDetailId: line.originalOrderDetailId ?? null,
      quantity: roundPlainCurrency(line.quantity),
      allocatedSubtotal: subtotal,
      allocatedTax: tax,
      allocatedExciseTax: excise,
      allocatedDiscount: discount,
      allocatedTip: tip,
      allocatedTotal: roundPlainCurrency(subtotal + tax + excise + tip - discount),
    };
  });
}

export function buildSplitCheckPayloadFromSubOrder(check: SplitCheck): SplitCheckPayload {
  return {
    splitMode: 'ITEM',
    label: check.label,
    subtotalAmount: check.subtotal,
    taxAmount: check.taxAmount,
    exciseTaxAmount: check.exciseTaxAmount,
    discountAmount: check.discountAmount,
    tipAmount: check.tipAmount,
    processingFeeAmount: check.processingFee ?? 0,
    platformFeeAmount: check.platformFee ?? 0,
    totalAmount: check.totalAmount,
    items: itemsOf(check),
  };
}

/** Equal for two drafts that the service would store alike. The checks' ids are no part of it. */
export function splitDraftFingerprint(checks: readonly SplitCheck[]): string {
  return JSON.stringify(checks.filter((check) => !check.paid).map(buildSplitCheckPayloadFromSubOrder));
}
