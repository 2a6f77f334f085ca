import { asRecord, positiveIdOf, textOf } from '@brivel/core/values';
import { isPosDeliveryOrderType } from '@brivel/payments';
import { CartAllLabelsModal } from '../../labels';
import { CashPaymentModal, StripeCardReaderModal } from '../../payments';
import { CannabisGramLimitModal } from '../../regulator';
import { AddProductToOrderModal } from '../add-product';
import { OrderCheckoutFieldsModal } from '../edit-details';
import { remainingChargeCents } from '../order-actions/order-money';
import type { OrderSheet } from '../order-actions/order-state';
import { RefundModal } from '../refund';
import { RldSaleVoidModal } from '../state-reporting';
import { ReassignTipOwnerModal } from '../tip-owner';
import { DiscountSheets } from './discount-sheets';
import { declineOf } from './payment-notices';
import type { OrderView } from './section';
import { TipSheet } from './tip-sheet';
import { tipOwnerOf } from './transactions';

export function OrderSheets(view: OrderView) {
  const { flow, state, facts } = view;
  const { order, cannabis, canEditOrder } = facts;
  const { busy, compliance, labelLines, readerCharge } = state;
  const { orderId, loadOrder, setMessage } = flow;
  /** One that was opened with a right stays closed to a cashier without it, who may have taken over meanwhile. */
  const sheet = (name: OrderSheet, isAllowed = true) => ({
    visible: isAllowed && state.sheets[name] === true,
    onClose: () => flow.closeSheet(name),
  });
  const editor = { orderId, storeId: order.storeId, busy, setMessage };
  const orderType = asRecord(order.orderTypeModel);
  return (
    <>
      {labelLines && (
        <CartAllLabelsModal
          lines={labelLines}
          businessType={cannabis ? 'cannabis' : facts.businessType}
          restaurantName={
            textOf(order.restaurantName || order.storeName) || state.viewer.session.tenantName || 'Brivel'
          }
          onClose={flow.closeLabels}
        />
      )}
      <TipSheet {...view} />
      {cannabis && (
        <CashPaymentModal
          {...sheet('cash')}
          totalDue={remainingChargeCents(order) / 100}
          onConfirm={(tender) => void flow.handleSavedCashPayment(tender)}
        />
      )}
      <CannabisGramLimitModal
        error={state.gramLimit}
        orderId={orderId}
        storeId={order.storeId}
        onClose={flow.closeGramLimit}
        onRemoveOrReplace={canEditOrder ? flow.handleRemoveOrReplaceAffected : undefined}
        onDecreaseQuantity={canEditOrder ? flow.decreaseAffectedSavedOrderQuantity : undefined}
        onAuthorized={flow.handleGapSaleAuthorized}
      />
      <RefundModal
        {...sheet('refund', facts.canRefund)}
        payments={order.orderPayments}
        rldStatus={facts.hasRldCompliance ? compliance?.status || 'UNKNOWN' : undefined}
        onSubmit={flow.handleRefund}
      />
      <AddProductToOrderModal
        {...sheet('addProduct')}
        order={order}
        busy={busy}
        setMessage={setMessage}
        menuId={state.menuId}
        onConfigured={flow.handleAddItem}
      />
      <DiscountSheets {...view} />
      <OrderCheckoutFieldsModal
        {...sheet('checkoutFields')}
        {...editor}
        currentOrderType={order.orderType}
        currentOrderTypeId={positiveIdOf(order.orderTypeId ?? orderType.orderTypeId ?? orderType.id)}
        currentTableNumber={order.tableNumber}
        existingRows={order.orderCheckoutDataList}
        onSubmit={flow.saveDetails}
      />
      <ReassignTipOwnerModal
        {...sheet('tipOwner', facts.canReassignTip)}
        {...editor}
        {...tipOwnerOf(facts)}
        cannabis={cannabis}
        tipAmount={facts.tip}
        onSaved={loadOrder}
      />
      <RldSaleVoidModal {...sheet('rldVoid')} busy={busy} onSubmit={flow.submitRldVoid} />
      {readerCharge && facts.cardPaymentsAllowed && (
        <StripeCardReaderModal
          visible
          {...readerCharge}
          requireOnline={isPosDeliveryOrderType(order.orderTypeModel ?? order.orderType)}
          recognition={null}
          earlierDecline={declineOf(view)}
          onClose={flow.closeCardReader}
          onDecline={flow.handleOrderDetailsReaderDecline}
          onSuccess={flow.handleOrderDetailsReaderSuccess}
        />
      )}
    </>
  );
}
