/*
 * Draws one recorded call to the state's system as a row that expands and collapses. The header
 * shows the operation, time and status, read from the record with the helpers in audit-facts. Once
 * open, the row adds the error message, if there is one, and for a dispense the two payloads as
 * formatted text. The payload pair can also be drawn with no attempt at all, and both boxes then
 * carry their placeholder. Each row keeps its own open state, so rows open and close
 * independently.
 */
import { cannabisCheckoutStatusMessage } from '@brivel/api';
import type { CannabisComplianceAttempt } from '@brivel/records';
import { makeStyles, sizes, space, Stack, Text, Touchable } from '@brivel/ui';
import { useState } from 'react';
import { View } from 'react-native';
import { attemptTime, formatApiPayload, inWords, isDispense } from './audit-facts';

function ApiPayload({ title, payload }: { readonly title: string; readonly payload: unknown }) {
  const styles = useStyles();
  // Null means nothing to show, and it switches the tone, the selection and the font below along
  // with the placeholder. An empty object still counts as a payload and prints as "{}".
  const text = formatApiPayload(payload);
  return (
    <View role="group" aria-label={title} style={styles.payload}>
      <Text variant="eyebrow" tone="muted" style={styles.strip}>
        {title}
      </Text>
      <Text
        variant="caption"
        tone={text ? 'default' : 'muted'}
        selectable={text !== null}
        style={[styles.text, text ? styles.code : styles.missing]}
      >
        {text ?? 'Payload unavailable'}
      </Text>
    </View>
  );
}

export function DispensePayloads({ attempt }: { readonly attempt?: CannabisComplianceAttempt }) {
  return (
    <>
      <ApiPayload title="Dispense API request" payload={attempt?.requestPayload} />
      <ApiPayload title="Dispense API response" payload={attempt?.responsePayload} />
    </>
  );
}

interface AuditAttemptProps {
  readonly attempt: CannabisComplianceAttempt;
  /**
   * Read on the first render only, as the initial value of isOpen. Changing it later neither opens
   * nor closes a mounted row.
   */
  readonly startsOpen: boolean;
}

/** One call to the state's system. */
export function AuditAttempt({ attempt, startsOpen }: AuditAttemptProps) {
  const styles = useStyles();
  const [isOpen, setOpen] = useState(startsOpen);
  // The status may be absent, so it becomes an empty string before inWords, which calls a string
  // method on it.
  const { operation, status, errorMessage } = attempt;
  return (
    <Stack gap="sm" style={styles.attempt}>
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.toggle}>
        <Text variant="subheading" role="none" tone="primary" align="center" style={styles.sign}>
          {isOpen ? '−' : '+'}
        </Text>
        <Stack gap="none" grow>
          <Text variant="strong">{operation || 'RLD request'}</Text>
          <Text variant="caption" tone="muted">
            {attemptTime(attempt)}
          </Text>
        </Stack>
        <Text variant="label" tone="muted">
          {inWords(status ?? '')}
        </Text>
      </Touchable>
      {isOpen && errorMessage ? (
        <Text tone="warning">{cannabisCheckoutStatusMessage(status, errorMessage)}</Text>
      ) : null}
      {isOpen && isDispense(attempt) && <DispensePayloads attempt={attempt} />}
    </Stack>
  );
}

/**
 * The code and missing styles are alternatives, picked by whether there is text. The hidden
 * overflow on payload clips the title strip's background to the rounded corners.
 */
const useStyles = makeStyles((theme) => ({
  attempt: { borderTopWidth: 1, borderTopColor: theme.borderLight, paddingTop: space.sm },
  toggle: { minHeight: sizes.touch, flexDirection: 'row', alignItems: 'center', gap: space.sm, borderRadius: 8 },
  sign: { width: space.xl },
  payload: { borderRadius: 12, borderWidth: 1, borderColor: theme.borderLight, overflow: 'hidden' },
  strip: {
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    backgroundColor: theme.surfaceAlt,
    textTransform: 'uppercase',
  },
  text: { padding: space.md },
  code: { fontFamily: 'monospace' },
  missing: { fontStyle: 'italic' },
}));
