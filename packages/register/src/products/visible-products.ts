import type { PosOrderType, PosProduct } from '@brivel/records';
import { isRldCatalogProductAvailable } from '@brivel/regulator';
import { filterProductsForPos, isDineInOrderType, orderTypeReference } from '@brivel/sale-rules';
import type { Holdings } from '../state/holdings';
import { currentMinute, MINUTE_MS } from '../state/register-state';
import { areSame, rememberLast } from '../state/remember';
import { timeZoneOf } from '../state/store-facts';

function sellableProducts(
  products: readonly PosProduct[],
  orderType: PosOrderType | undefined,
  timeZone: string,
  minute: number,
): readonly PosProduct[] {
  const dineIn = isDineInOrderType(orderTypeReference(orderType));
  const options = { orderTypeId: orderType?.id, dineIn, timeZone, now: minute * MINUTE_MS };
  return filterProductsForPos(products, [], options).filter(isRldCatalogProductAvailable);
}

/** Gives the reader of what the loaded page offers now: for this order type, at this hour. */
export function createVisibleProducts(register: Holdings): () => readonly PosProduct[] {
  const filter = rememberLast(sellableProducts);
  let visible: readonly PosProduct[] = [];

  register.reactor.whileOpen((run) =>
    run.every(1000, () => {
      const clockMinute = currentMinute();
      if (clockMinute !== register.getState().clockMinute) register.setState({ clockMinute });
    }),
  );

  return () => {
    const state = register.getState();
    const { snapshot, ticket } = state;
    const orderType = snapshot?.storeContext?.orderTypes.find(({ id }) => id === ticket.selectedOrderTypeId);
    const sellable = filter(state.products, orderType, timeZoneOf(snapshot), state.clockMinute);
    // A minute that changes nothing must not draw the shelf again.
    if (!areSame(sellable, visible)) visible = sellable;
    return visible;
  };
}
