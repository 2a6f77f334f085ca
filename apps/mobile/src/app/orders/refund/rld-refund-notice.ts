import type { SavedOrderPayment } from '@brivel/records';
import { plainCentsOf } from '@brivel/sale-rules';

export const RLD_REFUND_EXPLANATION =
  'A full refund of all order payments also queues a whole-ticket void to New Mexico’s RLD. Partial refunds return money only; RLD’s POS API does not support voiding an individual item. The void reason is sent to the state and saved in the audit.';

const NOTICES = {
  voided: {
    title: 'RLD sale already voided',
    detail: 'This returns the payment only. The existing state void remains in the audit; no second void will be sent.',
  },
  partial: {
    title: 'Partial refund — payment only',
    detail:
      'The state ticket and its inventory stay unchanged. RLD’s POS API cannot void one product from a multi-item ticket. Any item return needs a separate state correction process. For split payments, all payments must be fully refunded before a whole-ticket void is queued.',
  },
  unsettled: {
    title: 'Payment refund — review RLD status',
    detail:
      'The state sale is not currently marked complete. Review or reconcile its existing audit after the refund; this confirmation does not guarantee a state void.',
  },
  full: {
    title: 'Full refund + whole-ticket state void',
    detail:
      'After the refund is recorded, Brivel submits a void for every item on the RLD ticket. The reason “Void sale following a full refund of all payments for this order.” is sent to the state. RLD decides whether the void is eligible and restores inventory only after accepting it. A pending or failed void stays visible in the audit and can be retried without refunding the payment again.',
  },
} as const;

/** What this refund does to the state's record: the service voids the ticket once no payment has anything left. */
export function rldRefundNotice(
  payments: readonly SavedOrderPayment[],
  paymentId: number | null,
  amount: number,
  status: string,
): { readonly title: string; readonly detail: string } {
  if (status === 'VOIDED') return NOTICES.voided;
  const leftAfter = (payment: SavedOrderPayment) =>
    plainCentsOf(payment.amount) -
    plainCentsOf(payment.refundAmount) -
    (payment.id === paymentId ? plainCentsOf(amount) : 0);
  const isFull =
    amount > 0 && payments.some(({ id }) => id === paymentId) && payments.every((payment) => leftAfter(payment) <= 0);
  if (!isFull) return NOTICES.partial;
  return status === 'COMPLETE' ? NOTICES.full : NOTICES.unsettled;
}
