import { Button, Notice, Row, space, type ButtonProps } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { declineOf, DeclineNotice } from './payment-notices';
import { Note, type OrderView } from './section';

export const hasMainAction = (view: OrderView): boolean =>
  Boolean(view.state.message ?? declineOf(view)) || view.facts.awaitsPayment;

/** What came of the last action, and the charge. They stay in sight however long the order is. */
export function MainAction(view: OrderView) {
  const { flow, state, facts } = view;
  const label = facts.canCompleteFreeOrder
    ? 'Complete free order'
    : `Charge ${facts.summary.remainingAmount.toFixed(2)}`;
  return (
    <>
      <Notice kind={state.message?.isFailure ? 'error' : 'info'} message={state.message?.text} />
      <DeclineNotice {...view} />
      {facts.canSendToKitchen && (
        <Button
          variant="secondary"
          icon="kitchen"
          label="Send to kitchen"
          disabled={state.busy}
          onPress={() => void flow.handleSendToKitchen()}
        />
      )}
      {facts.awaitsPayment && (
        <Button
          large
          label={state.busy ? 'Working...' : label}
          disabled={state.busy || !facts.canChargeOrder}
          onPress={() => void flow.handleCharge()}
        />
      )}
    </>
  );
}

const Action = (props: ButtonProps) => <Button variant="secondary" {...props} style={styles.action} />;

export function OtherActions({ flow, state: { busy, printing }, facts }: OrderView) {
  const { paid, orderPayments } = facts.order;
  return (
    <>
      <Row>
        {facts.canChangeTip && facts.tip > 0 && (
          <Action icon="coins" label="Add Tip" disabled={busy} onPress={flow.handleAddTip} />
        )}
        <Action icon="send" label="Receipt" disabled={busy} onPress={() => void flow.handleSendReceipt()} />
      </Row>
      {paid && orderPayments.length > 0 && !facts.canRefund && (
        <Note>A manager must refund a sale that was reported to the state.</Note>
      )}
      {paid && orderPayments.length > 0 ? (
        <Row>
          <Action
            icon="refund"
            label="Refund"
            disabled={busy || !facts.canRefund}
            onPress={() => flow.openSheet('refund')}
          />
          {facts.canVoidRldSale && (
            <Action variant="danger" label="Void RLD sale" disabled={busy} onPress={() => flow.openSheet('rldVoid')} />
          )}
        </Row>
      ) : null}
      <Row>
        <Action
          icon="printer"
          label={printing ? 'Printing…' : 'Print'}
          disabled={printing}
          onPress={() => void flow.handlePrint()}
        />
        <Action icon="split" label="Split by Item" onPress={() => flow.openSplit('SplitByItem')} />
      </Row>
      <Row>
        <Action icon="split" label="Split by Amount" onPress={() => flow.openSplit('SplitByAmount')} />
        {facts.canManageOrders && (
          <Action
            variant="danger"
            icon="trash"
            label="Delete"
            disabled={busy}
            onPress={() => void flow.handleDelete()}
          />
        )}
      </Row>
    </>
  );
}

const styles = StyleSheet.create({ action: { flex: 1, paddingHorizontal: space.sm } });
