import { asRecord, numberOr } from '@brivel/core/values';
import { cashierApi } from '../cashier';
import type { CardPaymentModel, CashTenderPaymentModel, OrderBody, OrderSaveOptions } from '../domains';
import { keepTicketOrder } from './ticket-order';

export interface OrderCreationOptions {
  /** While the order has no id: the ticket's client order key, a colon, and "save" or "checkout". */
  readonly idempotencyKey?: string;
}

export interface CardReaderCheckoutResult {
  /** 0 when no order of the service is known. */
  readonly orderId: number;
  readonly paymentIntentId: string;
  readonly status: 'payment_ready';
  readonly message: string;
}

/** Saving, paying and amending the service's orders. */
export const ordersRepository = {
  getAdminOrder: (orderId: number) => cashierApi.orders.getAdminOrder(orderId),

  async saveRunningOrder(payload: OrderBody, options?: OrderSaveOptions): Promise<unknown> {
    const reply = await cashierApi.orders.saveRunningOrder(payload, options);
    await keepTicketOrder(payload, reply);
    return reply;
  },
  async createCashierCheckout(payload: OrderBody, options?: OrderCreationOptions): Promise<unknown> {
    const reply = await cashierApi.orders.createCashierCheckout(payload, options);
    await keepTicketOrder(payload, reply);
    return reply;
  },

  async createCardReaderCheckout(
    gatewayLabel: string,
    paymentIntentId: string,
    payload: OrderBody,
    idempotencyKey?: string,
  ): Promise<CardReaderCheckoutResult> {
    const { createCardReaderCheckout } = cashierApi.orders;
    const reply = asRecord(await createCardReaderCheckout(gatewayLabel, paymentIntentId, payload, idempotencyKey));
    return {
      orderId: numberOr(reply.id || reply.orderId || asRecord(payload).id, 0),
      paymentIntentId,
      status: 'payment_ready',
      message: 'Card-present checkout submitted to legacy backend.',
    };
  },

  markCashPaid: (orderId: number, payment: CashTenderPaymentModel) => cashierApi.orders.markCashPaid(orderId, payment),
  createCardPayment: (orderId: number, paymentIntentId: string, payment: CardPaymentModel, idempotencyKey?: string) =>
    cashierApi.orders.createCardPayment(orderId, paymentIntentId, payment, { idempotencyKey }),
  createPartialManualCardPayment: (orderId: number, payment: CardPaymentModel, idempotencyKey?: string) =>
    cashierApi.orders.createPartialManualCardPayment(orderId, payment, { idempotencyKey }),
  markOrderAsPaid: (orderId: number) => cashierApi.orders.markOrderAsPaid(orderId),

  /** The tip is in dollars. */
  async updateTip(orderId: number, tip: number): Promise<void> {
    await cashierApi.orders.updateTip(orderId, tip);
  },
  async updateOrderType(orderId: number, orderTypeId: number): Promise<void> {
    await cashierApi.orders.updateOrderType(orderId, orderTypeId);
  },
  async updateOrderCheckoutData(orderId: number, fields?: readonly unknown[] | null): Promise<void> {
    await cashierApi.orders.updateCheckoutData(orderId, fields);
  },
  async updateTableNumber(orderId: number, table: number | string): Promise<void> {
    await cashierApi.orders.updateTableNumber(orderId, table);
  },
  async updateGuest(orderId: number, guestId: number): Promise<void> {
    await cashierApi.orders.updateGuest(orderId, guestId);
  },
  async reserveKitchenAutoPrint(orderId: number): Promise<void> {
    await cashierApi.orderManagement.reserveKitchenAutoPrint(orderId);
  },
  /** Refused, unsent, unless a manager, owner or admin stands at the register. */
  async deleteOrder(orderId: number): Promise<void> {
    await cashierApi.orderManagement.delete(orderId);
  },
};
