// No caller in the app.
import { isFiniteNumber, statedNumber, trimmedText, withoutAbsent } from '@brivel/core/values';
import { roundPlainCurrency } from '../money';
import type { CheckoutDraft } from './totals';

export type PaymentTotals = Pick<CheckoutDraft, 'total' | 'tax' | 'tip' | 'exciseTax'>;

export interface PaymentCashier {
  cashierId?: number | string | null;
  cashierName?: string | null;
}

export interface CashTender {
  /** The cash handed over. */
  tendered?: number | null;
  /** The change as the cashier entered it. */
  change?: number | null;
}

export interface CardFees {
  processingFee?: number;
  platformFee?: number;
}

/** What the ticket comes to at card prices. */
export interface CardChargeQuote extends CardFees {
  total?: number;
  cardPriceTax?: number;
}

/** A payment as the service takes it, in dollars. It reads the tip and the change under two names each. */
export type PaymentModel = {
  totalAmount: number;
  amount: number;
  paymentType: 'cash' | 'card';
  tips: number;
  tipAmount: number;
  tipSource: 'cash' | 'card';
  tax: number;
  exciseTax: number;
  change?: number;
  changes?: number;
  processingFee?: number;
  platformFee?: number;
  capture?: false;
  cashierId?: number;
  cashierName?: string;
};

function paymentOf(
  paymentType: PaymentModel['paymentType'],
  { total, tax, tip, exciseTax }: PaymentTotals,
  cashier: PaymentCashier | null | undefined,
): PaymentModel {
  return withoutAbsent({
    totalAmount: total,
    amount: total,
    paymentType,
    tips: tip,
    tipAmount: tip,
    tipSource: paymentType,
    tax,
    exciseTax,
    cashierId: statedNumber(cashier?.cashierId) ?? undefined,
    cashierName: trimmedText(cashier?.cashierName) || undefined,
  });
}

export function buildCashPaymentModel(
  draft: PaymentTotals,
  tender?: CashTender | null,
  cashier?: PaymentCashier | null,
): PaymentModel {
  const { tendered, change: enteredChange } = tender ?? {};
  const amount = isFiniteNumber(tendered) ? roundPlainCurrency(Math.max(tendered, draft.total)) : draft.total;
  const change = roundPlainCurrency(Math.max(0, isFiniteNumber(enteredChange) ? enteredChange : amount - draft.total));
  return { ...paymentOf('cash', draft, cashier), amount, change, changes: change };
}

export function buildExistingOrderCardPaymentModel(
  order: PaymentTotals,
  fees?: CardFees | null,
  cashier?: PaymentCashier | null,
): PaymentModel {
  const payment = paymentOf('card', order, cashier);
  if (!fees) return payment;
  const { processingFee, platformFee } = fees;
  return { ...payment, ...withoutAbsent({ processingFee, platformFee }), capture: false };
}

export function buildCardPaymentModel(
  draft: PaymentTotals,
  quote?: CardChargeQuote | null,
  cashier?: PaymentCashier | null,
): PaymentModel {
  const atCardPrices = { ...draft, total: quote?.total ?? draft.total, tax: quote?.cardPriceTax ?? draft.tax };
  return buildExistingOrderCardPaymentModel(atCardPrices, quote, cashier);
}
