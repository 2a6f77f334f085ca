import { dollarText } from '@brivel/payments';
import { isCashPayment } from '@brivel/sale-rules';
import { Notice, Sheet, Stack, Text } from '@brivel/ui';
import { SheetButtons } from '../../payments';
import { isCardReaderPayment } from '../order-actions/order-money';
import { paymentLabel } from '../order-names';
import { useHostedFlow } from '../use-hosted-flow';
import { PaymentChoice, RefundAmounts } from './refund-fields';
import { createRefundFlow, refundOf, type Refund, type RefundModalProps } from './refund-flow';
import { refundablePayments } from './refund-limits';
import { RLD_REFUND_EXPLANATION, rldRefundNotice } from './rld-refund-notice';

/** Returns money from one payment of a paid order. Every opening starts with an empty form. */
export function RefundModal(props: RefundModalProps) {
  return props.visible ? <OpenRefund {...props} /> : null;
}

function OpenRefund(props: RefundModalProps) {
  const { payments, rldStatus } = props;
  const [flow, form] = useHostedFlow(createRefundFlow, props);
  const refund = refundOf(form, payments);
  const error = <Notice kind="error" message={form.error} />;

  if (form.step === 'confirm' && refund) {
    const buttons = (
      <SheetButtons
        other={{ label: 'Back', disabled: form.submitting, onPress: flow.back }}
        main={{
          label: `Confirm ${dollarText(refund.amount)}`,
          variant: 'danger',
          busy: form.submitting,
          onPress: () => void flow.handleConfirm(),
        }}
      />
    );
    return (
      // A sheet of its own: with the first one's buttons, the focus would rest on "Confirm", and a second Enter refund.
      <Sheet key="confirm" visible title="Confirm Refund" closeLabel={null} onClose={flow.close} footer={buttons}>
        <RefundQuestion {...props} refund={refund} />
        {error}
      </Sheet>
    );
  }

  const label = refund && !refund.amountIssue ? `Refund ${dollarText(refund.amount)}` : 'Refund';
  const footer = (
    <>
      {error}
      <SheetButtons
        other={{ label: 'Cancel', onPress: flow.close }}
        main={{ label, disabled: !refund?.isValid, onPress: flow.review }}
      />
    </>
  );
  return (
    <Sheet key="form" visible title="Refund Payment" onClose={flow.close} footer={footer}>
      {rldStatus != null && <Notice title="How refunds affect New Mexico RLD" message={RLD_REFUND_EXPLANATION} />}
      <PaymentChoice payments={refundablePayments(payments)} chosenId={form.paymentId} onChoose={flow.choosePayment} />
      {refund && <RefundAmounts flow={flow} form={form} refund={refund} />}
    </Sheet>
  );
}

function RefundQuestion({ refund, payments, rldStatus }: RefundModalProps & { readonly refund: Refund }) {
  const { payment, amount, tip } = refund;
  // A split's "Card" is recorded under the name that a keyed one has.
  const mayBeChargedElsewhere = !isCashPayment(payment) && !isCardReaderPayment(payment);
  const notice = rldStatus == null ? null : rldRefundNotice(payments, payment.id, amount, rldStatus);
  return (
    <>
      <Stack gap="sm">
        <Text variant="heading" role="none" style={PLAIN}>
          Refund <Text bold>{dollarText(amount)}</Text> from <Text bold>{paymentLabel(payment)}</Text> payment?
        </Text>
        {tip > 0 && <Text>Includes {dollarText(tip)} tip refund</Text>}
        {mayBeChargedElsewhere && (
          <Text>If another terminal charged this card, refund it there too: here it is only recorded.</Text>
        )}
        <Text tone="danger">This action cannot be undone.</Text>
      </Stack>
      {notice && <Notice kind="warning" title={notice.title} message={notice.detail} />}
    </>
  );
}

const PLAIN = { fontWeight: '400' } as const;
