import { isLocalDemoActive } from '@brivel/core';
import { centsText, createManualCardFlow, type ManualCardInputs, type ManualCardState } from '@brivel/payments';
import { AmountRow, Notice, Row, Sheet, Spinner, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow, useLatest } from '../../common';
import { AmountBox } from '../amount-box';
import { SheetButtons } from '../sheet-buttons';
import { DeclinePanel } from './decline-details';
import { DemoCardSheet } from './demo-card-sheet';

export interface StripeManualCardModalProps extends ManualCardInputs {
  readonly visible: boolean;
  readonly totalCents: number;
  readonly onClose: () => void;
}

/** Takes a card that is typed into the card provider's own form. */
export function StripeManualCardModal(props: StripeManualCardModalProps) {
  if (!props.visible) return null;
  if (!isLocalDemoActive()) return <ManualCardSheet key={props.clientSecret} {...props} />;
  return (
    <DemoCardSheet
      title="Card payment · Demo"
      note="No card details are collected. No card will be charged."
      approveLabel="Authorize simulated payment"
      totalCents={props.totalCents}
      onApproved={props.onSuccess}
      onClose={props.onClose}
    />
  );
}

function mainLabel({ approvedIntentId, decline }: ManualCardState, amount: string): string {
  if (approvedIntentId) return 'Retry recording payment';
  return decline ? 'Retry' : `Pay ${amount}`;
}

function ManualCardSheet(props: StripeManualCardModalProps) {
  const { totalCents, orderId, onClose } = props;
  const inputs = useLatest(props);
  const [flow, state] = useFlow(() => createManualCardFlow(inputs));
  useEffect(() => flow.start(), [flow, orderId]);
  const { ready, busy, decline, errorMessage } = state;
  const amount = centsText(totalCents);

  return (
    <Sheet
      visible
      title="Manual Card Entry"
      onClose={busy ? undefined : onClose}
      closeLabel={null}
      keepOnTapOutside
      footer={
        <SheetButtons
          other={{ label: 'Cancel', disabled: busy, onPress: onClose }}
          main={{
            label: mainLabel(state, amount),
            busy,
            busyLabel: 'Processing...',
            disabled: !ready,
            onPress: () => void flow.pay(),
          }}
          focusMain
        />
      }
    >
      <AmountBox>
        <AmountRow emphasis="total" label="Total" value={amount} />
      </AmountBox>
      {decline && <DeclinePanel issue={decline} fallbackCents={totalCents} />}
      <Notice kind="error" message={errorMessage} />
      {!ready && !errorMessage && (
        <Row role="status" justify="center">
          <Spinner />
          <Text tone="muted">Preparing card form...</Text>
        </Row>
      )}
    </Sheet>
  );
}
