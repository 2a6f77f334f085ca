import { textOf } from '@brivel/core/values';
import { savedOrderItemCurrentDiscount } from '@brivel/sale-rules';
import { CouponProductPicker, PosDiscountAuthorizationModal, ProductDiscountModal } from '../../register';
import { couponCustomerId } from '../order-actions/coupon-actions';
import { minimumLineAmount, orderDiscountDraft } from '../order-actions/order-discount';
import type { OrderView } from './section';

const NO_CART = [] as const;

export function DiscountSheets({ flow, state, facts }: OrderView) {
  const { order } = facts;
  const { lineUnderDiscount: line, productCoupon } = state;
  const couponCode = textOf(order.couponModel?.couponCode);
  const failure = state.message?.isFailure ? state.message.text : null;
  const removeDiscount = () => void flow.handleOrderDiscount(null);
  return (
    <>
      {line && (
        <ProductDiscountModal
          visible
          productName={line.name}
          unitPrice={line.unitPrice}
          quantity={line.quantity}
          currentDiscount={savedOrderItemCurrentDiscount(line)}
          failure={failure}
          onApply={(discount) => void flow.handleItemDiscount(discount)}
          onCancel={flow.closeDiscountSheets}
        />
      )}
      {productCoupon && (
        <CouponProductPicker
          coupon={productCoupon}
          initialCart={NO_CART}
          onCancel={flow.cancelCouponProduct}
          onConfirm={flow.handleCouponProductConfirm}
        />
      )}
      <PosDiscountAuthorizationModal
        visible={state.sheets.discount === true}
        policy={state.policy}
        subtotal={order.subTotal}
        cartLines={order.items}
        minimumLineAmount={minimumLineAmount(facts.cannabis)}
        checkoutDraft={orderDiscountDraft(facts, state)}
        hasOtherDiscounts={couponCode !== ''}
        storeId={order.storeId ?? null}
        customerId={couponCustomerId(state.guest)}
        currentDiscount={order.discount > 0 ? { label: 'Custom Amount', mode: 'fixed', value: order.discount } : null}
        onAuthorized={(selection) => void flow.handleOrderDiscount(selection)}
        failure={failure}
        onRemove={removeDiscount}
        onCancel={flow.closeDiscountSheets}
        coupon={{
          code: state.promoCode,
          onCodeChange: flow.setPromoCode,
          latestOrderId: order.id,
          busy: state.busy,
          error: failure,
          applied: couponCode ? { code: couponCode, amount: order.discount } : null,
          onSelectProduct: flow.chooseCouponProduct,
          onApply: () => flow.handleApplyPromo(),
          onApplyCode: (code) => flow.handleApplyPromo(code),
          onRemove: removeDiscount,
        }}
      />
    </>
  );
}
