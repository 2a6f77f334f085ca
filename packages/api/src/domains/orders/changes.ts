import { Endpoint, type Id, path } from '../../paths';
import { mutation, type RequestBody, type ServiceCalls } from '../support';
import type { DiscountApproval } from './orders.types';

function approvalHeaders({ managerId, managerPin }: DiscountApproval) {
  return { 'X-Discount-Approval-Manager-Id': String(managerId), 'X-Discount-Approval-Manager-Pin': managerPin };
}

/** Changes to an order that is already saved. */
export function orderChanges(api: ServiceCalls) {
  return {
    updateOrderType: (orderId: Id, orderTypeId: Id) =>
      api.patch(Endpoint.ORDER_TYPE_UPDATE(orderId, orderTypeId), {}, mutation('updateOrderType')),
    updateCheckoutData: (orderId: Id, values?: readonly unknown[] | null) =>
      api.patch(Endpoint.ORDER_CHECKOUT_DATA(orderId), values ?? [], mutation('updateCheckoutData')),
    updateTableNumber: (orderId: Id, tableNumber: number | string) =>
      api.patch(Endpoint.ORDER_TABLE_NUMBER(orderId, tableNumber), {}, mutation('updateTableNumber')),
    updateGuest: (orderId: Id, customerId: Id) =>
      api.patch(Endpoint.ORDER_GUEST(orderId, customerId), {}, mutation('updateGuest')),
    mergeOrders: (body: RequestBody, key?: string) =>
      api.post(Endpoint.ORDER_MERGE, body, mutation('mergeOrders', key)),
    rejectOrder: (orderId: Id, body: RequestBody) =>
      api.put(Endpoint.ORDER_REJECT(orderId), body, mutation('rejectOrder')),
    updateOrderStatus: (body: RequestBody) =>
      api.put(Endpoint.ORDER_UPDATE_STATUS, body, mutation('updateOrderStatus')),
    sendReceipt: (orderId: Id, body: RequestBody) =>
      api.post(Endpoint.ORDER_SEND_RECEIPT(orderId), body, mutation('sendReceipt')),
    updateInternalOrderNote: (orderId: Id, internalEmployeeNote: string) =>
      api.put(Endpoint.ORDER_INTERNAL_NOTE(orderId), { internalEmployeeNote }, mutation('updateInternalOrderNote')),
    deleteInternalOrderNote: (orderId: Id) =>
      api.delete(Endpoint.ORDER_INTERNAL_NOTE(orderId), mutation('deleteInternalOrderNote')),

    // Lines
    addItemToOrder: (orderId: Id, body: RequestBody, key?: string) =>
      api.put(Endpoint.ORDER_DETAILS_ADD(orderId), body, mutation('addItemToOrder', key)),
    updateItemInOrder: (orderId: Id, body: RequestBody, key?: string) =>
      api.put(Endpoint.ORDER_DETAILS_UPDATE(orderId), body, mutation('updateItemInOrder', key)),
    reorderOrderDetails: (orderId: Id, orderDetailIds: readonly Id[]) =>
      api.put(Endpoint.ORDER_DETAILS_REORDER(orderId), { orderDetailIds }, mutation('reorderOrderDetails')),
    removeOrderDetailById: (orderId: Id, orderDetailId: Id) =>
      api.delete(Endpoint.ORDER_DETAILS_REMOVE(orderId, orderDetailId), mutation('removeOrderDetailById')),
    recordVoidEvent: (body: RequestBody) => api.post(Endpoint.VOID_EVENTS, body, mutation('recordVoidEvent')),

    // Discounts
    applyDiscount(orderId: Id, couponId: Id, amount: number, approval?: DiscountApproval | null, key?: string) {
      const options = {
        ...mutation('applyDiscount', key),
        extraHeaders: approval ? approvalHeaders(approval) : undefined,
      };
      return api.patch(Endpoint.ORDER_COUPON_APPLY(orderId, couponId, amount), {}, options);
    },
    reconcileCustomDiscount: (orderId: Id, body: RequestBody) =>
      api.patch(path`order/${orderId}/custom-discount`, body, mutation('applyDiscount')),
    removeDiscount: (orderId: Id, key?: string) =>
      api.patch(Endpoint.ORDER_COUPON_REMOVE(orderId), {}, mutation('removeDiscount', key)),

    // Deleting and restoring
    deleteOrder: (orderId: Id) => api.delete(Endpoint.ORDER_DELETE(orderId), mutation('deleteOrder')),
    softDeletePaidCashOrder: (orderId: Id) =>
      api.patch(Endpoint.ORDER_PAID_CASH_SOFT_DELETE(orderId), {}, mutation('softDeletePaidCashOrder')),
    hideDeletedOrderFromReports: (orderId: Id, reason: string | null = null) =>
      api.patch(Endpoint.ORDER_HIDE_DELETED_REPORTS(orderId), { reason }, mutation('hideDeletedOrderFromReports')),
    restoreOrder: (orderId: Id) => api.patch(Endpoint.ORDER_RESTORE(orderId), {}, mutation('restoreOrder')),
  };
}
