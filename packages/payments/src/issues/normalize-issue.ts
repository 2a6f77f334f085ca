import { isKnownStripeDeclineCode, stripeDeclinePolicy } from '@brivel/ui/messages';
import { type FailureFacts, readFailureFacts } from './failure-facts';
import { isStripePaymentIssue, paymentIntentIdFromClientSecret, type StripePaymentIssue } from './payment-issue';

export interface PaymentIssueOptions {
  readonly fallbackMessage: string;
  readonly clientSecret?: string | null;
  readonly paymentIntent?: unknown;
}

const DECLINING_SDK_CODES = new Set<string | null>(['DECLINED_BY_STRIPE_API', 'DECLINED_BY_READER']);
const RISK_REASONS = new Set<string | null>(['highest_risk_level', 'low_probability_of_authorization']);

/** After one of these the intent still lacks a card, though none was refused. */
const INTERRUPTED_SDK_CODES = new Set<string | null>([
  'CANCELED',
  'CANCELLED',
  'CANCELED_BY_USER',
  'CANCELLED_BY_USER',
  'PROCESSING_LOST',
  'READER_DISCONNECTED',
  'NOT_CONNECTED_TO_READER',
  'COMMAND_DISALLOWED',
]);

const ADVICE_BY_CODE = new Map<string | null, string>([
  ['try_again_later', 'Please try another card. Retrying this same card may not succeed right now.'],
  ['do_not_try_again', 'Please ask the customer for a different payment method.'],
  ['confirm_card_data', 'Please confirm the card details or try another card.'],
]);

function wasCardRefused({ sdkCode, errorType, carried }: FailureFacts): boolean {
  if (DECLINING_SDK_CODES.has(sdkCode) || carried.code === 'card_declined') return true;
  const lacksCard = errorType === 'card_error' || carried.paymentIntentStatus === 'requires_payment_method';
  return lacksCard && !INTERRUPTED_SDK_CODES.has(sdkCode);
}

function isReaderError({ sdkCode, carried }: FailureFacts): boolean {
  return /\bread(er)?\b/i.test(sdkCode ?? '') || sdkCode === 'READER_DISCONNECTED' || /reader/.test(carried.code ?? '');
}

function technicalDetail({ sdkCode, carried: { code, paymentIntentStatus } }: FailureFacts): string | null {
  const parts = [
    sdkCode && `Terminal SDK: ${sdkCode}`,
    code && code !== sdkCode && `Stripe: ${code}`,
    paymentIntentStatus && `Payment status: ${paymentIntentStatus}`,
  ];
  return parts.filter(Boolean).join(' | ') || null;
}

/** Never fails. An issue comes back as it is, so that the first one to classify a failure decides. */
export function normalizeStripePaymentIssue(raw: unknown, options: PaymentIssueOptions): StripePaymentIssue {
  if (isStripePaymentIssue(raw)) return raw;
  const facts = readFailureFacts(raw, options.paymentIntent);
  const { carried, outcomeReason } = facts;
  const declineCode = facts.declineCode ?? [carried.code, outcomeReason].find(isKnownStripeDeclineCode) ?? null;
  const radarBlocked =
    facts.outcomeType === 'blocked' || facts.riskLevel === 'highest' || RISK_REASONS.has(outcomeReason);
  const paymentIntentId = facts.paymentIntentId ?? paymentIntentIdFromClientSecret(options.clientSecret);
  const basis = { ...carried, declineCode, paymentIntentId, raw };

  if (declineCode || radarBlocked || wasCardRefused(facts)) {
    const policy = stripeDeclinePolicy(declineCode, { radarBlocked, adviceCode: carried.adviceCode });
    const { userMessage: message, suggestedAction, isSoft, logLevel } = policy;
    const words = { title: 'Payment Declined', message, detail: facts.detail, advice: suggestedAction };
    return { ...basis, ...words, kind: 'declined', isSoft, suggestedAction, logLevel };
  }
  return {
    ...basis,
    kind: isReaderError(facts) ? 'reader_error' : 'payment_error',
    title: 'Payment Failed',
    message: facts.message ?? options.fallbackMessage,
    detail: facts.detail ?? technicalDetail(facts),
    advice: ADVICE_BY_CODE.get(carried.adviceCode) ?? null,
    isSoft: null,
    suggestedAction: null,
    logLevel: null,
  };
}
