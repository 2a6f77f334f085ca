import { dollarText } from '@brivel/payments';
import { AmountRow, Button, Notice, space, Stack } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { PAID_WITHIN } from '../order-actions/order-money';
import { Amount } from './billing';
import { Note, type OrderView } from './section';

export const noticeStyles = StyleSheet.create({ below: { marginTop: space.sm } });

export function PaymentSummary({ facts }: OrderView) {
  const { summary, balanceStillOwed, overCollectedAmount } = facts;
  if (!facts.showPaymentSummary) return null;
  return (
    <Notice
      kind={balanceStillOwed ? 'warning' : 'success'}
      title={balanceStillOwed ? 'Balance Still Owed' : 'Payment Summary'}
    >
      <Stack gap="xs">
        <Amount label="Collected" amount={summary.paidAmount} />
        <Amount label="Order total" amount={summary.totalAmount} />
        {summary.remainingAmount > PAID_WITHIN && (
          <AmountRow plain emphasis="strong" tone="warning" label="Remaining" amount={summary.remainingAmount} />
        )}
        {overCollectedAmount > PAID_WITHIN && (
          <AmountRow plain emphasis="strong" tone="success" label="Over collected" amount={overCollectedAmount} />
        )}
        <Note>
          {balanceStillOwed
            ? 'Collect the remaining balance before closing this order, or verify gateway recovery before marking it paid.'
            : 'Review this order against the gateway record before issuing refunds or receipts.'}
        </Note>
      </Stack>
    </Notice>
  );
}

export function PaymentRecovery({ flow, state: { busy, reconciliation }, facts }: OrderView) {
  const button = { variant: 'secondary', disabled: busy, style: noticeStyles.below } as const;
  if (facts.showCardReaderRecovery) {
    return (
      <Notice
        kind="success"
        title="Card reader payment"
        message="A card-present payment appears recoverable for this order. Confirm it to match the web cashier recovery flow."
      >
        {reconciliation?.message ? <Note>{reconciliation.message}</Note> : null}
        <Button
          {...button}
          label={busy ? 'Confirming' : 'Confirm card reader payment'}
          onPress={() => void flow.handleConfirmCardReaderPayment()}
        />
      </Notice>
    );
  }
  if (!facts.showForcePay) return null;
  return (
    <Notice
      kind="warning"
      title="Admin Force Pay"
      message="Use only after verifying the payment record outside Brivel. This mirrors the web admin recovery action."
    >
      <Button {...button} label={busy ? 'Saving' : 'Force pay order'} onPress={() => void flow.handleForcePay()} />
    </Notice>
  );
}

/** Also after a restart: nobody else knows that a refund was begun. */
export function UnansweredRefunds({ flow, state: { busy, unansweredRefunds }, facts }: OrderView) {
  const disabled = busy || !facts.canRefund;
  return unansweredRefunds.map(({ refund, reason }) => (
    <Notice
      key={JSON.stringify(refund)}
      kind="warning"
      title="Refund not confirmed"
      message={`A refund of ${dollarText(refund.amount)} was begun, and this order does not show it. If the guest is still to get it, send it again; it will not be paid twice.`}
    >
      {reason ? <Note>{`The service said: ${reason}`}</Note> : null}
      <Stack gap="sm" style={noticeStyles.below}>
        <Button
          variant="secondary"
          label={`Send ${dollarText(refund.amount)} again`}
          disabled={disabled}
          onPress={() => void flow.repeatRefund(refund)}
        />
        {reason ? (
          <Button
            variant="secondary"
            label="Don't refund it"
            disabled={disabled}
            onPress={() => void flow.dropRefund(refund)}
          />
        ) : null}
      </Stack>
    </Notice>
  ));
}

/** Once the order is paid some other way, "No payment was taken" would be wrong. */
export const declineOf = ({ state, facts }: OrderView) =>
  facts.cardPaymentsAllowed && !facts.order.paid ? state.decline : null;

export function DeclineNotice(view: OrderView) {
  const { flow, facts } = view;
  const { busy } = view.state;
  const decline = declineOf(view);
  if (!decline) return null;
  return (
    <Notice kind="error" title="Payment declined" message={decline.message}>
      {decline.detail ? <Note>{decline.detail}</Note> : null}
      {facts.awaitsPayment && (
        <Stack gap="sm" style={noticeStyles.below}>
          <Button
            variant="secondary"
            label={busy ? 'Preparing...' : 'Try card reader again'}
            disabled={busy}
            onPress={() => void flow.handleRetryCardReader()}
          />
          {/* The guest may pay cash instead, and the notice covers the order's other actions. */}
          <Button
            variant="secondary"
            icon="split"
            label="Split by Amount"
            onPress={() => flow.openSplit('SplitByAmount')}
          />
        </Stack>
      )}
    </Notice>
  );
}
