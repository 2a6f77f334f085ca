import { dollarText } from '@brivel/payments';
import { isRefundRecorded, type PaymentRefundRequest, sendRefund } from '../order-requests';
import type { ActionContext } from './action-context';

export function refundActions(context: ActionContext) {
  async function handleRefund(refund: PaymentRefundRequest): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canRefund) return;
    const { order } = facts;
    const done = `Refund of ${dollarText(refund.amount)} recorded.`;
    const texts = { done, failed: 'Refund failed. Please try again.' };
    async function send(): Promise<void> {
      if (await isRefundRecorded(order, refund)) return;
      // After one in doubt, another amount is a second refund: the first may have been given meanwhile.
      await context.stopUnlessAsShown(false);
      await sendRefund(order, refund);
    }
    await context.submit('refund', send, texts);
  }

  return {
    handleRefund,
    /** For one that was begun and never answered. There is no sheet; the message line tells of a failure. */
    repeatRefund: (refund: PaymentRefundRequest) => handleRefund(refund).catch(() => undefined),
  };
}
