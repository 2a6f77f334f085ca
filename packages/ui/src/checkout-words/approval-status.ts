/**
 * Turns a raw approval status into one of four known ones, ignoring case, so that callers compare
 * against a closed set.
 */
const STATUSES = ['PENDING', 'APPROVED', 'DENIED', 'NOT_REQUESTED'] as const;

/** Whether a business may process cards. */
export type StripeApprovalStatus = (typeof STATUSES)[number];

export function normalizeStripeApprovalStatus(status: string | null | undefined): StripeApprovalStatus {
  // Null, unknown and space-padded texts all become NOT_REQUESTED, which never counts as approved.
  return STATUSES.find((known) => known === status?.toUpperCase()) ?? 'NOT_REQUESTED';
}

/** No caller in the app. */
export function isStripeConnectApproved(
  account: { readonly stripeApprovalStatus?: string | null } | null | undefined,
): boolean {
  return normalizeStripeApprovalStatus(account?.stripeApprovalStatus) === 'APPROVED';
}
