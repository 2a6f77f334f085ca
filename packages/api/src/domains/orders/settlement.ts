import { isPositiveId } from '@brivel/core/values';
import type { HeaderRecord } from '../../client';
import { Endpoint, type Id, path } from '../../paths';
import { mutation, NO_BODY, type RequestBody, type ServiceCalls } from '../support';
import type { PhonePaymentDesignation } from './orders.types';
import type { CardPaymentModel, CashTenderPaymentModel, OrderBody, OrderSaveOptions } from './settlement.types';

/** Creating an order and taking its money. `key` is the idempotency key: a replay must pass the same one. */
export function orderSettlement(api: ServiceCalls) {
  return {
    saveRunningOrder: (payload: OrderBody, { idempotencyKey, ...options }: OrderSaveOptions = {}) =>
      api.post(Endpoint.ORDER_KIOSK_SAVE, payload, { ...mutation('saveRunningOrder', idempotencyKey), ...options }),
    createCashierCheckout: (payload: OrderBody, key?: string, extraHeaders?: HeaderRecord) =>
      api.post(Endpoint.ORDER_CASHIER_CHECKOUT, payload, { ...mutation('createCashierCheckout', key), extraHeaders }),
    createCardReaderCheckout: (gatewayLabel: string, paymentIntentId: string, payload: OrderBody, key?: string) =>
      api.post(
        Endpoint.ORDER_CARD_READER_CHECKOUT(gatewayLabel, paymentIntentId),
        payload,
        mutation('createCardReaderCheckout', key),
      ),
    reconcileSavedOrderTax: (storeId: Id | null = null) =>
      api.post(Endpoint.ORDER_ADMIN_RECONCILE_SAVED_TAX, { storeId }, mutation('reconcileSavedOrderTax')),

    markCashPaid: (orderId: Id, body: CashTenderPaymentModel, key?: string) =>
      api.post(Endpoint.ORDER_CASH_PAID(orderId), body, mutation('markCashPaid', key)),
    createCardPayment: (
      orderId: Id,
      paymentIntentId: string,
      body: CardPaymentModel,
      key?: string,
      extraHeaders?: HeaderRecord,
    ) =>
      api.post(Endpoint.ORDER_CARD_PAYMENT(orderId, paymentIntentId), body, {
        ...mutation('createCardPayment', key),
        extraHeaders,
      }),
    markOrderAsPaid: (orderId: Id, extraHeaders?: HeaderRecord) =>
      api.patch(Endpoint.ORDER_MARK_PAID(orderId), NO_BODY, { ...mutation('markOrderAsPaid'), extraHeaders }),
    forcePayOrder: (orderId: Id) => api.post(Endpoint.ORDER_FORCE_PAY(orderId), NO_BODY, mutation('forcePayOrder')),
    sendPaymentLink: (orderId: Id) =>
      api.post(Endpoint.ORDER_PAYMENT_LINK(orderId), NO_BODY, mutation('sendPaymentLink')),
    designatePhonePaymentOrder(orderId: number, body: PhonePaymentDesignation, key?: string) {
      if (!isPositiveId(orderId) || !isPositiveId(body.customerId) || body.phoneNumberReadBackConfirmed !== true) {
        throw new Error('A saved phone order and read-back confirmation are required.');
      }
      return api.post(
        path`order/${orderId}/phone-payment-eligibility`,
        body,
        mutation('designatePhonePaymentOrder', key),
      );
    },

    // Partial payments. Cash and keyed cards make the same replies stale as a card payment, and so share its name.
    createCashierOrderPayment: (orderId: Id, body: CashTenderPaymentModel, key?: string) =>
      api.post(Endpoint.ORDER_CASHIER_PAYMENT(orderId), body, mutation('createCardPayment', key)),
    createPartialManualCardPayment: (orderId: Id, body: CardPaymentModel, key?: string, extraHeaders?: HeaderRecord) =>
      api.post(Endpoint.ORDER_PARTIAL_MANUAL_CARD(orderId), body, {
        ...mutation('createCardPayment', key),
        extraHeaders,
      }),
    createPartialSquareTerminalPayment: (orderId: Id, body: RequestBody) =>
      api.post(
        Endpoint.ORDER_PARTIAL_PAY_SQUARE_TERMINAL(orderId),
        body,
        mutation('createPartialSquareTerminalPayment'),
      ),
    createPartialNmiTerminalPayment: (orderId: Id, body: RequestBody) =>
      api.post(Endpoint.ORDER_PARTIAL_PAY_NMI_TERMINAL(orderId), body, mutation('createPartialNmiTerminalPayment')),

    // Card payments that were charged but never recorded
    fetchCardReaderReconciliationAvailability: (orderId: Id) =>
      api.get(Endpoint.ORDER_CARD_READER_RECONCILE_AVAILABILITY(orderId)),
    reconcileCardReaderOrder: (orderId: Id) =>
      api.post(Endpoint.ORDER_CARD_READER_RECONCILE(orderId), NO_BODY, mutation('reconcileCardReaderOrder')),
    reconcileManualCardOrder: (orderId: Id) =>
      api.post(Endpoint.ORDER_MANUAL_CARD_RECONCILE(orderId), NO_BODY, mutation('reconcileManualCardOrder')),

    // Split checks
    fetchSplitPaymentSummary: (orderId: Id) => api.get(Endpoint.ORDER_SPLIT_SUMMARY(orderId)),
    createSplitCheck: (orderId: Id, body: RequestBody, key?: string) =>
      api.post(Endpoint.ORDER_SPLIT_CHECKS(orderId), body, mutation('createSplitCheck', key)),
    createSplitChecks: (orderId: Id, body: RequestBody, key?: string) =>
      api.post(Endpoint.ORDER_SPLIT_CHECKS_BATCH(orderId), body, mutation('createSplitChecks', key)),
    replaceSplitItemDrafts: (orderId: Id, body: RequestBody) =>
      api.put(Endpoint.ORDER_SPLIT_ITEM_DRAFTS(orderId), body, mutation('replaceSplitItemDrafts')),

    // Tips, in dollars
    updateTip: (orderId: Id, tip: number, key?: string) =>
      api.patch(Endpoint.ORDER_TIP(orderId, tip), NO_BODY, mutation('updateTip', key)),
    reassignTipOwner: (orderId: Id, body: RequestBody) =>
      api.put(Endpoint.ORDER_TIP_OWNER(orderId), body, mutation('reassignTipOwner')),
  };
}
