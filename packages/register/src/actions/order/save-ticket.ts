import { brivelApi } from '@brivel/api';
import { connectivityStore } from '@brivel/core';
import { isNativeOfflineCardId, offlineOrderQueue } from '@brivel/offline';
import {
  buildSavedRunningTicketPayload,
  checkoutRepository,
  nativeCashOnDelivery,
  nativeCheckoutFieldsIssue,
  readKeptOrder,
  savedMobileCheckoutOrderId,
} from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { canSaveTicket } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { getDisplayError } from '../../display-error';
import { offlineKitchenNotice } from '../../kitchen/kitchen-ticket-setup';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { createPostSaveTicket, isHeldByRegulator, savedOrderIdOf } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { wasPaidOffline } from '../checkout/earlier-offline-payment';
import { purchaseBlock } from '../checkout/readiness';
import { renewCoupon } from './apply-coupon';
import type { ConfirmKitchenRequest } from './kitchen-request';
import {
  endSubmitting,
  holdOpenSale,
  OFFLINE_CARD_UNRESOLVED,
  takeOrderFromAutosend,
  underQuote,
} from './order-in-hand';
import { replaceTicket } from './replace-ticket';

interface Saved {
  /** Null for a ticket that only this device has. */
  readonly orderId: number | null;
  readonly message: string;
}

function saveIssue(context: RestaurantPosActionContext, snapshot: BootstrapSnapshot): string | null {
  const ticket = context.ticketRef.current;
  if (!context.anonymousGuestEnabled && ticket.anonymousGuest && isCannabisStore(snapshot)) {
    return 'Anonymous Guest is disabled for this store. Select a guest before saving.';
  }
  const limitIssue = context.cannabisCompliance && purchaseBlock(context.cannabisCompliance);
  const issue = limitIssue ?? nativeCheckoutFieldsIssue(snapshot, ticket);
  if (issue) return issue;
  if (!canSaveTicket(ticket)) return 'Add items and complete any required checkout fields before saving the ticket.';
  // Saved, it would stand as an unpaid order, though the reader may hold its payment.
  return isNativeOfflineCardId(ticket.latestOrderId) ? OFFLINE_CARD_UNRESOLVED : null;
}

async function unofferedDeliveryIssue(
  { ticketRef, snapshotRef }: RestaurantPosActionContext,
  storeId: number,
  online: boolean,
): Promise<string | null> {
  if (!online) return 'Connect to the internet to confirm cash-on-delivery availability before saving.';
  const ticket = ticketRef.current;
  const options = await brivelApi.driverSetup.paymentOptions(storeId);
  if (storeIdOf(snapshotRef.current) !== storeId || ticketRef.current !== ticket) {
    return 'The ticket or store changed. Review the cash-on-delivery order and save again.';
  }
  const isOffered = options?.storeId === storeId && options.cashOnDeliveryEnabled === true;
  return isOffered ? null : 'Cash on delivery is unavailable for this store. Choose prepaid.';
}

async function saveOnline(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket): Promise<Saved> {
  const { orderId, message } = await checkoutRepository.saveRunningTicket(snapshot, ticket);
  return { orderId, message: message || 'Restaurant ticket saved.' };
}

async function saveOffline(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket): Promise<Saved> {
  const kitchenNotice = await offlineKitchenNotice(snapshot.businessType);
  const { localId } = await offlineOrderQueue.saveOrderOffline(
    buildSavedRunningTicketPayload(snapshot, ticket),
    'save',
  );
  if (kitchenNotice) toastMessage.warningToastWith15Seconds(kitchenNotice);
  return { orderId: null, message: `Order saved offline as pending ticket #${localId}.` };
}

/** Saves the ticket as a running order, at the service or in the outbox, and starts a fresh one. */
export async function saveTicket(
  context: RestaurantPosActionContext,
  confirmKitchenRequest: ConfirmKitchenRequest,
): Promise<void> {
  const { ticketRef, setTicketError, orderMutationInFlightRef } = context;
  const isOpen = holdOpenSale(context);
  if (!isOpen() || orderMutationInFlightRef.isTaken()) return;

  const snapshot = context.snapshotRef.current;
  if (!snapshot?.storeContext) return setTicketError('Store bootstrap must finish before saving a ticket.');
  const storeId = snapshot.storeContext.id;
  const issue = saveIssue(context, snapshot);
  if (issue) return setTicketError(issue);
  // Without a coupon nothing is awaited, so that the register is covered at once.
  if (ticketRef.current.appliedPromo && (!(await renewCoupon(context)) || !isOpen())) return;

  const release = orderMutationInFlightRef.take();
  if (!release) return;
  const endLoading = context.showLoading();
  try {
    await takeOrderFromAutosend(context);
    if (!isOpen()) return;
    if ((await wasPaidOffline(context)) || !isOpen()) return;
    // What began before the press, such as a label's dates, may have changed the ticket meanwhile.
    const lateIssue = saveIssue(context, snapshot);
    if (lateIssue) return setTicketError(lateIssue);

    const online = connectivityStore.isConnected();
    const savedId = online ? savedOrderIdOf(ticketRef.current) : null;
    if (savedId !== null) context.followTable(await readKeptOrder(savedId));
    if (!isOpen()) return;
    if (nativeCashOnDelivery(snapshot, ticketRef.current)) {
      const deliveryIssue = await unofferedDeliveryIssue(context, storeId, online);
      if (!isOpen()) return;
      if (deliveryIssue) return setTicketError(deliveryIssue);
    }
    if (online && !context.workspaceSession.tokenConfigured) {
      return setTicketError('A saved bearer token is required before a ticket can be saved.');
    }

    const ticket = context.changeTicket({ checkoutStatus: 'submitting' });
    context.setMessage(
      online ? 'Saving restaurant ticket through the existing running-order route.' : 'Saving order offline...',
    );
    const { orderId, message } = await (online ? saveOnline : saveOffline)(snapshot, underQuote(context, ticket));
    if (!isOpen()) return;

    replaceTicket(context, snapshot, createPostSaveTicket(ticket, snapshot));
    // The order keeps the lock, and only its own screen can settle it.
    const heldNote = isHeldByRegulator(ticket) ? ' The state may hold this sale. Reconcile it under Orders.' : '';
    context.showReady(message + heldNote);
    if (orderId && context.workspaceSession.isPersonalDevice) {
      void confirmKitchenRequest(
        orderId,
        storeId,
        ' If the cook has no ticket, send it again from its page under Orders.',
      );
    }
  } catch (error) {
    if (!isOpen()) return;
    context.stampTicket({ latestOrderId: savedMobileCheckoutOrderId(error) ?? ticketRef.current.latestOrderId });
    setTicketError(getDisplayError(error));
  } finally {
    endSubmitting(context);
    endLoading();
    release();
  }
}
