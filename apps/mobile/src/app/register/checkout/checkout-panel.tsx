import { AmountRow, Button, type ButtonProps, Footer, Notice, plainMoney, Row, space, Stack } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { LimitAlert } from '../cart/purchase-limit-card';
import { mayCharge } from './charge-obstacle';
import { CheckoutSums } from './checkout-sums';
import type { CheckoutPanelProps } from './checkout.types';
import { DiscountButton, pinsDiscount } from './discount-button';
import { TipChoices } from './tip-choices';

function saveLabelOf({ cashOnDelivery, latestOrderId }: CheckoutPanelProps): string {
  if (cashOnDelivery) return 'Save Cash on Delivery';
  return latestOrderId === null ? 'Save Ticket' : 'Update Ticket';
}

export const SendToKitchenButton = ({ onPress }: Pick<ButtonProps, 'onPress'>) => (
  <Button variant="secondary" icon="kitchen" label="Send to kitchen" onPress={onPress} />
);

/** The foot of the ticket: the total and the ways on. It never scrolls away, and Charge never leaves its corner. */
export function CheckoutPanel({ children, ...props }: CheckoutPanelProps & { readonly children?: ReactNode }) {
  const { summary, room } = props;
  const isEmpty = props.cart.length === 0;
  const isAmple = room === 'ample';
  const warnings = isEmpty ? [] : (props.cannabisCompliance?.local.warnings ?? []);
  const charge = (
    <Button
      large
      label="Charge"
      disabled={!mayCharge(props)}
      onPress={props.onOpenChargeSheet}
      style={!isAmple && styles.chargeInRow}
    />
  );

  return (
    <Footer role="group" aria-label="Checkout" style={!isAmple && styles.short}>
      <Notice kind="error" message={summary.taxInclusiveError} />
      {warnings.map(({ bucket, message }) => (
        <LimitAlert key={bucket} message={message} />
      ))}
      {props.canSendToKitchen && props.tokenConfigured && <SendToKitchenButton onPress={props.onSendToKitchen} />}
      {pinsDiscount(props) ? (
        <Row gap="lg" align="flex-end">
          {props.onOpenDiscount && <DiscountButton onPress={props.onOpenDiscount} style={styles.discount} />}
          <Stack grow>
            <CheckoutSums {...props} inline={false} />
          </Stack>
        </Row>
      ) : (
        <CheckoutSums {...props} inline />
      )}
      {room !== 'least' && <TipChoices tipPercent={props.tipPercent} onTipChange={props.onTipChange} />}
      <AmountRow
        plain
        emphasis="total"
        label="Total:"
        amount={summary.total}
        aria-label={`Total: ${plainMoney(summary.total)}`}
      />
      {children}
      <Row align="stretch">
        <Button
          variant="danger"
          label="Clear cart"
          accessibilityHint="Removes all items and clears the selected guest"
          disabled={isEmpty}
          onPress={props.onClearCart}
          style={isAmple ? styles.half : styles.clearInRow}
        />
        <Button
          variant="secondary"
          label={saveLabelOf(props)}
          disabled={!props.saveTicketReady}
          onPress={props.onSaveTicket}
          style={isAmple ? styles.half : props.cashOnDelivery ? styles.longSaveInRow : styles.saveInRow}
        />
        {!isAmple && charge}
      </Row>
      {isAmple && charge}
    </Footer>
  );
}

const styles = StyleSheet.create({
  short: { gap: 6, paddingVertical: space.sm },
  discount: { width: 146, minHeight: 56 },
  half: { flex: 1, paddingHorizontal: space.sm },
  clearInRow: { width: 64, paddingHorizontal: space.sm },
  saveInRow: { width: 80, paddingHorizontal: space.sm },
  longSaveInRow: { width: 104, paddingHorizontal: space.sm },
  chargeInRow: { flex: 1, minHeight: 56, paddingHorizontal: space.sm },
});
