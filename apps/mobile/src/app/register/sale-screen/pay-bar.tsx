import { useStore } from '@brivel/core';
import { Button, ClearOfToasts, Footer, Money, Notice, Row, sizes, space, Touchable, useLayout } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { mayCharge } from '../checkout/charge-obstacle';
import { SendToKitchenButton } from '../checkout/checkout-panel';
import { FinePrint } from '../fine-print';
import { itemCountText } from '../item-count';
import { ChargeHint } from './charge-hint';
import { LeftOrderHint } from './left-order-hint';
import type { OfSale } from './sale-screen-flow';

/** Keeps the total and the way to pay in sight while a phone shows the products, and then the kitchen's order. */
export function PayBar({ sale }: OfSale) {
  const { isLow } = useLayout();
  const count = useStore(sale.register, (view) => view.cartItemCount);
  const { total, taxInclusiveError } = useStore(sale.register, (view) => view.checkout);
  const isReady = useStore(sale.register, mayCharge);
  const addressBusy = useStore(sale, (state) => state.addressBusy);
  const hasLeftOrder = useStore(sale, (state) => state.leftOrderId !== null);
  const mayCallKitchen = useStore(sale.register, (view) => view.canSendToKitchen && view.tokenConfigured);
  if (count === 0 && (mayCallKitchen || hasLeftOrder)) {
    return (
      <Footer style={styles.bar}>
        <LeftOrderHint sale={sale} />
        {mayCallKitchen && <SendToKitchenButton onPress={sale.register.actions.onSendToKitchen} />}
      </Footer>
    );
  }
  // Below large letters there is no room for it, but the cart is a tap away.
  if (isLow) return <ClearOfToasts style={styles.free} />;
  if (count === 0) return null;
  return (
    <Footer style={styles.bar}>
      <Notice kind="error" message={taxInclusiveError} />
      <LeftOrderHint sale={sale} />
      <ChargeHint sale={sale} />
      <Row>
        <Touchable accessibilityHint="Shows the cart" onPress={() => sale.showPane('side')} style={styles.total}>
          <FinePrint>{`Total · ${itemCountText(count)}`}</FinePrint>
          <Money plain amount={total} variant="heading" align="left" />
        </Touchable>
        <Button label="Charge" disabled={!isReady || addressBusy} onPress={sale.payment.charge} style={styles.charge} />
      </Row>
    </Footer>
  );
}

const styles = StyleSheet.create({
  bar: { paddingVertical: space.sm },
  // Else a toast would take the room that the products have gained.
  free: { position: 'absolute', left: 0, right: 0, bottom: 0, height: sizes.touch, pointerEvents: 'none' },
  total: { flex: 1, minHeight: sizes.touch, justifyContent: 'center', borderRadius: 8 },
  charge: { flex: 1 },
});
