import { isLocalDemoActive } from '@brivel/core';
import { LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from '@brivel/demo';
import { device } from '@brivel/device';
import {
  AboveKeyboard,
  Icon,
  makeStyles,
  Notice,
  Row,
  shadowOf,
  sizes,
  space,
  Spinner,
  Stack,
  Text,
  useInsets,
  useLayout,
} from '@brivel/ui';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Keyboard, ScrollView, View } from 'react-native';
import { fullName, type GateState } from '../gate/gate-state';
import { recoveryName } from '../gate/recovery-rules';
import { EmployeeCloseoutPrint } from '../shift-end/employee-closeout-print';
import { PinStep, type PinStepProps } from './pin-step';
import { ApprovalStep, ChooseNameStep } from './recovery-steps';
import type { StepProps } from './step-props';
import { UpdateBanner } from './update-banner';
import { BreakLines, WorkdayStep } from './workday-step';

const SHORT_SCREEN = 800;

function headingOf({ employee, view, step, selectedUser }: GateState): [title: string, subtitle: string] {
  if (employee) {
    return [
      fullName(employee.user) || 'Your workday',
      view === 'break' ? 'Record your break here. The register stays locked.' : 'Your register and your workday.',
    ];
  }
  if (step === 'choose') {
    return ['Choose your name', 'Select your existing account. Choosing a name does not open the register.'];
  }
  if (step === 'approval') {
    return ['Make your PIN unique', 'Confirm a new six-digit PIN and ask an owner or manager to authorize the change.'];
  }
  if (selectedUser) {
    return [
      recoveryName(selectedUser),
      'Verify this account with your existing PIN. A shared PIN needs independent manager authorization.',
    ];
  }
  return ['Enter your PIN', 'Enter your 6-digit employee PIN to open POS, clock in, or manage your break.'];
}

const OFFLINE_WAY =
  'There is no connection. Whoever opened this register last can go on selling offline with their PIN.';

const opensOffline = ({ state, online }: StepProps) =>
  !online && state.operatorPrepared && state.step === 'entry' && !state.employee && !isLocalDemoActive();

/** Not an overlay: a demo's banner above it must stay in reach, or a visitor without the PIN could never leave. */
export function LockCard(props: StepProps) {
  const { gate, state } = props;
  const styles = useStyles();
  const insets = useInsets();
  const { height, isTablet, isShort } = useLayout();
  const [ownHeight, setOwnHeight] = useState(height);
  const asksForPin = !state.employee && (state.step === 'entry' || state.step === 'selected');
  // A notice takes the room that the larger keys would.
  const compact =
    asksForPin && (Math.min(height, ownHeight) <= SHORT_SCREEN || state.notice !== '' || opensOffline(props));
  // On a phone's side, the lower keys and "Continue" would be out of sight below the PIN.
  const keysBeside = asksForPin && isTablet && isShort;
  // An error stands at the top, and the button that caused it may be a screen further down.
  const scroller = useRef<ScrollView>(null);
  useEffect(() => {
    if (state.error) scroller.current?.scrollTo({ y: 0 });
  }, [state.error]);
  // The register may lock while somebody types. Their keyboard would lie over the keys, and go on typing under the card.
  useLayoutEffect(() => Keyboard.dismiss(), []);
  // The back button must not move the screens under the card.
  useEffect(() => device.backButton.subscribe(() => true), []);

  function noteTouch(): boolean {
    gate.renew();
    return false;
  }

  return (
    <AboveKeyboard style={styles.layer}>
      <View
        role="dialog"
        aria-modal
        aria-label="Register locked"
        style={styles.fill}
        onLayout={({ nativeEvent }) => setOwnHeight(nativeEvent.layout.height)}
        onStartShouldSetResponderCapture={noteTouch}
      >
        <ScrollView
          ref={scroller}
          keyboardShouldPersistTaps="handled"
          scrollEventThrottle={1000}
          onScroll={gate.renew}
          contentContainerStyle={[
            styles.stage,
            { paddingTop: insets.top + space.md, paddingBottom: insets.bottom + space.md },
          ]}
        >
          <View style={[styles.card, compact && styles.compactCard, keysBeside && styles.wideCard]}>
            <UpdateBanner takesOver={state.updateTakesOver} />
            {!state.updateTakesOver && <CardContent {...props} compact={compact} keysBeside={keysBeside} />}
          </View>
        </ScrollView>
      </View>
    </AboveKeyboard>
  );
}

function CardContent({ compact, keysBeside, ...props }: PinStepProps) {
  const styles = useStyles();
  const { employee, step, status, closeout, notice, error, busy } = props.state;
  const [title, subtitle] = headingOf(props.state);
  return (
    <>
      <Stack gap="xs">
        <Row style={styles.eyebrow}>
          <Icon name="lock" tone="primary" size={16} />
          <Text variant="eyebrow" tone="primary" style={styles.fill}>
            REGISTER LOCKED
          </Text>
          {busy && <Spinner />}
        </Row>
        <Text variant="title" style={compact && styles.compactTitle}>
          {title}
        </Text>
        <Text tone="muted">{subtitle}</Text>
      </Stack>
      {isLocalDemoActive() && !employee && (
        <Text variant="label" tabular align="center" style={styles.demoPins}>
          {`Demo owner PIN: ${LOCAL_DEMO_PIN} · Employee PIN: ${LOCAL_DEMO_STAFF_PIN}`}
        </Text>
      )}
      <BreakLines status={status} />
      {closeout && (
        <EmployeeCloseoutPrint
          key={`${closeout.storeId}:${closeout.sessionId}`}
          {...closeout}
          onPrint={props.gate.beginCloseoutPrint}
        />
      )}
      {opensOffline(props) && <Notice kind="warning" message={OFFLINE_WAY} />}
      <Notice message={notice} />
      <SteadyError key={employee ? 'workday' : step} message={error} />
      {employee ? <WorkdayStep {...props} /> : <Step {...props} compact={compact} keysBeside={keysBeside} />}
    </>
  );
}

function Step({ compact, keysBeside, ...props }: PinStepProps) {
  if (props.state.step === 'choose') return <ChooseNameStep {...props} />;
  if (props.state.step === 'approval') return <ApprovalStep {...props} />;
  return <PinStep {...props} compact={compact} keysBeside={keysBeside} />;
}

/** The first key of the next try clears the error. Its room stays, or the keys would move under the finger. */
function SteadyError({ message }: { readonly message: string }) {
  const [height, setHeight] = useState(0);
  if (!message) return height > 0 ? <View style={{ height }} /> : null;
  return (
    <View key="shown" onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
      <Notice kind="error" message={message} />
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  // Darker than a sheet's: the ticket behind an unattended register is nobody's business.
  layer: { position: 'absolute', inset: 0, backgroundColor: 'rgba(6, 10, 15, 0.9)' },
  fill: { flex: 1 },
  stage: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: space.md },
  card: {
    width: '100%',
    maxWidth: sizes.form,
    gap: space.lg,
    padding: space.xl,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
    boxShadow: shadowOf(theme, 'floating'),
  },
  compactCard: { gap: space.sm, paddingVertical: space.md, paddingHorizontal: space.lg },
  wideCard: { maxWidth: sizes.page },
  compactTitle: { fontSize: 22, lineHeight: 28 },
  eyebrow: { height: 24 },
  demoPins: { padding: space.sm, borderRadius: 12, backgroundColor: theme.accentLight },
}));
