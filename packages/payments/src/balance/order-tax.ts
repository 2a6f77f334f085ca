// No caller in the app.
import { isCannabisBusinessType } from '@brivel/core/rules';
import { numberOr } from '@brivel/core/values';
import { type CheckoutDraft, notBelowZero, roundPlainCurrency } from '@brivel/sale-rules';

type Amount = number | null | undefined;

interface OrderTaxFacts {
  readonly subtotal: number;
  readonly tip?: number;
  readonly tax: Amount;
  /** A fraction. */
  readonly configuredTaxRate?: Amount;
  readonly taxIncluded?: boolean;
}

export interface OrderTaxInput extends OrderTaxFacts {
  readonly calculateWhenZero?: boolean;
  readonly medicalGuest?: boolean;
  readonly taxExempt?: boolean;
}

export interface OrderTotalInput extends OrderTaxFacts {
  readonly discount?: number;
  readonly exciseTax?: number;
  readonly calculateTaxWhenZero?: boolean;
}

export interface CannabisSalesTaxFacts {
  readonly basicInfo?: { readonly businessType?: string | null } | null;
  readonly medicalGuest?: boolean | null;
  /** A fraction, or a percentage when above 1. */
  readonly taxRate?: number | string | null;
}

const SAME_RATE = 0.0001;

const asFraction = (rate: number) => (rate > 1 ? rate / 100 : rate);
const taxOn = (subtotal: number, tip: number, rate: number) => roundPlainCurrency(Math.max(0, subtotal + tip) * rate);

export function resolveOrderTaxAmount(input: OrderTaxInput): number {
  const { subtotal, tip = 0 } = input;
  const stored = notBelowZero(input.tax);
  if (input.taxIncluded) return roundPlainCurrency(stored);

  const rate = notBelowZero(input.configuredTaxRate);
  if (stored > 0) {
    // Some orders hold the store's rate where the amount belongs: 7.875 is then 7.875 %.
    const isRate = rate > 0 && Math.abs(asFraction(stored) - rate) <= SAME_RATE;
    return isRate ? taxOn(subtotal, tip, rate) : roundPlainCurrency(stored);
  }
  return input.calculateWhenZero && !input.medicalGuest && !input.taxExempt ? taxOn(subtotal, tip, rate) : 0;
}

export function resolveOrderTotalAmount(input: OrderTotalInput): number {
  const { subtotal, discount = 0, tip = 0, exciseTax = 0, configuredTaxRate, taxIncluded } = input;
  const calculateWhenZero = input.calculateTaxWhenZero;
  const tax = resolveOrderTaxAmount({
    subtotal,
    tip,
    tax: input.tax,
    configuredTaxRate,
    calculateWhenZero,
    taxIncluded,
  });
  return roundPlainCurrency(Math.max(0, subtotal - discount + tip + tax + exciseTax));
}

export function orderTotalWithUpdatedTip(total: number, oldTip: number, newTip: number): number {
  return roundPlainCurrency(Math.max(0, total - oldTip + newTip));
}

export function shouldForceCannabisSalesTax({ basicInfo, medicalGuest, taxRate }: CannabisSalesTaxFacts): boolean {
  return isCannabisBusinessType(basicInfo?.businessType) && !medicalGuest && numberOr(taxRate, 0) > 0;
}

type TaxableDraft = Pick<CheckoutDraft, 'subtotal' | 'tip' | 'tax' | 'total'> & {
  readonly taxExempt?: boolean;
  readonly taxInclusiveNetSubtotal?: number | null;
};

/** An adult-use sale always bears sales tax: a draft that lacks it gets it. Any other comes back as it is. */
export function reconcileCannabisSalesTaxDraft<Draft extends TaxableDraft>(
  input: CannabisSalesTaxFacts & { readonly draft: Draft; readonly taxIncluded?: boolean },
): Draft {
  const { draft } = input;
  const isSettled = input.taxIncluded || draft.taxInclusiveNetSubtotal != null || draft.taxExempt || draft.tax > 0;
  if (isSettled || !shouldForceCannabisSalesTax(input)) return draft;
  const tax = taxOn(draft.subtotal, draft.tip, asFraction(Number(input.taxRate)));
  return tax > 0 ? { ...draft, tax, total: roundPlainCurrency(draft.total + tax) } : draft;
}
