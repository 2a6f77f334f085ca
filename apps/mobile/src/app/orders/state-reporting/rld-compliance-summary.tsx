/*
 * Shows how a sale stands with the state: a status badge, the ticket and order number, the totals,
 * and below them the calls made for it. The record arrives as a prop and is only read here, with
 * audit-facts sorting the attempts and finding the ticket. Each attempt becomes an expandable row,
 * and one of them starts open. Without attempts, a pair of empty payload boxes takes their place.
 */
import { dollarText } from '@brivel/payments';
import type { CannabisComplianceStatus } from '@brivel/records';
import { Badge, Row, Stack, Text, type TextVariant, type Tone } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { AuditAttempt, DispensePayloads } from './audit-attempt';
import { inWords, isDispense, latestFirst, ticketOf } from './audit-facts';

function toneOf(status: string): Tone {
  if (status === 'COMPLETE') return 'success';
  // Matches anywhere in the status, so VOID_FAILED gives a warning as FAILED does. Other statuses,
  // such as VOIDED, stay muted. The match is case-sensitive.
  return /UNKNOWN|FAILED|ERROR|REJECTED/.test(status) ? 'warning' : 'muted';
}

/**
 * Raises the first character of each word and leaves the rest alone: "back room" becomes "Back
 * Room".
 */
const capitalized = (text: string) => text.replace(/(?<=^|\s)\S/g, (letter) => letter.toUpperCase());

interface FactProps {
  readonly label: string;
  readonly value: string | number | null | undefined;
  readonly variant: TextVariant;
}

/**
 * Only null and undefined turn into the dash, so a count of 0 is shown as 0. An empty string would
 * show as blank, which is why the caller turns empty texts into null first.
 */
function Fact({ label, value, variant }: FactProps) {
  return (
    <View role="group" aria-label={label} style={styles.fact}>
      <Text variant="caption" tone="muted">
        {label}
      </Text>
      <Text role="none" variant={variant} tabular selectable>
        {value ?? '—'}
      </Text>
    </View>
  );
}

/** How a cannabis sale was reported to the state, with every call that was made for it. */
export function RldComplianceSummary({ compliance }: { readonly compliance: CannabisComplianceStatus }) {
  const { grandTotalAmount: total, roomType } = compliance;
  // An empty status counts as UNKNOWN too, and so gets the warning tone.
  const status = compliance.status || 'UNKNOWN';
  const attempts = latestFirst(compliance);
  // The latest dispense starts open, or the newest attempt when there is no dispense. The rows are
  // compared with it by identity, which works because both come from the same array. With no
  // attempts it is undefined. Rows are keyed by id, so those already mounted keep their open state
  // when newer attempts arrive.
  const opened = attempts.find(isDispense) ?? attempts[0];
  return (
    <Stack gap="md">
      <Row wrap justify="space-between">
        <View>
          <Text variant="eyebrow" tone="muted">
            STATE REPORTING
          </Text>
          <Text variant="heading">NM RLD compliance</Text>
        </View>
        <View accessible role="img" aria-label={`Status: ${inWords(status)}`}>
          <Badge label={inWords(status)} tone={toneOf(status)} />
        </View>
      </Row>
      <Text>
        This section shows the sale information submitted to the State of New Mexico’s{' '}
        <Text bold>Regulation and Licensing Department (RLD)</Text>: the{' '}
        <Text bold>cannabis sold to the customer, total sale amount, and taxes</Text>. The status above shows the
        current reporting outcome.
      </Text>
      <Row align="flex-start">
        <Fact variant="strong" label="Ticket" value={ticketOf(compliance)} />
        <Fact
          variant="strong"
          label="Order number"
          value={compliance.providerOrderNumber || compliance.providerBarcode || null}
        />
      </Row>
      <Row wrap justify="space-between" align="flex-start">
        <Fact variant="heading" label="RLD total" value={total == null ? null : dollarText(total)} />
        <Fact variant="heading" label="Items" value={compliance.totalItems ?? compliance.items?.length} />
        <Fact variant="heading" label="Room" value={roomType ? capitalized(roomType) : null} />
      </Row>
      <Text variant="caption" tone="muted">
        Refunds appear under Transactions. A full refund of all payments also queues a whole-ticket void to RLD. Partial
        refunds return money only; individual-item state voids are not supported by the RLD POS API. Check the audit
        below for the state outcome.
      </Text>
      <Stack gap="sm">
        <Text variant="subheading">Dispense API</Text>
        {attempts.length === 0 && <DispensePayloads />}
        {attempts.map((attempt, position) => (
          <AuditAttempt key={attempt.id ?? `at ${position}`} attempt={attempt} startsOpen={attempt === opened} />
        ))}
      </Stack>
    </Stack>
  );
}

const styles = StyleSheet.create({ fact: { flexGrow: 1, flexShrink: 1 } });
