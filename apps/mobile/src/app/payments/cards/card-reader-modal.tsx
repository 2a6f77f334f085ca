import { isLocalDemoActive } from '@brivel/core';
import { type CardReaderInputs, createCardReaderFlow } from '@brivel/payments';
import { Sheet } from '@brivel/ui';
import { useRunningFlow, useLatest } from '../../common';
import { DemoCardSheet } from './demo-card-sheet';
import { readerView } from './reader-views';

export interface StripeCardReaderModalProps extends CardReaderInputs {
  readonly visible: boolean;
}

/** Takes one card on a reader or by Tap to Pay. Each showing starts afresh. */
export function StripeCardReaderModal(props: StripeCardReaderModalProps) {
  if (!props.visible) return null;
  if (!isLocalDemoActive()) return <LiveStripeCardReaderModal {...props} />;
  return (
    <DemoCardSheet
      title="Card reader · Demo"
      note="No reader is contacted and no payment is processed."
      approveLabel="Complete simulated payment"
      totalCents={props.totalCents}
      onApproved={(paymentIntentId) => props.onSuccess(paymentIntentId, false)}
      onClose={props.onClose}
    />
  );
}

function LiveStripeCardReaderModal(props: CardReaderInputs) {
  const inputs = useLatest(props);
  const [flow, state] = useRunningFlow(() => createCardReaderFlow(inputs));
  const { title, body, footer } = readerView({ inputs: props, flow, state });
  return (
    <Sheet visible title={title} onClose={flow.cancel} closeLabel={null} keepOnTapOutside footer={footer}>
      {body}
    </Sheet>
  );
}
