import { beginNativeRegisterOperation } from '@brivel/core';
import {
  checkoutRepository,
  type CardPaymentMode,
  type CheckoutRequest,
  type CheckoutResult,
  LookAgainError,
} from '@brivel/payments';
import { getDisplayError } from '../../display-error';
import type { RestaurantPosActionContext } from '../action-context.types';
import { captureCheckoutIdentity } from './checkout-identity';
import { closePaymentSheets, completeSale, forOrder, recordCompletedSaleStock } from './completed-sale';
import { confirmSale, PAID_BY_CARD } from './sale-confirmation';
import { ONLINE_RECEIPT } from './sale-receipt';
import { selectedOption } from './selected-option';

function submit(
  context: RestaurantPosActionContext,
  card: CheckoutRequest & { readonly paymentIntentId: string },
  mode: CardPaymentMode,
): Promise<CheckoutResult> {
  if (mode === 'manual_card') return checkoutRepository.submitManualCardCheckout(card);
  const gatewayLabel = selectedOption(context)?.rawLabel || (mode === 'tap_to_pay' ? 'Tap to Pay' : 'Card Reader');
  return checkoutRepository.submitCardPresentCheckout({ ...card, gatewayLabel });
}

/** Rejects only while the payment isn't on its order: the sheet then offers to record it again. */
export async function recordSuccessfulCardPayment(
  context: RestaurantPosActionContext,
  paymentIntentId: string,
  mode: CardPaymentMode,
): Promise<void> {
  const { ticketRef } = context;
  const endOperation = beginNativeRegisterOperation();
  const isSameOperator = captureCheckoutIdentity();
  const snapshot = context.snapshotRef.current;
  const ticket = ticketRef.current;
  let endLoading: (() => void) | undefined;
  try {
    if (!snapshot?.storeContext) throw new Error('Store bootstrap is missing; card payment cannot be recorded.');
    if (!ticket.latestOrderId) throw new Error('Order is missing; card payment cannot be recorded.');

    endLoading = context.showLoading('Recording Stripe payment on the order...');
    const { orderId } = await submit(context, { bootstrap: snapshot, ticket, paymentIntentId }, mode);
    if (!isSameOperator() || ticketRef.current.cart !== ticket.cart) {
      // An approved card's sheet has no Cancel, and while it is open nobody asks whether the order is paid.
      if (ticketRef.current.latestOrderId === ticket.latestOrderId) closePaymentSheets(context);
      return;
    }

    const sale = { snapshot, ticket, orderId };
    recordCompletedSaleStock(context, sale);
    completeSale(context, sale, paymentIntentId);
    closePaymentSheets(context);
    if (!isSameOperator()) return;

    const saved = forOrder('Card payment recorded', orderId);
    context.showReady(saved);
    context.schedulePostSaleReauth();
    void context.refreshSessionCashRef.current();
    const receipt = { ...ONLINE_RECEIPT, openDrawer: false, saved };
    await confirmSale(context, sale, PAID_BY_CARD, receipt, isSameOperator);
  } catch (error) {
    const message = getDisplayError(error);
    if (isSameOperator()) context.setTicketError(message);
    // The card is on its order, which another station has raised: its sheet would offer to record it again.
    if (error instanceof LookAgainError) return closePaymentSheets(context);
    // Whoever stands here now: a sheet that hears nothing takes the payment for recorded, and forgets its attempt.
    throw new Error(message, { cause: error });
  } finally {
    endLoading?.();
    endOperation();
  }
}
