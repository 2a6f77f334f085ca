import { cashierApi } from '@brivel/api';
import { askToConfirm, CANCEL_BUTTON, choose, getActiveCashierSession } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { dollarText, type CashTender } from '@brivel/payments';
import type { SavedOrder } from '@brivel/records';
import { parseCannabisGramLimitError } from '@brivel/regulator';
import { preflightSavedCannabisOrderPayment, recordSavedCannabisCashPayment } from '../cannabis-payment';
import { completeSavedFreeCashOrder } from '../load-and-save';
import type { ActionContext } from './action-context';
import type { CardActions } from './card-actions';
import { fetchCompliance } from './state-hold';

const CASH_WAY = 'For cash, choose “Split by Amount” on the order, then “Full”.';

export function chargeActions(context: ActionContext, cards: CardActions) {
  const { setState, whileBusy, say, report, reload, closeSheet } = context;

  async function completeFreeOrder(order: SavedOrder): Promise<void> {
    const message = 'Complete this $0.00 order and redeem its applied offers. No money is collected.';
    if (!(await askToConfirm({ title: 'Complete free order?', message, confirm: 'Complete' }))) return;
    await whileBusy(async () => {
      try {
        await completeSavedFreeCashOrder(order.id);
        say('Free order completed. Applied offers are redeemed.');
      } catch (error) {
        report('Free order could not be completed.')(error);
      }
      await reload();
    });
  }

  /** Answers whether the work was done. */
  async function withRegulator(fallback: string, work: () => Promise<unknown>): Promise<boolean> {
    closeSheet('cash');
    setState({ gramLimit: null });
    try {
      await work();
      return true;
    } catch (error) {
      const text = errorMessage(error, fallback);
      context.refuse(text);
      setState({ gramLimit: parseCannabisGramLimitError(text) });
      return false;
    }
  }

  const dispenseBeforeCash = (order: SavedOrder) =>
    whileBusy(async () => {
      const isSettled = await withRegulator('RLD compliance must be resolved before taking payment.', async () => {
        await context.stopUnlessAsShown();
        await preflightSavedCannabisOrderPayment(order);
      });
      // From here on the state may hold the sale, also when the cash is never taken.
      setState({ compliance: await fetchCompliance(order) });
      if (isSettled) context.openSheet('cash');
    });

  async function chooseCardOrLink(): Promise<void> {
    const answer = await choose<'cancel' | 'reader' | 'link'>({
      title: 'Charge order',
      message: `Choose how to retry payment for this saved order.\n\n${CASH_WAY}`,
      buttons: [CANCEL_BUTTON, { text: 'Card reader', answer: 'reader' }, { text: 'Send link', answer: 'link' }],
      dismissAnswer: 'cancel',
    });
    if (answer === 'reader') await cards.handleRetryCardReader();
    if (answer === 'link') await cards.handleSendPaymentLink();
  }

  async function handleCharge(): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canChargeOrder) return;
    if (facts.canCompleteFreeOrder) return completeFreeOrder(facts.order);
    if (facts.cannabis) return dispenseBeforeCash(facts.order);
    if (facts.cardPaymentsAllowed) return chooseCardOrLink();
  }

  async function handleSavedCashPayment(tender: CashTender): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.cannabis) return;
    await whileBusy(async () => {
      await withRegulator('Cash payment could not be completed.', async () => {
        const { alreadyPaid } = await recordSavedCannabisCashPayment(facts.order, tender, getActiveCashierSession());
        const change = tender.changeDue > 0 ? ` Change due: ${dollarText(tender.changeDue)}.` : '';
        say(alreadyPaid ? 'Order is already paid. No second payment was recorded.' : `Cash payment recorded.${change}`);
      });
      // Also after a failure: it may be only the answer that was lost.
      await reload();
    });
  }

  async function handleForcePay(): Promise<void> {
    const order = context.idleFacts()?.order;
    if (!order) return;
    const holds = context.captureOrderAction();
    const message = 'Mark this order paid after confirming the gateway or cash record covers the balance?';
    if (!(await askToConfirm({ title: 'Admin Force Pay', message, confirm: 'Force Pay' }))) return;
    if (!holds() || !(await context.ensureAdminPin())) return;
    await context.runGuarded(holds, {
      check: context.stopUnlessAsShown,
      send: () => cashierApi.orderManagement.forcePay(order.id),
      done: () => context.finish('Order marked paid.'),
      failed: report('Force pay failed.'),
    });
  }

  return { handleCharge, handleSavedCashPayment, handleForcePay };
}
