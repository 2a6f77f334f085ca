import { asRecord, type UnknownRecord } from '@brivel/core/values';

const KINDS = ['declined', 'reader_error', 'payment_error'] as const;

/** Whatever went wrong with a card, in the one form in which it is shown and logged. */
export interface StripePaymentIssue {
  readonly kind: (typeof KINDS)[number];
  readonly title: string;
  readonly message: string;
  readonly detail: string | null;
  /** What the cashier does now. */
  readonly advice: string | null;

  readonly code: string | null;
  readonly declineCode: string | null;
  readonly adviceCode: string | null;
  readonly networkDeclineCode: string | null;
  readonly networkAdviceCode: string | null;
  readonly outcome: UnknownRecord | null;

  // Of declines only.
  readonly isSoft: boolean | null;
  readonly suggestedAction: string | null;
  readonly logLevel: 'info' | 'warn' | null;

  readonly stackTrace: string | null;
  readonly nativeErrorCode: string | null;
  readonly underlyingError: { readonly code: string | null; readonly message: string | null } | null;

  readonly paymentIntentId: string | null;
  readonly paymentIntentStatus: string | null;
  readonly amountCents: number | null;
  /** Upper case. */
  readonly currency: string | null;
  readonly cardBrand: string | null;
  readonly cardFunding: string | null;
  readonly cardLast4: string | null;
  readonly cardholderName: string | null;
  readonly readMethod: string | null;

  /** The failure as it came. It may hold secrets, so it is never logged or sent. */
  readonly raw: unknown;
}

export function isStripePaymentIssue(value: unknown): value is StripePaymentIssue {
  const { kind, title, message } = asRecord(value);
  return KINDS.some((known) => known === kind) && typeof title === 'string' && typeof message === 'string';
}

/** The first candidate that is a text with more than blanks, trimmed. */
export function firstText(...candidates: readonly unknown[]): string | null {
  return candidates.map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean) ?? null;
}

export function paymentIntentIdFromClientSecret(clientSecret: string | null | undefined): string | null {
  const [id] = clientSecret?.split('_secret_') ?? [];
  return id?.startsWith('pi_') ? id : null;
}

/** The issue with a trace of this place, unless it has one. */
export function withStackTrace(issue: StripePaymentIssue, source: string, label: string): StripePaymentIssue {
  if (issue.stackTrace) return issue;
  return { ...issue, stackTrace: new Error(`[Stripe Terminal] ${source}: ${label}`).stack ?? null };
}
