import { stripeDeclineRows, type StripePaymentIssue } from '@brivel/payments';
import { AmountRow, Notice, Text } from '@brivel/ui';
import { AmountBox } from '../amount-box';

interface DeclineProps {
  readonly issue: StripePaymentIssue;
  /** The amount that was to be charged, for an issue that names none. */
  readonly fallbackCents?: number | null;
}

export function StripeDeclineDetails({ issue, fallbackCents }: DeclineProps) {
  return (
    <AmountBox label="Declined payment details">
      <Text variant="strong">No payment was taken.</Text>
      {stripeDeclineRows(issue, fallbackCents).map((row) => (
        <AmountRow key={row.label} {...row} />
      ))}
    </AmountBox>
  );
}

/** What happened, to which card, and what the cashier does now. */
export function DeclinePanel({ issue, fallbackCents }: DeclineProps) {
  return (
    <>
      <Notice kind="error" title="Payment declined" message={issue.message} />
      <StripeDeclineDetails issue={issue} fallbackCents={fallbackCents} />
      {issue.detail ? <Text tone="muted">{issue.detail}</Text> : null}
      {issue.advice ? <Text variant="strong">{issue.advice}</Text> : null}
    </>
  );
}
