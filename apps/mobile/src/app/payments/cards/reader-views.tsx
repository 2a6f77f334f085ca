import {
  type ApprovedReaderPayment,
  asksForContact,
  type CardReaderFlow,
  type CardReaderInputs,
  type CardReaderState,
  MINIMUM_CARD_CHARGE_CENTS,
} from '@brivel/payments';
import type { CardRecognition } from '@brivel/records';
import { AmountRow, Avatar, Badge, Button, IconTile, Notice, Row, Spinner, Stack, Text, TextField } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { AmountBox } from '../amount-box';
import { DeclinedNotice, type DeclinedPaymentNotice } from '../declined-notice';
import { SheetButtons } from '../sheet-buttons';
import { DeclinePanel } from './decline-details';

interface Reading {
  readonly inputs: CardReaderInputs;
  readonly flow: CardReaderFlow;
  readonly state: CardReaderState;
  readonly earlierDecline?: DeclinedPaymentNotice | null;
}

/** One sheet stays open through all phases, and only these change. */
interface ReaderView {
  readonly title: string;
  readonly body: ReactNode;
  readonly footer: ReactNode;
}

const titleOf = ({ mode }: CardReaderInputs) => (mode === 'tap_to_pay' ? 'Tap to Pay' : 'Card Reader Checkout');

function Total({ inputs: { currency = 'USD', totalCents } }: Pick<Reading, 'inputs'>) {
  return (
    <AmountBox>
      <AmountRow emphasis="total" label="Total" value={`${currency.toUpperCase()} ${(totalCents / 100).toFixed(2)}`} />
    </AmountBox>
  );
}

function ReturningGuest({ knownName, visitCount }: CardRecognition) {
  return knownName ? (
    <Row gap="md">
      <Avatar name={knownName} />
      <Stack gap="none" grow>
        <Text variant="strong">{knownName}</Text>
        <Text tone="muted">
          {visitCount && visitCount > 0 ? `Returning guest - ${visitCount + 1} visits` : 'Returning guest'}
        </Text>
      </Stack>
    </Row>
  ) : null;
}

function preflight({ inputs, flow, state: { issue }, earlierDecline }: Reading): ReaderView {
  const isTooSmall = inputs.totalCents < MINIMUM_CARD_CHARGE_CENTS;
  const tapLabel = issue ? 'Try Tap to Pay Again' : 'Start Tap to Pay';
  const label = inputs.mode === 'tap_to_pay' ? tapLabel : 'Connect & Charge';
  return {
    title: titleOf(inputs),
    body: (
      <>
        <DeclinedNotice notice={issue ? null : earlierDecline} />
        {inputs.recognition && <ReturningGuest {...inputs.recognition} />}
        <Total inputs={inputs} />
        {isTooSmall && <Notice kind="warning" message="Minimum charge is $0.50" />}
        {issue && (
          <Stack gap="sm">
            <Notice kind="error" message={[issue.message, issue.detail, issue.advice].filter(Boolean).join('\n')} />
            <Button
              variant="quiet"
              icon="share"
              label="Share diagnostics"
              onPress={() => void flow.shareDiagnostics()}
            />
          </Stack>
        )}
      </>
    ),
    footer: (
      <SheetButtons
        other={{ label: 'Cancel', onPress: flow.cancel }}
        main={{ label, disabled: isTooSmall, onPress: () => void flow.pay() }}
        focusMain
      />
    ),
  };
}

function atWork({ inputs, flow, state }: Reading): ReaderView {
  return {
    title: 'Processing Payment',
    body: (
      <>
        <Total inputs={inputs} />
        <Stack role="status" aria-live="polite" align="center" justify="center" style={styles.waiting}>
          <Spinner large />
          <Text variant="subheading" role="none" align="center">
            {state.statusMessage}
          </Text>
        </Stack>
      </>
    ),
    footer: <SheetButtons other={{ label: 'Cancel', onPress: flow.cancel }} main={[]} />,
  };
}

function declined({ inputs, flow, state: { issue } }: Reading): ReaderView {
  return {
    title: titleOf(inputs),
    body: issue && <DeclinePanel issue={issue} fallbackCents={inputs.totalCents} />,
    footer: (
      <SheetButtons
        other={{ label: 'Cancel', onPress: flow.cancel }}
        main={{ label: 'Retry Payment', onPress: () => void flow.pay() }}
        focusMain
      />
    ),
  };
}

function ContactFields({ inputs: { recognition }, flow, state }: Reading) {
  const field = { hideLabel: true, editable: !state.recording, onSubmit: () => void flow.finish(true) };
  return (
    <Stack gap="sm">
      <Text variant="strong">
        {recognition?.needEmail ? 'Email a receipt & remember this card?' : 'Add a phone number?'}
      </Text>
      {recognition?.needEmail && (
        <TextField
          {...field}
          label="Email address"
          placeholder="Email address"
          inputMode="email"
          autoCapitalize="none"
          autoCorrect={false}
          value={state.email}
          onChangeText={flow.setEmail}
        />
      )}
      {recognition?.needPhone && (
        <TextField
          {...field}
          label="Phone number"
          placeholder="Phone number (for faster checkout next time)"
          inputMode="tel"
          value={state.phone}
          onChangeText={flow.setPhone}
        />
      )}
    </Stack>
  );
}

function approved(reading: Reading, payment: ApprovedReaderPayment): ReaderView {
  const { flow } = reading;
  const { recording, recordingError } = reading.state;
  const asks = asksForContact(reading.inputs, payment);
  const doneLabel = asks ? 'Save & Done' : 'Done';
  const skip = asks ? { label: 'Skip', disabled: recording, onPress: () => void flow.finish(false) } : undefined;
  return {
    title: 'Payment Successful',
    body: (
      <>
        <Stack role="status" aria-label="OK" align="center" gap="sm">
          <IconTile name="check" tone="success" size={72} />
          {payment.storedOffline && <Badge tone="warning" icon="cloud-off" label="Stored Offline" />}
          <Text variant="caption" tone="muted" numberOfLines={1} ellipsizeMode="middle">
            {payment.paymentIntentId}
          </Text>
        </Stack>
        {recordingError && (
          <Notice
            kind="error"
            message={`${recordingError} The card will not be charged again; retry recording this payment.`}
          />
        )}
        {asks && <ContactFields {...reading} />}
      </>
    ),
    footer: (
      <SheetButtons
        other={recordingError ? { label: 'Close', onPress: flow.cancel } : skip}
        main={{
          label: recordingError ? 'Retry recording' : doneLabel,
          busy: recording,
          busyLabel: 'Recording...',
          onPress: () => void flow.finish(asks),
        }}
        focusMain
      />
    ),
  };
}

export function readerView(reading: Reading): ReaderView {
  const { phase, payment } = reading.state;
  if (payment) return approved(reading, payment);
  if (phase === 'preflight') return preflight(reading);
  return phase === 'declined' ? declined(reading) : atWork(reading);
}

const styles = StyleSheet.create({
  waiting: { minHeight: 132 },
});
