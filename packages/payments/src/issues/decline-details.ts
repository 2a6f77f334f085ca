import { centsText } from '../money-text';
import type { StripePaymentIssue } from './payment-issue';

type Cents = number | null | undefined;

function amountText({ amountCents, currency }: StripePaymentIssue, fallbackCents: Cents): string | null {
  const cents = amountCents ?? fallbackCents;
  return cents == null ? null : `${(currency ?? 'USD').toUpperCase()} ${centsText(cents)}`;
}

function cardText({ cardBrand, cardFunding, cardLast4 }: StripePaymentIssue): string {
  const card = [cardBrand, cardFunding].filter(Boolean).join(' ') || 'Card';
  return cardLast4 ? `${card} ending ${cardLast4}` : card;
}

/** What is known of the attempt that was declined. `fallbackCents` is the amount that was to be charged. */
export function stripeDeclineRows(
  issue: StripePaymentIssue,
  fallbackCents?: Cents,
): { label: string; value: string }[] {
  const rows = {
    Attempted: amountText(issue, fallbackCents),
    Card: cardText(issue),
    Read: issue.readMethod,
    Name: issue.cardholderName,
  };
  return Object.entries(rows).flatMap(([label, value]) => (value ? [{ label, value }] : []));
}

/** "USD $12.50 - Visa Credit ending 4242". */
export function stripeDeclineAttemptLabel(issue: StripePaymentIssue, fallbackCents?: Cents): string {
  return [amountText(issue, fallbackCents), cardText(issue), issue.detail].filter(Boolean).join(' - ');
}
