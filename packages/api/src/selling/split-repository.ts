import { asList, asRecord, positiveIdOf } from '@brivel/core/values';
import {
  type PartialPayment,
  readSplitPaymentSummary,
  type SplitCheckPayload,
  type SplitOrder,
} from '@brivel/sale-rules';
import { brivelApi, httpClient } from '../facade';
import { Endpoint } from '../paths';

const checkIdOf = (saved: unknown) => positiveIdOf(asRecord(saved).id);

/** An order that is paid in parts. Money is taken on what these reads say, so neither comes from a cache. */
export const splitRepository = {
  readOrder: (orderId: number): Promise<SplitOrder> => brivelApi.orders.getAdminOrder(orderId),
  readSummary: (orderId: number) => brivelApi.orders.fetchSplitPaymentSummary(orderId).then(readSplitPaymentSummary),

  /** Replaces all unpaid item checks, and answers their ids in the same order. */
  async saveItemChecks(orderId: number, checks: readonly SplitCheckPayload[]): Promise<(number | null)[]> {
    return asList(await httpClient.put(Endpoint.ORDER_SPLIT_ITEM_DRAFTS(orderId), checks)).map(checkIdOf);
  },
  async validateCheck(orderId: number, check: SplitCheckPayload): Promise<void> {
    await httpClient.post(Endpoint.ORDER_SPLIT_CHECK_VALIDATE(orderId), check);
  },
  async createCheck(orderId: number, check: SplitCheckPayload): Promise<number | null> {
    return checkIdOf(await httpClient.post(Endpoint.ORDER_SPLIT_CHECKS(orderId), check));
  },

  /** The payment's own key names its check, and may be another than the request's, which is new for each payment. */
  async recordPayment(orderId: number, payment: PartialPayment, idempotencyKey: string): Promise<void> {
    const pathOf = payment.paymentType === 'cash' ? Endpoint.ORDER_CASHIER_PAYMENT : Endpoint.ORDER_PARTIAL_MANUAL_CARD;
    await httpClient.post(pathOf(orderId), payment, { idempotencyKey });
  },
  async markOrderPaid(orderId: number): Promise<void> {
    await httpClient.patch(Endpoint.ORDER_MARK_PAID(orderId));
  },
};
