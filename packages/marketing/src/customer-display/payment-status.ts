/**
 * Turns a payment status into the sentence shown to the customer and tells whether it is final.
 * Both exported functions go through statusOf, which prefers the snapshot's status to the
 * session's and ignores case. Final states are tested first, and an unknown status reads "Review
 * your order".
 */
type Snapshot = { readonly paymentStatus?: string | null } | null | undefined;

const FINAL = new Set(['APPROVED', 'RECEIPT_SENT', 'THANK_YOU']);
const UNDER_WAY = new Map([
  ['READY_FOR_PAYMENT', 'Ready for payment'],
  ['PROCESSING', 'Processing payment'],
  ['DECLINED', 'Payment declined'],
]);

/** The snapshot's status counts even when it is empty. */
function statusOf(snapshot: Snapshot, sessionStatus: string | null | undefined): string {
  return (snapshot?.paymentStatus ?? sessionStatus ?? '').toUpperCase();
}

export function isCustomerDisplayFinal(snapshot: Snapshot, sessionStatus?: string | null): boolean {
  return FINAL.has(statusOf(snapshot, sessionStatus));
}

export function customerDisplayStatus(snapshot: Snapshot, sessionStatus?: string | null): string {
  if (isCustomerDisplayFinal(snapshot, sessionStatus)) return 'Thank you';
  return UNDER_WAY.get(statusOf(snapshot, sessionStatus)) ?? 'Review your order';
}
