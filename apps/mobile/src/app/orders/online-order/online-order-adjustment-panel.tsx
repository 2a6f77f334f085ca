import { centsText } from '@brivel/payments';
import { Button, Card, Notice, Row, Stack, Text } from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { StyleSheet } from 'react-native';
import { AddProductToOrderModal, OrderProductSheet } from '../add-product';
import { useHostedFlow } from '../use-hosted-flow';
import { createAdjustmentFlow, type OnlineOrderAdjustmentPanelProps } from './adjustment-flow';
import { AdjustmentSection } from './adjustment-section';
import { canFinalize, handOverOf } from './adjustment-state';
import { canAmendOnlineOrder, isOnlineOrderManaged, onlinePaymentLabel, type OnlineOrderState } from './online-state';

const FINALIZE_LABELS = { PREPARED: 'Mark prepared', PICKUP: 'Turned in (pickup)', DELIVERY: 'Out for delivery' };

/** Amends and finalizes an order that was placed online. For any other order it shows nothing. */
export function OnlineOrderAdjustmentPanel(props: OnlineOrderAdjustmentPanelProps) {
  const { order, menuId } = props;
  const [flow, state] = useHostedFlow(createAdjustmentFlow, props);
  useLayoutEffect(() => flow.start(), [flow, order]);
  const { online, busy, editing } = state;
  if (!online || order.deleted || !(isOnlineOrderManaged(order, online) || online.amendmentEligible)) return null;

  const canAmend = canAmendOnlineOrder(online);
  const isAdjusting = canAmend && state.adjusting;
  const message = <Notice kind="error" message={state.message} />;
  return (
    <Card role="group" aria-label="Online order">
      <Stack gap="md">
        <PaymentState online={online} />
        {!isAdjusting && message}
        {canAmend && (
          <Button
            label="Adjust online order"
            variant="secondary"
            icon={isAdjusting ? 'chevron-up' : 'edit'}
            disabled={busy}
            onPress={() => void flow.toggleAdjusting()}
          />
        )}
        {isAdjusting && (
          <AdjustmentSection flow={flow} state={state} online={online} order={order} hasMenu={menuId != null} />
        )}
        {/* The open section is longer than a screen, and a failure belongs beside the button that caused it. */}
        {isAdjusting && message}
        <Row wrap>
          {(['PREPARED', handOverOf(order)] as const).map((action) => (
            <Button
              key={action}
              label={FINALIZE_LABELS[action]}
              variant={action === 'PREPARED' ? 'secondary' : 'primary'}
              disabled={!canFinalize(state)}
              onPress={() => void flow.finalize(action)}
              style={styles.finalize}
            />
          ))}
        </Row>
        <Text variant="caption" tone="muted">
          Printing a kitchen ticket does not finalize payment.
        </Text>
        {state.history.map(({ revision, reason, deltaCents }) => (
          <Text key={revision} tone="muted">
            Revision {revision}: {reason} · {centsText(deltaCents)}
          </Text>
        ))}
      </Stack>
      <AddProductToOrderModal
        visible={state.picking !== null}
        order={order}
        menuId={menuId}
        busy={busy}
        onClose={flow.stopPicking}
        setMessage={flow.setMessage}
        onConfigured={flow.stagePicked}
      />
      {editing && (
        <OrderProductSheet
          product={editing.product}
          editingLine={editing.line}
          order={order}
          loading={busy}
          onAddToCart={flow.stageEdited}
          onClose={flow.stopEditing}
        />
      )}
    </Card>
  );
}

function PaymentState({ online }: { readonly online: OnlineOrderState }) {
  const { status, captureBefore, paymentMessage } = online;
  return (
    <Stack gap="xs">
      <Text variant="subheading">{onlinePaymentLabel(status)}</Text>
      <Text tabular>
        Current total {centsText(online.currentTotalCents)} · Maximum total increase {centsText(online.extraLimitCents)}
      </Text>
      <Text variant="caption" tone="muted">
        Total increases are limited to $10 across all changes, including tax. Use this workflow to replace or remove
        unavailable items and toppings.
      </Text>
      {paymentMessage ? <Text variant="strong">{paymentMessage}</Text> : null}
      {captureBefore != null && status === 'AUTHORIZED' && (
        <Text tone="warning">Authorization expires {new Date(captureBefore).toLocaleString()}</Text>
      )}
    </Stack>
  );
}

const styles = StyleSheet.create({ finalize: { flexGrow: 1, flexBasis: 150 } });
