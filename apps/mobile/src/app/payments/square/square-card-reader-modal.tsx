/*
 * Shows the Square checkout for one order: the amount, the progress, the connected readers and a
 * decline if there is one. The work itself is done by a flow object made once for the sheet; the
 * component opens it while visible, draws its state and passes button presses on. The flow reads
 * the newest props whenever it needs the charge, so the two share no copies of the amounts.
 */
import { centsText } from '@brivel/payments';
import { AmountRow, Button, IconTile, LinkButton, Notice, Row, Sheet, Stack, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow, useLatest } from '../../common';
import { AmountBox } from '../amount-box';
import { DeclinedNotice, type DeclinedPaymentNotice } from '../declined-notice';
import { SheetButtons } from '../sheet-buttons';
import {
  createSquareReaderFlow,
  type SquareCharge,
  type SquareReaderFlow,
  type SquareReaderIssue,
} from './square-reader-flow';
import type { SquareReader } from './square-service';

/**
 * Extends the charge, so that the props as a whole can be handed to the flow as its current
 * charge.
 */
export interface SquareCardReaderModalProps extends SquareCharge {
  readonly visible: boolean;
  readonly merchantDisplayName: string;
  /** Why the order's last card was not taken, when this sheet opens by itself to ask for another. */
  readonly earlierDecline?: DeclinedPaymentNotice | null;
  /** "Retry Payment" after a decline. */
  readonly onDecline: (issue: SquareReaderIssue) => void;
  readonly onClose: () => void;
}

/**
 * Lets the reader buttons divide the width of their row.
 */
const SHARED = { flexGrow: 1 } as const;

export function SquareCardReaderModal(props: SquareCardReaderModalProps) {
  const { visible, mode, storeId, environment, currency, onClose, onDecline } = props;
  // A getter instead of a value: a total or onSuccess that changes while the sheet is open is used
  // by the next charge without building a new flow.
  const currentCharge = useLatest(props);
  const [flow, state] = useFlow(() => createSquareReaderFlow(currentCharge));
  // open() returns the function that closes the flow, and React runs it when the sheet is hidden
  // or unmounted, or before it opens again. A new environment, mode or store needs a new
  // preparation; a new amount doesn't, so it's left out of the list.
  useEffect(() => (visible ? flow.open() : undefined), [flow, visible, environment, mode, storeId]);

  const { busy, ready, status, error, decline, readers } = state;
  const total = centsText(props.totalCents);
  // Applies to the reader buttons and the retry as well as to the charge, because none of them may
  // interfere with a payment in progress.
  const disabled = !ready || busy;
  // The promise can be dropped because the flow's methods catch their own failures. Settings and
  // the mock toggle have no check of ready or busy inside the flow, so disabling the button here
  // is what keeps them out of a running charge.
  const action = (label: string, onPress: () => Promise<void>) => (
    <Button variant="secondary" label={label} disabled={disabled} style={SHARED} onPress={() => void onPress()} />
  );

  return (
    <Sheet
      visible={visible}
      title={mode === 'tap_to_pay' ? 'Square Tap to Pay' : 'Square Reader Checkout'}
      subtitle={props.merchantDisplayName}
      keepOnTapOutside
      closeLabel={null}
      onClose={busy ? undefined : onClose}
      actions={<Button variant="quiet" label="Close" disabled={busy} onPress={onClose} />}
      footer={
        <SheetButtons
          focusMain
          main={{
            label: `Charge ${total}`,
            busy,
            disabled: disabled || decline !== null,
            // After a decline this button stays off even when the reader is ready again. The way
            // on is Retry Payment, which charges nothing itself but hands the decline to
            // onDecline.
            onPress: () => void flow.charge(),
          }}
        />
      }
    >
      <DeclinedNotice notice={decline ? null : props.earlierDecline} />
      <AmountBox>
        <AmountRow label="Total" value={`${total} ${currency}`} emphasis="total" />
      </AmountBox>
      <Text role="status" tone="muted" align="center">
        {status}
      </Text>
      {decline && (
        <Stack role="alert" gap="sm">
          <Stack gap="sm" align="center">
            <IconTile name="error" tone="danger" size={56} />
            <Text variant="heading">Payment declined</Text>
            <Text align="center">{decline.message}</Text>
            {decline.detail && (
              <Text variant="caption" tone="muted">
                {decline.detail}
              </Text>
            )}
            <Text align="center">The order remains unpaid. Retry payment or ask for another payment method.</Text>
          </Stack>
          <SheetButtons
            other={{ label: 'Cancel', disabled: busy, onPress: onClose }}
            main={{ label: 'Retry Payment', disabled, onPress: () => onDecline(decline) }}
          />
        </Stack>
      )}
      {error && <Notice kind="error" message={error} />}
      {readers.map((reader) => (
        <ReaderRow key={reader.id} reader={reader} flow={flow} />
      ))}
      {readers.length === 0 && (
        <Text variant="caption" tone="muted" align="center">
          No Square readers are connected. Pair one, use Tap to Pay, or enable the Sandbox mock reader.
        </Text>
      )}
      <Row wrap>
        {action('Pair reader', flow.pairReader)}
        {action('Reader settings', flow.showSettings)}
        {environment === 'SANDBOX' &&
          action(state.mockReaderShown ? 'Hide mock' : 'Mock reader', flow.toggleMockReader)}
      </Row>
    </Sheet>
  );
}

/**
 * One connected reader. Blink and Forget appear only when the reader says that it supports them.
 */
function ReaderRow({ reader, flow }: { readonly reader: SquareReader; readonly flow: SquareReaderFlow }) {
  // Undefined when the reader reports no battery. The comparison with null below keeps a real 0,
  // so an empty battery shows as "0%" and is not left out.
  const percent = reader.batteryStatus?.percent;
  return (
    <Row gap="md">
      <IconTile name="card-reader" />
      <Stack grow gap="none">
        <Text variant="strong">{reader.name || 'Square Reader'}</Text>
        <Text variant="caption" tone="muted">
          {`${reader.status?.status || 'UNKNOWN'}${percent == null ? '' : ` - ${percent}%`}`}
        </Text>
      </Stack>
      {reader.isBlinkable && <LinkButton label="Blink" onPress={() => void flow.blink(reader)} />}
      {reader.isForgettable && <LinkButton label="Forget" tone="danger" onPress={() => void flow.forget(reader)} />}
    </Row>
  );
}
