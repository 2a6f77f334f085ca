import { repriceCannabisCart } from '@brivel/sale-rules';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCartActions } from '../actions.types';
import { createBundleActions } from '../bundles/bundle-actions';
import { writeCart, writeSale } from '../cart-writes';
import { createOfferRedemption } from '../specials/redeem-offer';
import { createDiscountActions } from './discounts';
import { createLineEditActions } from './line-editors';
import { createLabelWeightKeeper, createLineLabelPrinter } from './line-label';
import { changeQuantity, removeLine } from './quantity';

export function createRestaurantPosCartActions(context: RestaurantPosActionContext): RestaurantPosCartActions {
  const { ticketRef, showReady } = context;

  return {
    ...createLineEditActions(context),
    ...createDiscountActions(context),
    ...createBundleActions(context),
    onRedeemMarketingOffer: createOfferRedemption(context),
    onPrintCartLineLabel: createLineLabelPrinter(context),
    onLabelWeightSaved: createLabelWeightKeeper(context),
    onIncreaseLine: (lineId) => changeQuantity(context, lineId, 1),
    onDecreaseLine: (lineId) => changeQuantity(context, lineId, -1),

    onRemoveLine: (lineId) => removeLine(context, lineId),

    onTipChange(selectedTipPercent, byCustomer) {
      const { selectedTipPercent: percentBefore, customerTip: earlier } = ticketRef.current;
      const customerTip = byCustomer ? { percentBefore, ...earlier, ...byCustomer } : null;
      if (writeSale(context, { selectedTipPercent, customerTip })) showReady();
    },

    onTaxExemptChange(taxExempt) {
      if (ticketRef.current.cart.length === 0) return;
      if (writeSale(context, { taxExempt })) showReady();
    },

    onSwitchEntireCartToAdultUse() {
      const fallback = context.cannabisCompliance?.local.fallback;
      if (!fallback?.eligible) return context.setTicketError(fallback?.reason || 'Adult-use fallback is unavailable.');
      if (
        writeCart(context, repriceCannabisCart(ticketRef.current.cart, 'ADULT_USE'), { cannabisSaleMode: 'ADULT_USE' })
      ) {
        showReady('Entire cart switched to adult-use pricing and limits.');
      }
    },
  };
}
