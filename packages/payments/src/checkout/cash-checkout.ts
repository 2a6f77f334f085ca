import { brivelApi, type CashTenderPaymentModel, ordersRepository, wasRefused } from '@brivel/api';
import { captureOfflineOwner } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { BootstrapSnapshot, CashierCheckoutPayload, RestaurantPosTicket } from '@brivel/records';
import { submitCannabisComplianceAfterPayment, submitCannabisComplianceBeforePayment } from '@brivel/regulator';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { isCoveredBy, validateSavedMobileCheckout, wasSoldForCash } from '../balance';
import { taggedWithOrder, withSavedMobileCheckout } from '../orders';
import { type CashTender, tenderFor } from '../tender';
import { refuseIfCardApproved } from './earlier-approval';
import type { CheckoutResult } from './checkout.types';
import { earnLoyaltyForOrder, reserveAndCommitLoyaltyRedemption } from './loyalty';
import { alreadyPaid, complianceSubmission, openPaymentOrder } from './payment-order';
import { syncSavedTicketContext } from './ticket-context';

function cashPaymentModel(
  { totalAmount, tips, tax }: CashierCheckoutPayload,
  tender: Partial<CashTender> | null | undefined,
  paymentType: 'cash' | 'DEBIT_READER',
): CashTenderPaymentModel {
  const { cashTendered, changeDue } = tenderFor(totalAmount, tender);
  return {
    totalAmount,
    amount: cashTendered,
    paymentType,
    tips,
    tipAmount: tips,
    tipSource: paymentType,
    tax,
    change: changeDue,
    changes: changeDue,
  };
}

/** Cash whose answer was lost may have been recorded, or may yet be: an order that still looks unpaid proves nothing. */
async function outcomeOf(orderId: number, failure: unknown): Promise<'refused' | 'paid' | 'unknown'> {
  if (wasRefused(failure)) return 'refused';
  return (await isCoveredBy('cash', orderId).catch(() => false)) ? 'paid' : 'unknown';
}

/**
 * The state's system must not keep a sale that was never paid. Fails when it can't be told so, and the ticket is then
 * locked: with another cart the state would get a second sale.
 */
async function voidDispense(orderId: number, paymentFailure: unknown, mayBePaid: boolean): Promise<void> {
  try {
    if (mayBePaid) throw new Error('unconfirmed');
    const reply = await brivelApi.cannabisCompliance.compensatePaymentFailure(orderId);
    if (reply?.status !== 'VOIDED') throw new Error(`NM RLD compensation is ${reply?.status ?? 'unconfirmed'}`);
  } catch (cause) {
    const message =
      `Cash payment failed after NM RLD dispense. Compensation is ${errorMessage(cause, 'unconfirmed')}; ` +
      `reconcile order #${orderId} before retrying. Original payment error: ${errorMessage(paymentFailure, 'unknown')}`;
    throw taggedWithOrder(new Error(message, { cause }), orderId, true);
  }
}

/** Takes cash, or what the external debit reader charged. */
export async function submitCashCheckout(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  tender?: Partial<CashTender> | null,
): Promise<CheckoutResult> {
  const order = await openPaymentOrder(snapshot, ticket);
  const { payload, orderId } = order;
  const paid = (message: string): CheckoutResult => ({ orderId, paymentIntentId: null, status: 'paid', message });
  if (order.recovered?.paid) {
    // After a card the customer would pay twice, and what was rung up since is on no order.
    if (!(await wasSoldForCash(orderId, payload.totalAmount))) throw alreadyPaid(orderId);
    // A lost answer kept the guest from their points. They go by the order, so none are given twice.
    await earnLoyaltyForOrder(snapshot, ticket, orderId);
    return paid(`Order #${orderId} was already paid.`);
  }

  const paymentType = ticket.selectedPaymentCapabilityId === DEBIT_READER_CAPABILITY_ID ? 'DEBIT_READER' : 'cash';
  const submission = complianceSubmission(order);
  const owner = captureOfflineOwner();
  await withSavedMobileCheckout(orderId, async () => {
    await syncSavedTicketContext(orderId, snapshot, ticket);
    await validateSavedMobileCheckout(orderId, payload.totalAmount, { allowZeroCashTotal: paymentType === 'cash' });
    await refuseIfCardApproved(orderId);
    const dispense = order.reusedCompliance ?? (await submitCannabisComplianceBeforePayment(submission));
    let outcome: 'unsent' | Awaited<ReturnType<typeof outcomeOf>> = 'unsent';
    try {
      await reserveAndCommitLoyaltyRedemption(orderId, snapshot, ticket);
      outcome = 'unknown';
      await ordersRepository.markCashPaid(orderId, cashPaymentModel(payload, tender, paymentType));
    } catch (error) {
      // Whoever is signed in now may not even be of this business, so nothing is voided in their name.
      const isOwner = owner.isCurrent();
      if (isOwner && outcome !== 'unsent') outcome = await outcomeOf(orderId, error);
      if (outcome !== 'paid') {
        const isVoided = isOwner && dispense === 'RLD';
        if (isVoided) await voidDispense(orderId, error, outcome === 'unknown');
        // A dispense that stands serves the next try, and no other cart.
        const message = errorMessage(error, 'Checkout could not complete.');
        throw taggedWithOrder(new Error(message, { cause: error }), orderId, dispense !== null && !isVoided);
      }
    }
    const tip = payload.tips > 0 ? ordersRepository.updateTip(orderId, payload.tips) : null;
    await Promise.all([tip, earnLoyaltyForOrder(snapshot, ticket, orderId, tip)]);
    await submitCannabisComplianceAfterPayment(submission);
  });
  return paid(ticket.latestOrderId ? 'Saved order marked paid with cash.' : 'Cash order created and marked paid.');
}
