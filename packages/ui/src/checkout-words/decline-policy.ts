import {
  ADVICE,
  STRIPE_DECLINE_POLICIES,
  STRIPE_RADAR_BLOCK_POLICY,
  STRIPE_UNKNOWN_DECLINE_POLICY,
  type StripeDeclinePolicy,
} from './decline-table';

export interface StripeDeclineOptions {
  readonly radarBlocked?: boolean;
  /** What the card's issuer advises. */
  readonly adviceCode?: string | null;
}

const normalized = (code: string | null | undefined) => (code ?? '').trim().toLowerCase();

// The code comes from outside, and "constructor" is a name too.
const rowOf = (code: string) => (Object.hasOwn(STRIPE_DECLINE_POLICIES, code) ? STRIPE_DECLINE_POLICIES[code] : null);

/** Takes the code exactly as it was received. */
export function isKnownStripeDeclineCode(code: string | null | undefined): boolean {
  return Boolean(rowOf(code ?? ''));
}

/** What the cashier is told about a declined card, and whether trying it again makes sense. */
export function stripeDeclinePolicy(
  declineCode: string | null | undefined,
  { radarBlocked, adviceCode }: StripeDeclineOptions = {},
): StripeDeclinePolicy {
  if (radarBlocked) return STRIPE_RADAR_BLOCK_POLICY;
  const base = rowOf(normalized(declineCode)) ?? STRIPE_UNKNOWN_DECLINE_POLICY;
  if (base.sensitive) return base;
  switch (normalized(adviceCode)) {
    case 'do_not_try_again':
      return { ...base, isSoft: false, suggestedAction: ADVICE.anotherCard, logLevel: 'warn' };
    case 'try_again_later':
      return { ...base, isSoft: true, suggestedAction: ADVICE.retry };
    case 'confirm_card_data':
      return { ...base, isSoft: true, suggestedAction: ADVICE.confirmDetails };
    default:
      return base;
  }
}
