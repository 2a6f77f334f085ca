import { numberOr } from '@brivel/core/values';
import type { ProcessorFeeRecord } from '@brivel/receipts';

/** The store's card rates as the service sends them: dollars, and percentages in percent. */
export interface StripeProcessingFees extends ProcessorFeeRecord {
  readonly platformFee?: unknown;
  readonly platformFeeRules?: unknown;
}

export const DEFAULT_LEGACY_STRIPE_PROCESSING_FEES = {
  fixedFee: 0.3,
  percentageFee: 2.9,
  inPersonFixedFee: 0.05,
  inPersonFeePercentageFee: 2.7,
  platformFee: 5,
  platformFeeRules: [],
} as const satisfies StripeProcessingFees;

export interface StripeMethodRates {
  readonly fixedFee: number;
  /** A fraction below 1. */
  readonly percentFee: number;
}

const DEFAULTS = DEFAULT_LEGACY_STRIPE_PROCESSING_FEES;
const ONLINE_RATE = 0.029;
const IN_PERSON_RATE = 0.027;

export function isCardPresentLabel(label: string): boolean {
  return ['CARD READER', 'STRIPE CARD READER', 'TAP TO PAY'].includes(label.toUpperCase());
}

/** Unlike on a receipt, a setting that can't be used falls back to the dearer online rates. */
function usableRates(fixedFee: unknown, percentage: unknown, unreadableRate: number): StripeMethodRates {
  const percent = Number(percentage);
  const rate = Number.isNaN(percent) ? unreadableRate : percent * 0.01;
  return { fixedFee: numberOr(fixedFee, DEFAULTS.fixedFee), percentFee: rate < 1 ? rate : ONLINE_RATE };
}

export function resolveStripeMethodRates(label: string, fees?: StripeProcessingFees | null): StripeMethodRates {
  if (isCardPresentLabel(label) || label.toUpperCase().includes('TERMINAL')) {
    return usableRates(
      fees?.inPersonFixedFee ?? DEFAULTS.inPersonFixedFee,
      fees?.inPersonFeePercentageFee ?? DEFAULTS.inPersonFeePercentageFee,
      IN_PERSON_RATE,
    );
  }
  return usableRates(fees?.fixedFee ?? DEFAULTS.fixedFee, fees?.percentageFee ?? DEFAULTS.percentageFee, ONLINE_RATE);
}
