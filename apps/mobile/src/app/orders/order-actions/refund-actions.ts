import { dollarText } from '@brivel/payments';
import { type PaymentRefundRequest, sendRefund } from '../order-requests';
import type { ActionContext } from './action-context';

export function refundActions(context: ActionContext) {
  async function handleRefund(refund: PaymentRefundRequest): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canRefund) return;
    const done = `Refund of ${dollarText(refund.amount)} recorded.`;
    const texts = { done, failed: 'Refund failed. Please try again.' };
    const send = () => context.stopUnlessAsShown().then(() => sendRefund(facts.order, refund));
    await context.submit('refund', send, texts);
  }

  return {
    handleRefund,
    /** For one that was begun and never answered. There is no sheet; the message line tells of a failure. */
    repeatRefund: (refund: PaymentRefundRequest) => handleRefund(refund).catch(() => undefined),
  };
}
