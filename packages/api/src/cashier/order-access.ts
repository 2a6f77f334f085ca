import { assertCanDeleteOrRemoveOrders, getActiveCashierSession } from '@brivel/core';
import type { CardPaymentModel, CashTenderPaymentModel, OrderBody, OrderSaveOptions } from '../domains';
import { brivelApi } from '../facade';
import type { Id } from '../paths';

const { orders, settings } = brivelApi;

interface Keyed {
  readonly idempotencyKey?: string;
}

/** The operation is refused, unsent, unless whoever stands at the register may delete orders. */
function forManagers<Args extends unknown[], Reply>(operation: (...args: Args) => Promise<Reply>) {
  return async (...args: Args): Promise<Reply> => {
    const session = getActiveCashierSession();
    assertCanDeleteOrRemoveOrders({
      profileRole: session.bearerToken ? session.profileRole : null,
      actingCashierId: session.cashierId,
      actingCashierRole: session.cashierRole,
    });
    return operation(...args);
  };
}

export const orderAccess = {
  orders: {
    getAdminOrder: orders.getAdminOrder,
    fetchReceiptPayUrl: orders.fetchReceiptPayUrl,
    saveRunningOrder: orders.saveRunningOrder,
    createCashierCheckout: (order: OrderBody, options?: OrderSaveOptions) =>
      orders.createCashierCheckout(order, options?.idempotencyKey, options?.extraHeaders),
    createCardReaderCheckout: orders.createCardReaderCheckout,
    createCardPayment: (orderId: Id, paymentIntentId: string, payment: CardPaymentModel, options?: Keyed) =>
      orders.createCardPayment(orderId, paymentIntentId, payment, options?.idempotencyKey),
    createPartialManualCardPayment: (orderId: Id, payment: CardPaymentModel, options?: Keyed) =>
      orders.createPartialManualCardPayment(orderId, payment, options?.idempotencyKey),
    markOrderAsPaid: orders.markOrderAsPaid,
    markCashPaid: (orderId: Id, payment: CashTenderPaymentModel, options?: Keyed) =>
      orders.markCashPaid(orderId, payment, options?.idempotencyKey),
    updateTip: (orderId: Id, tip: number, options?: Keyed) => orders.updateTip(orderId, tip, options?.idempotencyKey),
    reassignTipOwner: orders.reassignTipOwner,
    fetchTipOwnerAudit: orders.fetchTipOwnerAudit,
    updateOrderType: orders.updateOrderType,
    updateCheckoutData: orders.updateCheckoutData,
    updateTableNumber: orders.updateTableNumber,
    updateGuest: orders.updateGuest,
  },
  orderManagement: {
    fetchDeleted: orders.fetchDeletedCashierOrders,
    restore: forManagers(orders.restoreOrder),
    hideDeletedFromReports: forManagers(orders.hideDeletedOrderFromReports),
    delete: forManagers(orders.deleteOrder),
    reconcileCardReader: orders.reconcileCardReaderOrder,
    reconcileManualCard: orders.reconcileManualCardOrder,
    forcePay: orders.forcePayOrder,
    fetchCardReaderReconciliationAvailability: orders.fetchCardReaderReconciliationAvailability,
    merge: orders.mergeOrders,
    reject: orders.rejectOrder,
    updateStatus: orders.updateOrderStatus,
    sendReceipt: orders.sendReceipt,
    sendPaymentLink: orders.sendPaymentLink,
    applyDiscount: (orderId: Id, couponId: Id, amount: number) => orders.applyDiscount(orderId, couponId, amount),
    removeDiscount: orders.removeDiscount,
    requestKitchenPrint: orders.requestKitchenPrint,
    reserveKitchenAutoPrint: orders.reserveKitchenAutoPrint,
    completeKitchenAutoPrint: orders.completeKitchenAutoPrint,
    commitKitchenSend: orders.commitKitchenSend,
  },
  cds: {
    getRoutes: settings.fetchKdsRoutes,
    getOrderStatuses: settings.fetchAllOrderStatuses,
    getOrdersForRouteAndStatus: orders.fetchCdsOrdersForRoute,
    listDeliveryDrivers: settings.listDeliveryDriversForStore,
    sendSmsMessage: settings.sendSmsMessage,
    sendOrderReadyNotification: settings.sendOrderReadyNotification,
  },
};
