import { encoded, path, withQuery, type Id, type Moment } from './escape';

export const ORDER_PATHS = {
  // Order lookup and lists
  ORDER_BY_MOBILE_SUMMARY: (mobileNumber: string) => path`order/mobileNumber/${encoded(mobileNumber)}/summary`,
  ORDER_BY_MOBILE: (mobileNumber: string) => path`order/mobileNumber/${encoded(mobileNumber)}`,
  ORDER_UNPAID_SUMMARY: 'order/paid/false/summary',
  ORDER_UNPAID: 'order/paid/false',
  ORDER_BY_CUSTOMER_ID: (customerId: Id) => path`order/getByCustomerId/${encoded(customerId)}`,
  ORDER_ADMIN: (orderId: Id) => path`order/admin/${orderId}`,
  ORDER_ADMIN_RECONCILE_SAVED_TAX: 'order/admin/reconcile-saved-tax',
  ORDER_INTERNAL_NOTE: (orderId: Id) => path`order/internal-notes/${orderId}`,
  ORDER_INTERNAL_NOTES_RANGE: (storeId: Id, from: Moment, to: Moment) =>
    path`order/internal-notes?storeId=${storeId}&from=${from}&to=${to}`,
  ORDER_RECEIPT_PAY_URL: (orderId: Id) => path`order/admin/${orderId}/receipt-pay-url`,
  ORDER_CASHIER_RANGE: (storeId: Id, from: Moment, to: Moment) =>
    path`order/cashier/order-range?from=${from}&to=${to}&storeId=${storeId}`,
  ORDER_CASHIER_RANGE_SUMMARY: (storeId: Id, from: Moment, to: Moment) =>
    path`order/cashier/order-range/summary?from=${from}&to=${to}&storeId=${storeId}`,
  ORDER_CASHIER_DELETED_RANGE: (storeId: Id, from: Moment, to: Moment) =>
    path`order/cashier/order-range/deleted?storeId=${storeId}&from=${from}&to=${to}`,
  ORDER_CASHIER_DELETED_RANGE_SUMMARY: (storeId: Id, from: Moment, to: Moment) =>
    path`order/cashier/order-range/deleted/summary?storeId=${storeId}&from=${from}&to=${to}`,
  STORE_NOTIFICATIONS: (afterId: Id, startDate: Moment, endDate: Moment, storeId: Id) =>
    path`notification/${afterId}/${startDate}/${endDate}/${storeId}`,
  ORDER_SALES_AUDIT_FOR_ORDER: (orderId: Id) => path`order/${orderId}/sales-audit`,
  ORDER_SALES_AUDIT: (formEncodedQuery?: string | null) =>
    formEncodedQuery ? `order/sales-audit?${formEncodedQuery}` : 'order/sales-audit',
  VOID_EVENTS: 'void-events',
  VOID_EVENTS_FOR_RANGE: (storeId: Id, from: Moment, to: Moment) =>
    path`void-events?storeId=${storeId}&from=${from}&to=${to}`,

  // Order saving, payment and changes
  ORDER_KIOSK_SAVE: 'order/kiosk/save',
  ORDER_CASHIER_CHECKOUT: 'order/cashier/checkout',
  ORDER_CARD_READER_CHECKOUT: (gatewayLabel: Id, paymentIntentId: string) =>
    path`order/kiosk/card-reader/${gatewayLabel}/${paymentIntentId}`,
  ORDER_CARD_PAYMENT: (orderId: Id, paymentIntentId: string) =>
    path`order/payment/paid/card-reader/${orderId}/${paymentIntentId}`,
  ORDER_FORCE_PAY: (orderId: Id) => path`order/payment/paid/force/${orderId}`,
  ORDER_CARD_READER_RECONCILE: (orderId: Id) => path`order/payment/reconcile/card-reader/${orderId}`,
  ORDER_CARD_READER_RECONCILE_AVAILABILITY: (orderId: Id) =>
    path`order/payment/reconcile/card-reader/${orderId}/availability`,
  ORDER_MANUAL_CARD_RECONCILE: (orderId: Id) => path`order/payment/reconcile/manual-card/${orderId}`,
  ORDER_CASH_PAID: (orderId: Id) => path`order/paid/cash/${orderId}`,
  ORDER_CASHIER_PAYMENT: (orderId: Id) => path`order/payment/partial-pay/cash/${orderId}`,
  ORDER_PARTIAL_MANUAL_CARD: (orderId: Id) => path`order/payment/partial-pay/manual-card/${orderId}`,
  ORDER_PARTIAL_PAY_SQUARE_TERMINAL: (orderId: Id) => path`order/payment/partial-pay/square-terminal/${orderId}`,
  ORDER_PARTIAL_PAY_NMI_TERMINAL: (orderId: Id) => path`order/payment/partial-pay/nmi-terminal/${orderId}`,
  ORDER_MARK_PAID: (orderId: Id) => path`order/paid/${orderId}`,
  ORDER_TIP: (orderId: Id, tip: number) => path`order/${orderId}/tip/${tip}`,
  ORDER_TYPE_UPDATE: (orderId: Id, orderTypeId: Id) => path`order/${orderId}/orderType/${orderTypeId}`,
  ORDER_CHECKOUT_DATA: (orderId: Id) => path`order/${orderId}/checkout-data`,
  ORDER_TABLE_NUMBER: (orderId: Id, tableNumber: Id) => path`order/${orderId}/tableNumber/${tableNumber}`,
  ORDER_GUEST: (orderId: Id, customerId: Id) => path`order/${orderId}/customer/${customerId}`,
  ORDER_MERGE: 'order/merge',
  ORDER_REJECT: (orderId: Id) => path`order/${orderId}/reject`,
  ORDER_UPDATE_STATUS: 'order/update/status',
  ORDER_SEND_RECEIPT: (orderId: Id) => path`order/send-receipt/${orderId}`,
  ORDER_PAYMENT_LINK: (orderId: Id) => path`order/payment/payment-link/${orderId}`,
  ORDER_COUPON_APPLY: (orderId: Id, couponId: Id, discountAmount: number) =>
    path`order/${orderId}/coupon/${couponId}/${discountAmount}`,
  ORDER_COUPON_REMOVE: (orderId: Id) => path`order/${orderId}/remove-coupon`,
  ORDER_DELETE: (orderId: Id) => path`order/${orderId}`,
  ORDER_PAID_CASH_SOFT_DELETE: (orderId: Id) => path`order/${orderId}/paid-cash-delete`,
  ORDER_HIDE_DELETED_REPORTS: (orderId: Id) => path`order/${orderId}/hide-from-deleted-reports`,
  ORDER_RESTORE: (orderId: Id) => path`order/${orderId}/restore`,
  ORDER_TIP_OWNER: (orderId: Id) => path`order/${orderId}/tip-owner`,
  ORDER_TIP_OWNER_AUDIT: (orderId: Id) => path`order/${orderId}/tip-owner/audit`,
  ORDER_DETAILS_ADD: (orderId: Id) => path`order-details/${orderId}/add`,
  ORDER_DETAILS_UPDATE: (orderId: Id) => path`order-details/${orderId}/update`,
  ORDER_DETAILS_REORDER: (orderId: Id) => path`order-details/${orderId}/reorder`,
  ORDER_DETAILS_REMOVE: (orderId: Id, orderDetailId: Id) => path`order-details/${orderId}/${orderDetailId}`,
  ORDER_SPLIT_SUMMARY: (orderId: Id) => path`order/${orderId}/split-summary`,
  ORDER_SPLIT_CHECKS: (orderId: Id) => path`order/${orderId}/split-checks`,
  ORDER_SPLIT_CHECK_VALIDATE: (orderId: Id) => path`order/${orderId}/split-checks/validate`,
  ORDER_SPLIT_ITEM_DRAFTS: (orderId: Id) => path`order/${orderId}/split-checks/item`,
  ORDER_SPLIT_CHECKS_BATCH: (orderId: Id) => path`order/${orderId}/split-checks/batch`,

  // Kitchen, display routes and print jobs
  ORDER_KITCHEN_AUTO_PRINT_RESERVE: (orderId: Id) => path`order/${orderId}/kitchen-auto-print/reserve`,
  ORDER_KITCHEN_AUTO_PRINT_COMPLETE: (orderId: Id) => path`order/${orderId}/kitchen-auto-print/complete`,
  ORDER_KITCHEN_SEND_PREVIEW: (orderId: Id) => path`order/${orderId}/kitchen-send-preview`,
  ORDER_KITCHEN_SEND_COMMIT: (orderId: Id) => path`order/${orderId}/kitchen-send-commit`,
  ORDER_KDS_SYNC: (storeId: Id, clientOrderKey: string) =>
    path`kds/orders/sync?storeId=${storeId}&clientOrderKey=${encoded(clientOrderKey)}`,
  ORDER_PENDING_ONLINE_KITCHEN_PRINT: (storeId: Id, from: Moment, to: Moment, limit = 20) =>
    path`order/cashier/online-orders/pending-kitchen-print?storeId=${storeId}&from=${from}&to=${to}&limit=${limit}`,
  ORDER_PREORDER_PRINT_JOB_CLAIM: (storeId: Id, stationId?: Id | null) =>
    path`order/preorder/print-jobs/claim?storeId=${storeId}` +
    (stationId ? `&stationId=${encodeURIComponent(stationId)}` : ''),
  ORDER_PREORDER_PRINT_JOB_COMPLETE: (printJobId: Id) => path`order/preorder/print-jobs/${printJobId}/complete`,
  ORDER_CDS_ROUTE: (fromMillis: Moment, toMillis: Moment, routeName: string, status: string, storeId: Id) =>
    path`order/${fromMillis}/${toMillis}/${encoded(routeName)}/${encoded(status)}?storeId=${storeId}`,
  ORDER_CDS_ROUTE_SUMMARY: (fromMillis: Moment, toMillis: Moment, routeName: string, status: string, storeId: Id) =>
    path`order/${fromMillis}/${toMillis}/${encoded(routeName)}/${encoded(status)}/summary?storeId=${storeId}`,
  KDS_ORDERS_FEED_SUMMARY: (storeId: Id, routeId: Id, states?: string | null, statuses?: string | null) =>
    withQuery('kds/orders/summary', { storeId, routeId, states: states || null, statuses: statuses || null }),
  KDS_ORDERS_FEED: (storeId: Id, routeId: Id, states?: string | null, statuses?: string | null) =>
    withQuery('kds/orders', { storeId, routeId, states: states || null, statuses: statuses || null }),
} as const;
