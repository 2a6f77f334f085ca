import { ApiHttpError, httpClient, isDuplicateRequestInProgress } from '@brivel/api';
import { device } from '@brivel/device';

/** In dollars. The tip is part of the amount. */
export interface PaymentRefundRequest {
  readonly orderPaymentId: number;
  readonly amount: number;
  readonly tipRefundAmount?: number;
}

/** "Still at work on this very request" comes with such a status too, and is no answer. */
const isRefusal = (error: unknown) =>
  error instanceof ApiHttpError && error.status >= 400 && error.status < 500 && !isDuplicateRequestInProgress(error);

/**
 * A refund whose answer was lost may have been paid out. Until the service has said yes or no, the same refund goes
 * under the same key, also from a sheet that was closed and opened again, so that it is paid once.
 */
export function createRefundSender() {
  const unanswered = new Map<string, string>();
  return async function send(request: PaymentRefundRequest): Promise<void> {
    const refund = [request.orderPaymentId, request.amount, request.tipRefundAmount ?? 0].join(':');
    const idempotencyKey = unanswered.get(refund) ?? device.randomUUID();
    unanswered.set(refund, idempotencyKey);
    try {
      await httpClient.post('order/payment/refund', request, { idempotencyKey });
      unanswered.delete(refund);
    } catch (error) {
      if (isRefusal(error)) unanswered.delete(refund);
      throw error;
    }
  };
}

export const sendRefund = createRefundSender();
