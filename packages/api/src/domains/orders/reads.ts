import { asRecord, statedNumber, trimmedText, type UnknownRecord } from '@brivel/core/values';
import { Endpoint, formQuery, type Id, type Moment } from '../../paths';
import { LONG_WORK, orderRangeResult, type ServiceCalls, whenNotFound } from '../support';
import { readLean } from './lean-path';
import type {
  CdsRouteQuery,
  ClientOrderLookup,
  KdsFeedQuery,
  ReceiptPayLink,
  SalesAuditFilter,
  StoreNotificationQuery,
  StoreRange,
} from './orders.types';

/**
 * The order, with its id as a number. An answer that is another order, or none, says nothing of what was ordered or paid:
 * printed, it would be an empty ticket. Only an order has a total, so one with a total may leave out its id.
 */
function orderReply(reply: unknown, orderId: Id): UnknownRecord {
  const order = asRecord(reply);
  const id = Number(orderId);
  const isAsked = order.id == null ? statedNumber(order.totalAmount) !== null : Number(order.id) === id;
  if (!isAsked) throw new Error('The service did not send this order. Try again.');
  return { ...order, id };
}

/** Finding and listing orders, their audits, and the feeds of the displays. */
export function orderReads(api: ServiceCalls) {
  const readRange = (summaryPath: string, fullPath: string) =>
    whenNotFound(api.getWithHeaders(summaryPath, LONG_WORK), () => api.getWithHeaders(fullPath, LONG_WORK)).then(
      orderRangeResult,
    );

  return {
    /** The order as the service sends it, not yet normalised. */
    getAdminOrder: async (orderId: Id) => orderReply(await api.get(Endpoint.ORDER_ADMIN(orderId)), orderId),
    fetchKdsOrderSync: (storeId: Id, clientOrderKey: string) =>
      api.get<ClientOrderLookup>(Endpoint.ORDER_KDS_SYNC(storeId, clientOrderKey)),
    fetchReceiptPayUrl: (orderId: Id) => api.get<ReceiptPayLink>(Endpoint.ORDER_RECEIPT_PAY_URL(orderId)),
    fetchUnpaidOrders: () => whenNotFound(api.get(Endpoint.ORDER_UNPAID_SUMMARY), () => api.get(Endpoint.ORDER_UNPAID)),
    fetchCashierOrdersByRange: ({ storeId, from, to }: StoreRange) =>
      readRange(
        Endpoint.ORDER_CASHIER_RANGE_SUMMARY(storeId, from, to),
        Endpoint.ORDER_CASHIER_RANGE(storeId, from, to),
      ),
    fetchDeletedCashierOrders: ({ storeId, from, to }: StoreRange) =>
      readRange(
        Endpoint.ORDER_CASHIER_DELETED_RANGE_SUMMARY(storeId, from, to),
        Endpoint.ORDER_CASHIER_DELETED_RANGE(storeId, from, to),
      ),
    fetchInternalOrderNote: (orderId: Id) => api.get(Endpoint.ORDER_INTERNAL_NOTE(orderId)),
    fetchInternalOrderNotes: ({ storeId, from, to }: StoreRange) =>
      api.get(Endpoint.ORDER_INTERNAL_NOTES_RANGE(storeId, from, to)),
    fetchStoreNotifications: ({ afterId, startDate, endDate, storeId }: StoreNotificationQuery) =>
      api.get(Endpoint.STORE_NOTIFICATIONS(afterId, startDate, endDate, storeId)),

    fetchTipOwnerAudit: (orderId: Id) => api.get(Endpoint.ORDER_TIP_OWNER_AUDIT(orderId)),
    fetchOrderSalesAudit: (orderId: Id) => api.get(Endpoint.ORDER_SALES_AUDIT_FOR_ORDER(orderId)),
    fetchSalesAudit: ({ storeId, from, to, auditType }: SalesAuditFilter = {}) =>
      api.get(
        Endpoint.ORDER_SALES_AUDIT(formQuery({ storeId, from, to, auditType: trimmedText(auditType) || null })),
        LONG_WORK,
      ),
    fetchVoidEvents: (storeId: Id, from: Moment, to: Moment) =>
      api.get(Endpoint.VOID_EVENTS_FOR_RANGE(storeId, from, to), LONG_WORK),

    fetchCdsOrdersForRoute({ fromMillis, toMillis, routeName, status, storeId }: CdsRouteQuery) {
      const route = [fromMillis, toMillis, routeName, status, storeId] as const;
      return readLean(
        'cdsRoute',
        () => api.get(Endpoint.ORDER_CDS_ROUTE_SUMMARY(...route), { domain: 'infrastructure' }),
        () => api.get(Endpoint.ORDER_CDS_ROUTE(...route), { domain: 'infrastructure' }),
      );
    },
    fetchKdsOrdersFeed: ({ storeId, routeId, states, statuses }: KdsFeedQuery) =>
      readLean(
        'kdsFeed',
        () => api.get(Endpoint.KDS_ORDERS_FEED_SUMMARY(storeId, routeId, states, statuses)),
        () => api.get(Endpoint.KDS_ORDERS_FEED(storeId, routeId, states, statuses)),
      ),
  };
}
