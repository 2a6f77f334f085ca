/*
 * Connects the sale's discounts flow to the windows that it can open: the discount of one line,
 * the product picker of a coupon, and the cart discount with its coupon and email sections. The
 * wrappers read what their window needs from the register and pass the flow's methods on as
 * handlers. Mounting is what opens a window, so visible is constant, and state held inside one is
 * gone once it closes.
 */
import { useStore } from '@brivel/core';
import { isCannabisBusiness, unitPriceOutsideDeals } from '@brivel/sale-rules';
import { isLoading, useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { CouponProductPicker } from './coupon-product-picker';
import { currentLineDiscount } from './discounts-flow';
import { PosDiscountAuthorizationModal } from './pos-discount-authorization-modal';
import { ProductDiscountModal } from './product-discount-modal';

/** Each exists only while it is open, so a tap on the ticket draws none of them. */
export function DiscountSheets({ sale }: OfSale) {
  const { discounts } = sale;
  const saleMode = useStore(sale.register, (view) => view.cannabisSaleMode);
  const { lineId, pickerRequest, sheetOpen } = useStore(discounts, (state) => state);
  return (
    <>
      {lineId !== null && <LineDiscountSheet sale={sale} lineId={lineId} />}
      {pickerRequest && (
        <CouponProductPicker
          coupon={pickerRequest.coupon}
          initialCart={pickerRequest.cart}
          saleMode={saleMode}
          onCancel={discounts.closePicker}
          onConfirm={discounts.addCouponProduct}
        />
      )}
      {sheetOpen && <CartDiscountSheet sale={sale} />}
    </>
  );
}

/**
 * The discount is counted from the price outside deals, not from the one charged. A line at 4 in a
 * deal that costs 4.99 otherwise is shown with 4.99.
 */
function LineDiscountSheet({ sale: { register, discounts }, lineId }: OfSale & { readonly lineId: string }) {
  const line = useStore(register, (view) => view.ticketCart.find((each) => each.lineId === lineId));
  // The line may leave the ticket while its discount is open, and then there is nothing to draw.
  if (!line) return null;
  return (
    <ProductDiscountModal
      visible
      productName={line.name}
      unitPrice={unitPriceOutsideDeals(line)}
      quantity={line.quantity}
      currentDiscount={currentLineDiscount(line)}
      onApply={discounts.setLineDiscount}
      onCancel={discounts.closeLineDiscount}
    />
  );
}

function CartDiscountSheet({ sale: { register, discounts, offerLookup } }: OfSale) {
  const couponText = useStore(discounts, (state) => state.couponText);
  const lookup = useStore(offerLookup, (state) => state);
  const isBusy = useStore(register, isLoading);
  // Each field read from view below has to be named in this list.
  const view = useRegisterFields(
    register,
    'session',
    'error',
    'ticketCart',
    'checkout',
    'posPolicy',
    'cartDiscount',
    'loyaltyRedemption',
    'hasOrderPromo',
    'appliedPromo',
    'operatingStoreId',
    'latestOrderId',
    'selectedGuest',
    'anonymousGuest',
  );
  // A minimum of one cent holds for a cannabis business, and the 0 for others switches that floor
  // off. An anonymous guest is passed on as no customer, even if a guest is selected. Removal
  // calls setCartDiscount with null, the same method that takes an authorized discount.
  return (
    <PosDiscountAuthorizationModal
      visible
      minimumLineAmount={isCannabisBusiness(view.session.businessType) ? 0.01 : 0}
      cartLines={view.ticketCart}
      policy={view.posPolicy}
      subtotal={view.checkout.subtotal}
      checkoutDraft={view.checkout}
      hasOtherDiscounts={Boolean(view.loyaltyRedemption) || view.hasOrderPromo}
      storeId={view.operatingStoreId}
      customerId={view.anonymousGuest ? null : (view.selectedGuest?.id ?? null)}
      currentDiscount={view.cartDiscount}
      onCancel={discounts.closeSheet}
      onRemove={() => discounts.setCartDiscount(null)}
      onAuthorized={discounts.setCartDiscount}
      emailSpecial={{
        code: lookup.code,
        busy: lookup.busy,
        onCodeChange: offerLookup.setCode,
        onLookup: discounts.lookUpEmailSpecial,
      }}
      coupon={{
        code: couponText,
        latestOrderId: view.latestOrderId,
        busy: isBusy,
        error: view.error,
        applied: view.appliedPromo,
        onCodeChange: discounts.setCouponText,
        onApply: discounts.applyCouponText,
        onApplyCode: register.actions.onApplyCouponCode,
        onSelectProduct: discounts.pickProductFor,
      }}
    />
  );
}
