import { supportsTapToPay } from '@brivel/core';
import type { PaymentCapability } from '@brivel/records';
import { roundPlainCurrency } from '@brivel/sale-rules';
import { type ChargeMethod, computeWebChargeTotals } from '../fees';

export const CHARGE_TIP_PRESET_PERCENTS = [10, 15, 20, 25, 30] as const;

export type PaymentOption = Pick<
  PaymentCapability,
  'id' | 'label' | 'rawLabel' | 'supportsCash' | 'supportsCardPresent' | 'supportsManualCard' | 'supportsTapToPay'
>;

export interface PaymentFeeContext {
  readonly enabled: boolean;
  readonly useConnectedAccounts: boolean;
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
  /** 8 is 8 %. */
  readonly taxRatePercent: number | null;
}

/** In dollars. */
export interface PaymentOptionEstimate {
  readonly total: number;
  readonly fee: number;
  readonly isCashOnly: boolean;
}

function feeTypeOf(option: PaymentOption): ChargeMethod['type'] {
  if (option.supportsManualCard) return 'card_manual';
  if (supportsTapToPay(option.supportsTapToPay)) return 'tap_to_pay';
  return option.supportsCardPresent ? 'card_reader' : 'cash';
}

/** What the ticket would come to when paid this way. */
export function estimatePaymentOption(
  option: PaymentOption,
  { subtotal, tip, total }: { readonly subtotal: number; readonly tip: number; readonly total: number },
  fees: PaymentFeeContext | null | undefined,
): PaymentOptionEstimate {
  const type = feeTypeOf(option);
  const isCashOnly = type === 'cash' && option.supportsCash;
  if (type === 'cash' || !fees?.enabled) return { total, fee: 0, isCashOnly };

  const title = option.rawLabel || option.label;
  // As a fraction, since the fee rules would take a percentage of 1 or less for one.
  const taxRatePercent = fees.taxRatePercent === null ? null : fees.taxRatePercent / 100;
  const charge = computeWebChargeTotals({ type, title, legacyTitle: title }, total, fees, {
    subtotal,
    tip,
    taxRatePercent,
  });
  return { total: charge.total, fee: Math.max(0, roundPlainCurrency(charge.total - total)), isCashOnly };
}
