import { isLocalDemoActive } from '@brivel/core';
import { type CardReaderInputs, createCardReaderFlow } from '@brivel/payments';
import { Sheet } from '@brivel/ui';
import { useRunningFlow, useLatest } from '../../common';
import type { DeclinedPaymentNotice } from '../declined-notice';
import { DemoCardSheet } from './demo-card-sheet';
import { readerView } from './reader-views';

interface CardReaderSheetProps extends CardReaderInputs {
  /** Why the order's last card was not taken, when this sheet opens by itself to ask for another. */
  readonly earlierDecline?: DeclinedPaymentNotice | null;
}

export interface StripeCardReaderModalProps extends CardReaderSheetProps {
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

function LiveStripeCardReaderModal({ earlierDecline, ...props }: CardReaderSheetProps) {
  const inputs = useLatest(props);
  const [flow, state] = useRunningFlow(() => createCardReaderFlow(inputs));
  const { title, body, footer } = readerView({ inputs: props, flow, state, earlierDecline });
  return (
    <Sheet visible title={title} onClose={flow.cancel} closeLabel={null} keepOnTapOutside footer={footer}>
      {body}
    </Sheet>
  );
}
