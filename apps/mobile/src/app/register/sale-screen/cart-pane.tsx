import { useStore } from '@brivel/core';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { useLayout } from '@brivel/ui';
import { memo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PersonalOffersPanel } from '../../guests';
import { CartPanel } from '../cart/cart-panel';
import { CheckoutOptions } from '../checkout/checkout-options';
import { CheckoutPanel } from '../checkout/checkout-panel';
import type { CheckoutPanelProps, CheckoutRoom } from '../checkout/checkout.types';
import { useSpecialLines } from '../email-offers/use-special-lines';
import { useRegisterFields } from '../sale-register';
import { ChargeHint } from './charge-hint';
import { LeftOrderHint } from './left-order-hint';
import type { OfSale, SaleScreenFlow } from './sale-screen-flow';

const LABELLING_BUSINESSES = ['restaurant', 'cannabis', 'retail'];

/** A dispensary's limits take this much, and it is set aside before the first line, so that the foot never changes. */
const LIMITS_HEIGHT = 125;

function roomIn(height: number): CheckoutRoom {
  if (height >= 680) return 'ample';
  return height >= 440 ? 'short' : 'least';
}

export const CartPane = memo(function CartPane({ sale }: OfSale) {
  const { register, offerLookup } = sale;
  const { actions } = register;
  const view = useRegisterFields(
    register,
    'session',
    'cart',
    'cartItemCount',
    'cannabisCompliance',
    'cannabisRoomType',
  );
  const specialLines = useSpecialLines(sale);
  const { businessType } = view.session;
  const [height, setHeight] = useState(Number.POSITIVE_INFINITY);
  const checkout = useCheckout(sale, roomIn(height - (isCannabisBusiness(businessType) ? LIMITS_HEIGHT : 0)));
  const { selectedGuest, operatingStoreId } = checkout;

  return (
    // A screen behind another measures 0.
    <View style={styles.pane} onLayout={({ nativeEvent }) => setHeight((known) => nativeEvent.layout.height || known)}>
      <CartPanel
        {...specialLines}
        cart={view.cart}
        itemCount={view.cartItemCount}
        onIncreaseLine={actions.onIncreaseLine}
        onDecreaseLine={sale.lineTaps.decrease}
        onRemoveLine={sale.lineTaps.remove}
        onEditCartLine={actions.onEditCartLine}
        onOpenLineDiscount={sale.discounts.openLineDiscount}
        showPrintLabel={LABELLING_BUSINESSES.includes(businessType)}
        onPrintCartLineLabel={sale.labels.openLine}
        onPrintAllLabels={sale.labels.openTicket}
        cannabisCompliance={view.cannabisCompliance}
        onSwitchEntireCartToAdultUse={sale.switchToAdultUse}
        showPurchaseLimitNotices={false}
        cannabisRoomType={view.cannabisRoomType}
        onCannabisRoomTypeChange={actions.onCannabisRoomTypeChange}
        cannabisRoomSelectionLocked={sale.workspace.lockedCannabisRoomType !== undefined}
      >
        <CheckoutOptions {...checkout}>
          {selectedGuest && operatingStoreId !== null && (
            <PersonalOffersPanel guestId={selectedGuest.id} storeId={operatingStoreId} onSelect={offerLookup.lookUp} />
          )}
        </CheckoutOptions>
      </CartPanel>
      <CheckoutPanel {...checkout}>
        <LeftOrderHint sale={sale} />
        <ChargeHint sale={sale} />
      </CheckoutPanel>
    </View>
  );
});

function useCheckout(sale: SaleScreenFlow, room: CheckoutRoom): CheckoutPanelProps {
  const { actions } = sale.register;
  const { isSplit } = useLayout();
  const addressBusy = useStore(sale, (state) => state.addressBusy);
  const { checkout, ticketCart, session, ...view } = useRegisterFields(
    sale.register,
    'checkout',
    'ticketCart',
    'session',
    'cashOnDelivery',
    'taxIncludedPricing',
    'tipPercent',
    'paymentOptions',
    'selectedPaymentOptionId',
    'selectedGuest',
    'loyaltyRedemption',
    'cartDiscount',
    'canSendToKitchen',
    'latestOrderId',
    'operatingStoreId',
    'tokenConfigured',
    'cannabisCompliance',
    'checkoutReady',
    'saveTicketReady',
  );
  return {
    ...view,
    room,
    isColumn: isSplit,
    summary: checkout,
    cart: ticketCart,
    businessType: session.businessType,
    checkoutReady: view.checkoutReady && !addressBusy,
    saveTicketReady: view.saveTicketReady && !addressBusy,
    onTipChange: actions.onTipChange,
    onTaxExemptChange: actions.onTaxExemptChange,
    onApplyLoyaltyReward: actions.onApplyLoyaltyReward,
    onSaveTicket: actions.onSaveTicket,
    onClearCart: actions.onClearCart,
    onSendToKitchen: actions.onSendToKitchen,
    onOpenDiscount: sale.discounts.openSheet,
    onOpenChargeSheet: sale.payment.charge,
  };
}

const styles = StyleSheet.create({ pane: { flex: 1 } });
