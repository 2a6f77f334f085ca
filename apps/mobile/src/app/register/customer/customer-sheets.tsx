/*
 * Joins the customer flow to the sheets that show it. `CustomerSheets` passes the flow's state
 * down and its methods as callbacks, and reads from the register's policy what the lounge part may
 * offer. `PurchaseHistory` is mounted while the history is open, and takes ticket, catalog and
 * session from the register. The sheets change nothing by themselves: each press ends in the
 * customer flow, the reorder or the register's actions.
 */
import { useStore } from '@brivel/core';
import { statedNumber } from '@brivel/core/values';
import type { ProductCardView } from '@brivel/register';
import type { StockedProduct } from '@brivel/sale-rules';
import { useMemo } from 'react';
import { CustomerLoyaltyPanel } from '../loyalty/customer-loyalty-panel';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { CustomerFlagAlertModal } from './customer-flag-alert-modal';
import { CustomerOrderHistoryModal } from './customer-order-history-modal';
import { CustomerPosContextModal } from './customer-pos-context-modal';

export function CustomerSheets({ sale }: OfSale) {
  const { customer, openOrder } = sale;
  const state = useStore(customer, (whole) => whole);
  const policy = useStore(sale.register, (view) => view.posPolicy);
  // Until a policy is there, the lounge is off and cannot be managed. Either of the two
  // capabilities is enough to manage it.
  return (
    <>
      <CustomerPosContextModal
        visible={state.contextOpen}
        context={state.context}
        loungeMembership={state.membership}
        loungeEnabled={policy?.features.loungeMembership === true}
        canManageLounge={Boolean(policy?.capabilities.administerPos || policy?.capabilities.approveOverrides)}
        busy={state.loading}
        onClose={customer.closeContext}
        onViewOrder={openOrder}
        onAddLastOrder={() => void customer.addLastOrder()}
        onSetPreference={customer.setPreference}
        onCheckInLounge={customer.checkInLounge}
        onActivateLounge={customer.activateLounge}
      />
      {state.historyOpen && <PurchaseHistory sale={sale} />}
      <CustomerFlagAlertModal flag={state.flag} onAcknowledge={customer.acknowledgeFlag} />
    </>
  );
}

/** A card has the regulator's figures as texts; the stock rule reads them from a cannabis record. */
function withCannabisModel(product: ProductCardView): StockedProduct {
  // Products without a barcode or inventory id pass unchanged. For the others an inventory id that
  // is no number, or is 0, becomes undefined, and an available quantity that states no number
  // stays undefined rather than turning into 0, which would read as sold out.
  if (!product.rldBarcode && !product.rldInventoryId) return product;
  const productCannabisModel = {
    barcodeId: product.rldBarcode,
    rldInventoryId: Number(product.rldInventoryId) || undefined,
    storeAvailableQuantity: product.quantity ?? undefined,
    rldAvailableQuantity: statedNumber(product.rldAvailableQuantity) ?? undefined,
  };
  return { ...product, productCannabisModel };
}

/**
 * Shows nothing for an anonymous sale or without a guest, even if the flow says that the history
 * is open.
 */
function PurchaseHistory({ sale: { register, customer, reorder, openOrder } }: OfSale) {
  const { selectedGuest, session, products, ...view } = useRegisterFields(
    register,
    'selectedGuest',
    'anonymousGuest',
    'session',
    'products',
    'ticketCart',
    'operatingStoreId',
    'loyaltyRedemption',
  );
  // Kept until `products` changes, so a change to the cart does not convert the whole catalog
  // again. It stands before the early return because hooks must run on every render.
  const currentCatalog = useMemo(() => products.map(withCannabisModel), [products]);
  if (!selectedGuest || view.anonymousGuest) return null;
  return (
    <CustomerOrderHistoryModal
      guest={selectedGuest}
      storeId={view.operatingStoreId}
      currencyCode={session.currencyCode}
      currentCatalog={currentCatalog}
      loyaltyContent={
        <CustomerLoyaltyPanel
          selectedGuest={selectedGuest}
          cart={view.ticketCart}
          businessType={session.businessType}
          operatingStoreId={view.operatingStoreId}
          loyaltyRedemption={view.loyaltyRedemption}
          onApplyLoyaltyReward={register.actions.onApplyLoyaltyReward}
        />
      }
      onClose={customer.closeHistory}
      onViewOrder={openOrder}
      onReorder={(orderId) => {
        // The history closes at once and does not wait for the reorder, whose promise is not
        // followed here.
        customer.closeHistory();
        void reorder.reorder(orderId);
      }}
    />
  );
}
