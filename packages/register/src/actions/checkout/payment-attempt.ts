import {
  beginNativeRegisterOperation,
  currentRegisterScope,
  lockNativeRegister,
  nativeRegisterAuthorized,
} from '@brivel/core';
import { device } from '@brivel/device';
import { isNativeOfflineCardId } from '@brivel/offline';
import { paymentNotStored, rldCheckoutLockedOrderId, savedMobileCheckoutOrderId } from '@brivel/payments';
import type { CartLineItem, RestaurantPosTicket } from '@brivel/records';
import { wasDispenseRefused } from '@brivel/regulator';
import { getDisplayError } from '../../display-error';
import type { TicketPatch } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { endSubmitting, OFFLINE_CARD_UNRESOLVED, takeOrderFromAutosend, underQuote } from '../order/order-in-hand';
import { captureCheckoutIdentity } from './checkout-identity';
import { refuseIfPaidOffline } from './earlier-offline-payment';
import { freeUnchargedTicket } from './offline-card';
import { requireCurrentCannabisQuote } from './readiness';

export const TICKET_CHANGED = 'The ticket changed. Review it and take the payment again.';

/** One authorised try at paying the ticket. */
export interface PaymentAttempt {
  /** The same person still stands at the same, unlocked register. */
  readonly isSameOperator: () => boolean;
  /** And the ticket still has the cart that was authorised. */
  readonly isSameSale: () => boolean;
  /** Ends with the attempt at the latest. */
  readonly showLoading: (message: string) => void;
  /**
   * The last step before anything is sent or taken. Answers the ticket to pay, with the patch on it and its draft on
   * the device, or null when the sale is no longer wanted.
   */
  readonly fixTicket: (tender: 'cash' | 'card' | 'offline', patch?: TicketPatch) => Promise<RestaurantPosTicket | null>;
  /** Shows a failure, and keeps the order that it names. */
  readonly preserveSavedCheckout: (error: unknown) => void;
  /** For work that must not hold up the next sale, and never rejects. Only the handler's own promise waits for it. */
  readonly leaveRunning: (work: Promise<void>) => void;
}

/** The next try then pays the order that this one made, and a regulator's lock keeps the cart as it is. */
function keepSavedOrder({ ticketRef, stampTicket }: RestaurantPosActionContext, error: unknown): void {
  const latestOrderId = savedMobileCheckoutOrderId(error);
  if (latestOrderId === null) return;
  // Refused for good, an earlier dispense can't be on its way either.
  const earlierLock = wasDispenseRefused(error) ? null : ticketRef.current.rldCheckoutLockedOrderId;
  const lockedOrderId = rldCheckoutLockedOrderId(error) ?? earlierLock;
  stampTicket({ latestOrderId, rldCheckoutLockedOrderId: lockedOrderId });
}

async function authorize(context: RestaurantPosActionContext): Promise<boolean> {
  if (!requireCurrentCannabisQuote(context) || !(await context.ensureSaleAuthorization())) return false;
  // The register's time may have run out under the PIN prompt, and an operation would revive it.
  if (nativeRegisterAuthorized(currentRegisterScope())) return true;
  lockNativeRegister();
  return false;
}

/** After a kill, only the ticket's key leads back to what was paid. */
async function keepDraft({ persistCartDraftNow }: RestaurantPosActionContext, tender: 'cash' | 'card' | 'offline') {
  try {
    await persistCartDraftNow();
  } catch (cause) {
    if (tender === 'offline') throw cause;
    // The cashier has the cash in hand, and finds its order in Orders. A charged card must not depend on that.
    if (tender === 'cash') return device.log.warn('A sale goes on without its draft.', cause);
    throw paymentNotStored(cause);
  }
}

async function runAuthorized(
  context: RestaurantPosActionContext,
  cart: readonly CartLineItem[],
  pay: (attempt: PaymentAttempt) => Promise<void>,
  leaveRunning: PaymentAttempt['leaveRunning'],
) {
  const { ticketRef } = context;
  const endOperation = beginNativeRegisterOperation();
  const isSameOperator = captureCheckoutIdentity();
  const hasSameCart = () => ticketRef.current.cart === cart;
  let endLoading: (() => void) | undefined;

  function preserveSavedCheckout(error: unknown): void {
    if (hasSameCart()) keepSavedOrder(context, error);
    // The lock binds whoever has taken over; the message is for the one who charged.
    if (isSameOperator()) context.setTicketError(getDisplayError(error));
  }

  function mayGoOn(): boolean {
    // The checks, the tender and the authorisation were for the other cart.
    if (!hasSameCart()) throw new Error(TICKET_CHANGED);
    return isSameOperator();
  }

  try {
    await pay({
      isSameOperator,
      isSameSale: () => isSameOperator() && hasSameCart(),
      showLoading(message) {
        endLoading = context.showLoading(message);
      },
      async fixTicket(tender, patch) {
        // A card that was being charged when its sheet was closed may have been turned down since. An open one may yet
        // charge.
        if (!context.terminalPayment) await freeUnchargedTicket(context);
        if (tender !== 'offline') {
          // The reader may hold this ticket's payment. Offline, the ledgers refuse a second one themselves.
          if (isNativeOfflineCardId(ticketRef.current.latestOrderId)) throw new Error(OFFLINE_CARD_UNRESOLVED);
          await takeOrderFromAutosend(context);
          await refuseIfPaidOffline(context);
        } else {
          context.releaseKdsAutosendOwnership();
        }
        if (!mayGoOn()) return null;
        const ticket = patch ? context.changeTicket(patch) : ticketRef.current;
        await keepDraft(context, tender);
        return mayGoOn() ? underQuote(context, ticket) : null;
      },
      preserveSavedCheckout,
      leaveRunning,
    });
  } catch (error) {
    preserveSavedCheckout(error);
  } finally {
    endSubmitting(context);
    endLoading?.();
    endOperation();
  }
}

/**
 * Runs `pay` unless the register is busy, the ticket isn't ready or the sale isn't authorised. Meanwhile nothing else
 * touches the order, and the inactivity lock waits. What `pay` throws is shown on the ticket.
 */
export async function attemptPayment(
  context: RestaurantPosActionContext,
  pay: (attempt: PaymentAttempt) => Promise<void>,
): Promise<void> {
  const release = context.orderMutationInFlightRef.take();
  if (!release) return;
  let stillRunning: Promise<void> | undefined;
  try {
    const { cart } = context.ticketRef.current;
    if (await authorize(context)) await runAuthorized(context, cart, pay, (work) => (stillRunning = work));
  } finally {
    release();
  }
  await stillRunning;
}
