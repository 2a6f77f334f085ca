import { useStore } from '@brivel/core';
import { Button, Footer, Money, sizes, space, Touchable } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { mayCharge } from '../checkout/checkout-panel';
import { FinePrint } from '../fine-print';
import { itemCountText } from '../item-count';
import type { OfSale } from './sale-screen-flow';

/** Keeps the total and the way to pay in sight while a phone shows the products. */
export function PayBar({ sale }: OfSale) {
  const count = useStore(sale.register, (view) => view.cartItemCount);
  const total = useStore(sale.register, (view) => view.checkout.total);
  const isReady = useStore(sale.register, mayCharge);
  const addressBusy = useStore(sale, (state) => state.addressBusy);
  if (count === 0) return null;
  return (
    <Footer style={styles.bar}>
      <Touchable accessibilityHint="Shows the cart" onPress={() => sale.showPane('side')} style={styles.total}>
        <FinePrint>{`Total · ${itemCountText(count)}`}</FinePrint>
        <Money plain amount={total} variant="heading" align="left" />
      </Touchable>
      <Button label="Charge" disabled={!isReady || addressBusy} onPress={sale.payment.charge} style={styles.charge} />
    </Footer>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', paddingVertical: space.sm },
  total: { flex: 1, minHeight: sizes.touch, justifyContent: 'center', borderRadius: 8 },
  charge: { flex: 1 },
});
