import { useStore } from '@brivel/core';
import { Row, Segmented, space, SplitPane } from '@brivel/ui';
import { memo, useEffect } from 'react';
import { StyleSheet } from 'react-native';
import { useFlowInstance } from '../../common';
import type { SaleRegister } from '../sale-register';
import { CartPane } from './cart-pane';
import { CatalogPane } from './catalog-pane';
import { SaleHeader } from './sale-header';
import { createSaleScreenFlow, type OfSale, type SaleParts, type SaleWorkspace } from './sale-screen-flow';
import { SaleSheets } from './sale-sheets';

/** All but the focus are read once: another register or workspace is another screen. */
export interface RestaurantPosScreenProps extends SaleWorkspace {
  readonly register: SaleRegister;
  readonly parts: SaleParts;
  readonly isFocused?: boolean;
}

/** The sale screen. It takes nothing from the register itself: each region selects what it shows. */
export const RestaurantPosScreen = memo(function RestaurantPosScreen(props: RestaurantPosScreenProps) {
  const { register, parts, isFocused = true, ...workspace } = props;
  const sale = useFlowInstance(() => createSaleScreenFlow(register, workspace, parts));
  const pane = useStore(sale, (state) => state.pane);
  useEffect(() => sale.setFocused(isFocused), [sale, isFocused]);
  useEffect(() => sale.start(), [sale]);
  return (
    <>
      <SplitPane
        shown={pane}
        header={<SaleHeader sale={sale} />}
        switcher={<PaneTabs sale={sale} />}
        main={<CatalogPane sale={sale} />}
        side={<CartPane sale={sale} />}
      />
      <SaleSheets sale={sale} />
    </>
  );
});

function PaneTabs({ sale }: OfSale) {
  const pane = useStore(sale, (state) => state.pane);
  const count = useStore(sale.register, (view) => view.cartItemCount);
  return (
    <Row wrap gap="none" style={styles.switcher}>
      <Segmented
        options={[
          { value: 'main', label: 'Products' },
          { value: 'side', label: `Cart (${count})` },
        ]}
        value={pane}
        onChange={sale.showPane}
        style={styles.tabs}
      />
      {sale.breakStatus}
    </Row>
  );
}

const styles = StyleSheet.create({
  switcher: { marginHorizontal: space.lg, marginBottom: space.sm },
  tabs: { flex: 1, minWidth: 180 },
});
