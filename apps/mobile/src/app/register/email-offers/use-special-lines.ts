import { useStore } from '@brivel/core';
import type { CartLineItem } from '@brivel/records';
import type { RestaurantPosViewModel } from '@brivel/register';
import { useCallback, useMemo } from 'react';
import type { SaleRegister } from '../sale-register';
import type { SaleScreenFlow } from '../sale-screen/sale-screen-flow';

const coversEachUnit = (line: CartLineItem) =>
  line.marketingOfferQuantityEach ?? line.marketingOfferTerms?.quantityEach;

const isReusable = (line: CartLineItem, { selectedGuest }: RestaurantPosViewModel) =>
  selectedGuest !== null && coversEachUnit(line) === true && !line.marketingOfferTerms?.redemptionGroup;

const isSingleUnit = (line: CartLineItem) => coversEachUnit(line) === false;

/** The same set for as long as it has the same members, or every tap would draw all lines again. */
function useSpecialLineIds(register: SaleRegister, holds: typeof isReusable): ReadonlySet<string> {
  const ids = useStore(register, (view) =>
    view.ticketCart
      .filter((line) => line.marketingOfferCode && holds(line, view))
      .map((line) => line.lineId)
      .join('\n'),
  );
  return useMemo(() => new Set(ids.split('\n')), [ids]);
}

async function reuseSpecial({ register, offerLookup }: SaleScreenFlow, lineId: string): Promise<void> {
  const { ticketCart, selectedGuest } = register.getState();
  const guestId = selectedGuest?.id ?? null;
  const line = ticketCart.find((each) => each.lineId === lineId);
  if (!line?.marketingOfferCode || offerLookup.getState().busy) return;

  await offerLookup.lookUp(
    line.marketingOfferCode,
    {
      isCurrent() {
        const now = register.getState();
        return now.ticketCart === ticketCart && (now.selectedGuest?.id ?? null) === guestId;
      },
      onResolved(resolution, isCurrent) {
        if (resolution.customer.id !== guestId) throw new Error('The ticket customer no longer matches this offer.');
        if (!resolution.offer.terms?.quantityEach) throw new Error('Only 1 allowed for this special.');
        return register.actions.onRedeemMarketingOffer(resolution, undefined, guestId, isCurrent);
      },
    },
    false,
    'LOOKUP',
    line.productId,
  );
}

/** The cart panel's inputs for the lines that carry a personal offer. */
export function useSpecialLines(sale: SaleScreenFlow) {
  return {
    reusableSpecialLineIds: useSpecialLineIds(sale.register, isReusable),
    singleUnitSpecialLineIds: useSpecialLineIds(sale.register, isSingleUnit),
    reuseSpecialBusy: useStore(sale.offerLookup, (state) => state.busy),
    onReuseSpecial: useCallback((lineId: string) => reuseSpecial(sale, lineId), [sale]),
  };
}
