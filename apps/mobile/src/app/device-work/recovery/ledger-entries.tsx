/*
 * Renders the device's record of card and cash payments, one entry for each row. Card entries only
 * inform: the state picks the advice and the tone. Cash entries can also ask for a decision, which
 * goes to the recovery flow as collected or not collected.
 */
import { isCannabisBusinessType } from '@brivel/core';
import type { NativeCardRow, NativeCashSummary } from '@brivel/offline';
import { Button, Row, space, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { isUnconfirmed, type OfRecovery } from './recovery-flow';
import { WorkEntry } from './work-entry';

/**
 * Amounts are held in cents: 1250 becomes "12.50" and 5 becomes "0.05".
 */
const amountText = (cents: number) => (cents / 100).toFixed(2);

/**
 * The named states come first, so the row's error can't replace their advice. For other states the
 * error is shown if there is one.
 */
function cardAdvice({ state, error }: NativeCardRow): string {
  if (state === 'COLLECTING') {
    return 'Collection outcome is unresolved. Do not charge again. Review the original reader and Stripe dashboard.';
  }
  if (state === 'DECLINED')
    return `Stripe declined this card when it was uploaded, so its sale is not paid. ${error ?? ''}`;
  if (state === 'STORED') return 'Accepted by Stripe offline storage; awaiting forwarding.';
  // With `||` an empty error text also falls back to the waiting message.
  return error || 'Awaiting verified server recording.';
}

export function CardEntry({ row }: { readonly row: NativeCardRow }) {
  const { intent, state, paymentIntentId } = row;
  // These two states turn both the entry and its advice red; the others stay in the quieter tones.
  const needsPerson = state === 'COLLECTING' || state === 'DECLINED';
  return (
    <WorkEntry
      icon="card"
      tone={needsPerson ? 'danger' : 'muted'}
      title={`Card ${intent.currency} ${amountText(intent.amountCents)} · ${state}`}
    >
      <Text variant="caption" tone="muted" selectable>
        {paymentIntentId ? `${intent.id} · ${paymentIntentId}` : intent.id}
      </Text>
      <Text tone={needsPerson ? 'danger' : 'default'}>{cardAdvice(row)}</Text>
    </WorkEntry>
  );
}

export function CashEntry({ flow, row }: OfRecovery & { readonly row: NativeCashSummary }) {
  const { localId, clientSaleId, amountCents, complianceStatus, businessType, error } = row;
  // Governs the icon, the tone, the wording and whether the two buttons appear, so they can't
  // disagree.
  const needsReview = isUnconfirmed(row);
  const cash = needsReview ? 'Cash confirmation requires review' : 'Cash collected';
  // A recorded compliance status wins. Only when it is null or undefined does the business type
  // choose between the two pending texts.
  const upload = complianceStatus ?? (isCannabisBusinessType(businessType) ? 'RLD pending' : 'Upload pending');
  return (
    <WorkEntry
      icon={needsReview ? 'warning' : 'cash'}
      tone={needsReview ? 'warning' : 'muted'}
      title={`Local order ${localId} · ${amountText(amountCents)}`}
    >
      <Text tone={needsReview ? 'default' : 'muted'}>{`${cash} · ${upload}`}</Text>
      {error ? <Text tone="danger">{error}</Text> : null}
      {needsReview && (
        <Row wrap style={styles.choices}>
          <Button
            label="Confirm cash was collected"
            variant="secondary"
            onPress={() => void flow.reviewCash(clientSaleId, 'COLLECTED')}
            style={styles.choice}
          />
          <Button
            label="Confirm no cash was collected"
            variant="secondary"
            onPress={() => void flow.reviewCash(clientSaleId, 'NOT_COLLECTED')}
            style={styles.choice}
          />
        </Row>
      )}
    </WorkEntry>
  );
}

/**
 * Both buttons grow, so they fill the row whether they share a line or wrap.
 */
const styles = StyleSheet.create({ choices: { paddingTop: space.xs }, choice: { flexGrow: 1 } });
