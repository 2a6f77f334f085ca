import { type FailureReport, fileFailureReport } from '@brivel/api';
import { getActiveCashierSession, mobileFailureVersion } from '@brivel/core';
import { device } from '@brivel/device';
import { centsText } from '../money-text';

const QUIET_MS = 300_000;
const MOST_REMEMBERED = 100;

export function createMismatchReporter(file: (report: FailureReport) => void) {
  const reportedAt = new Map<string, number>();

  /** Tells the service that a charge didn't match its order: each mismatch once in five minutes. Never fails. */
  return function reportMobilePaymentMismatch(
    orderId: number | null | undefined,
    quotedCents: number,
    savedCents: number,
    paymentFlow = 'SPLIT',
  ): void {
    const tenant = getActiveCashierSession().tenantName;
    const key = [tenant, orderId, paymentFlow, quotedCents, savedCents].join(':');
    const now = device.clock.now();
    if (now - (reportedAt.get(key) ?? -Infinity) < QUIET_MS) return;
    if (reportedAt.size >= MOST_REMEMBERED) reportedAt.clear();
    reportedAt.set(key, now);

    const subject = paymentFlow === 'SPLIT' ? 'Split payment' : 'Payment';
    const amounts = `quoted ${centsText(quotedCents)}, saved ${centsText(savedCents)}`;
    file({
      orderId,
      tenant,
      source: 'mobile-payment',
      reason: 'PAYMENT_TOTALS_MISMATCH',
      message: `${subject} totals changed for order #${orderId ?? 'unknown'}: ${amounts}.`,
      ...mobileFailureVersion(),
      context: { paymentFlow, quotedCents, savedCents },
    });
  };
}

export const reportMobilePaymentMismatch = createMismatchReporter(fileFailureReport);
