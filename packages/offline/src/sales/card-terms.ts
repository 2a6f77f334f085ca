import type { OfflineCardFeePolicy, OfflineGrant } from '@brivel/api';
import type { NativeCardRow } from '../ledgers';
import type { OfflineCardPolicyRecord } from '../preparation';

// A stored card can still be declined when it is forwarded. These cap the shop's loss, whatever a policy allows.
const MOST_PER_SALE_CENTS = 10_000;
const MOST_ON_DEVICE_CENTS = 100_000;

export function policyAllows(record: OfflineCardPolicyRecord, amountCents: number, currency: string, now: number) {
  const { policy, preparedAt } = record;
  return (
    policy.offlineEnabled &&
    policy.effectiveFrom <= now &&
    policy.expiresAt > now &&
    now - preparedAt <= policy.maxOfflineAgeMs &&
    policy.currency.toUpperCase() === currency &&
    amountCents <= Math.min(policy.maxOfflineAmountCents, MOST_PER_SALE_CENTS)
  );
}

export function requireFeeTerms({ offlineCardFeePolicy: terms }: OfflineGrant, amountCents: number) {
  if (terms?.policyVersion && amountCents <= terms.maxOfflineAmountCents) return terms;
  throw new Error(
    'This offline authorization does not contain current Stripe fee terms. Prepare the register online again.',
  );
}

/** At 100 basis points, with 10 fixed below 1,000 cents and 25 from there: 999 cents cost 20, and 1,000 cost 35. */
export function applicationFeeOf(terms: OfflineCardFeePolicy, amountCents: number): number {
  if (!terms.applicationFeeRequired) return 0;
  const fixed = amountCents < terms.smallOrderThresholdCents ? terms.smallFixedCents : terms.largeFixedCents;
  const fee = Math.round((amountCents * terms.platformFeeBps) / 10_000) + fixed + terms.surchargeCents;
  if (!Number.isSafeInteger(fee) || fee < 0 || fee > amountCents) throw new Error('Invalid prepared Stripe fee terms.');
  return fee;
}

/** `unforwarded` are the rows that are being collected or are stored on the reader. */
export function assertRoomForCard(unforwarded: readonly NativeCardRow[], amountCents: number): void {
  if (unforwarded.some(({ state }) => state === 'COLLECTING')) {
    throw new Error('A previous card collection has an unresolved outcome. Review device work before another charge.');
  }
  if (unforwarded.reduce((sum, { intent }) => sum + intent.amountCents, amountCents) > MOST_ON_DEVICE_CENTS) {
    throw new Error('The device offline card exposure limit is reached. Reconnect before another card sale.');
  }
}
