/*
 * Draws the choices of an employee at the register: opening the POS, taking or ending a break, and
 * clocking out. WorkdayStep picks the list of choices or the break view by state.view, and every
 * press goes to the gate, whose new state comes back as props. Both views lead with MainAction,
 * which holds the keyboard's focus. BreakLines stands apart and describes a running break.
 */
import type { TimeClockStatus } from '@brivel/api';
import { Button, makeStyles, space, Stack, Text } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { NativeBreakStatusLabel } from '../breaks/break-status-label';
import { isOnBreak, runningBreak } from '../time-clock/sessions';
import { formatMoment } from '../time-clock/time-texts';
import type { StepProps } from './step-props';

export function BreakLines({ status }: { readonly status: TimeClockStatus | null }) {
  const styles = useStyles();
  if (!status || !isOnBreak(status.activeSession)) return null;
  // Without a running break the empty object keeps the destructuring from failing: the label gets
  // no start and the planned return is left out.
  const { startAt, plannedEndAt } = runningBreak(status.activeSession) ?? {};
  return (
    <Stack gap="xs" style={styles.onBreak}>
      <NativeBreakStatusLabel startAt={startAt} />
      {plannedEndAt ? (
        <Text>{`Planned return: ${formatMoment(plannedEndAt, status.timezone)}. You can end your break early. It won’t end automatically.`}</Text>
      ) : null}
    </Stack>
  );
}

/** It takes the keyboard's focus whenever it can be pressed again, so that Enter leads on. */
function MainAction(props: { readonly label: string; readonly disabled: boolean; readonly onPress: () => void }) {
  const button = useRef<View>(null);
  // Runs when the button appears and when disabled changes, so the focus returns once busy ends. A
  // new label alone doesn't move it.
  useEffect(() => {
    if (!props.disabled) button.current?.focus();
  }, [props.disabled]);
  return <Button large ref={button} {...props} />;
}

export function WorkdayStep(props: StepProps) {
  return props.state.view === 'break' ? <BreakView {...props} /> : <Choices {...props} />;
}

function Choices({ gate, state: { status, feature, busy } }: StepProps) {
  const session = status?.activeSession;
  // With the time clock on, opening the POS waits for its status. With any other loaded setting
  // the status isn't needed, and the break and clock-out buttons are left out.
  const hasTimeClock = feature === 'on';
  return (
    <Stack gap="sm">
      {isOnBreak(session) && <Text>You’re on break. End your break before opening POS.</Text>}
      <MainAction
        label="Open POS"
        disabled={busy || !feature || (hasTimeClock && !status)}
        onPress={() => void gate.action('open')}
      />
      {hasTimeClock && (
        <Button
          variant="secondary"
          icon="coffee"
          label={isOnBreak(session) ? 'End break' : 'Go on break'}
          disabled={busy}
          onPress={() => void gate.action('break')}
        />
      )}
      {hasTimeClock && session && (
        <Button
          variant="danger"
          icon="clock"
          label="Clock out & finish shift"
          disabled={busy}
          onPress={() => void gate.action('clockout')}
        />
      )}
      <Button variant="quiet" label="Cancel · Back to PIN" disabled={busy} onPress={gate.cancelWorkday} />
    </Stack>
  );
}

function BreakView({ gate, state: { status, breakPolicy, busy } }: StepProps) {
  const session = status?.activeSession;
  const onBreak = isOnBreak(session);
  // A policy of 30 minutes with unpaid breaks allowed reads '30 minute unpaid break'. Without a
  // policy the text falls back to '—' and 'paid', and the start button below stays disabled.
  const kind = breakPolicy?.unpaidBreaksAllowed ? 'unpaid' : 'paid';
  // One call, saveBreak, serves both directions. Both need an active session, but only starting
  // needs the policy, so a running break can be ended without it.
  return (
    <Stack gap="md">
      <Text variant="strong">
        {onBreak
          ? 'Ready to come back?'
          : `${breakPolicy?.defaultDurationMinutes ?? '—'} minute ${kind} break · Set by your manager`}
      </Text>
      <MainAction
        label={onBreak ? 'End break' : 'Start break'}
        disabled={busy || !session || (!onBreak && !breakPolicy)}
        onPress={() => void gate.saveBreak()}
      />
      <Button variant="quiet" label="Back" disabled={busy} onPress={gate.leaveBreakView} />
    </Stack>
  );
}

const useStyles = makeStyles((theme) => ({
  onBreak: { padding: space.md, borderRadius: 12, backgroundColor: theme.warningLight },
}));
