import { dollarText } from '@brivel/payments';
import { isCashPayment } from '@brivel/sale-rules';
import { openDrawerForCash } from '../cash-drawer';
import { giveUpRefund, type PaymentRefundRequest, sendRefund, settleRequests } from '../order-requests';
import type { ActionContext } from './action-context';

export function refundActions(context: ActionContext) {
  async function handleRefund(refund: PaymentRefundRequest): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canRefund) return;
    const done = `Refund of ${dollarText(refund.amount)} recorded.`;
    const texts = { done, failed: 'Refund failed. Please try again.' };
    // After one in doubt, another amount is a second refund: the first may have been given meanwhile.
    const send = async () => {
      await sendRefund(facts.order, refund, context.stopUnlessAsShown);
      const payment = facts.order.orderPayments.find(({ id }) => id === refund.orderPaymentId);
      if (payment && isCashPayment(payment)) void openDrawerForCash();
    };
    await context.submit('refund', send, texts).catch(async (error: unknown) => {
      const { order } = context.getState();
      if (order) context.setState({ unansweredRefunds: await settleRequests(order) });
      throw error;
    });
  }

  return {
    handleRefund,
    /** For one that was begun and never answered. There is no sheet; the message line tells of a failure. */
    repeatRefund: (refund: PaymentRefundRequest) => handleRefund(refund).catch(() => undefined),
    dropRefund: (refund: PaymentRefundRequest) =>
      context.run('The refund could not be taken off the list.', async () => {
        if (!context.facts()?.canRefund) return;
        await giveUpRefund(context.orderId, refund);
        // Should it have been given after all, the order shows that.
        await context.reload();
      }),
  };
}
