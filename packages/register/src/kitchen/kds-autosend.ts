import { cashierApi, hasHttpStatus } from '@brivel/api';
import { connectivityStore, createExclusive, getActiveCashierSession } from '@brivel/core';
import { asRecord, statedNumber } from '@brivel/core/values';
import { isNativeOfflineCardId, offlinePaymentOf } from '@brivel/offline';
import {
  buildAutosendRunningTicketPayload,
  checkoutRepository,
  findClientOrder,
  LookAgainError,
  readKeptOrder,
  saveUnlessTouched,
} from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { isRestaurantBusiness, parseOrderIdFromSaveResponse } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import type { KdsAutosend } from '../actions/action-context.types';
import type { Holdings } from '../state/holdings';
import { rememberLast } from '../state/remember';
import { storeIdOf } from '../state/store-facts';
import { buildCartKitchenSignature, mobilePosClientOrderKey, newMobilePosDraftId } from '../ticket';

/** Null when the service could not be asked. */
async function readSendToKitchen(): Promise<boolean | null> {
  try {
    const { value } = asRecord(await cashierApi.configuration.getByParameter('sendToKDS'));
    return value !== '0' && value !== 'false';
  } catch (error) {
    return hasHttpStatus(error, 404) ? true : null;
  }
}

/**
 * The order that an earlier send has made, or "taken" when the ticket has been saved or paid since. A second order
 * would stand unpaid beside that one, and the cashier would be asked to charge it.
 */
async function earlierOrderOf(snapshot: BootstrapSnapshot, clientOrderKey: string): Promise<number | 'taken' | null> {
  if (await offlinePaymentOf(clientOrderKey)) return 'taken';
  const order = await findClientOrder({ storeId: storeIdOf(snapshot) ?? 0, clientOrderKey });
  if (!order) return null;
  return order.paid || order.kdsTicketState !== 'PROVISIONAL' ? 'taken' : order.orderId;
}

/** Shows the kitchen a ticket while it is still being rung up, as a provisional order on the service. */
export function createRestaurantPosKdsAutosend(
  register: Holdings,
  isTokenConfigured: () => boolean,
  persistCartDraftNow: () => Promise<void>,
): KdsAutosend {
  const { reactor, ticketRef, snapshotRef, orderMutationInFlightRef } = register;
  const signatureOf = rememberLast(buildCartKitchenSignature);
  const inFlight = createExclusive();
  let clearInFlight: (() => void) | null = null;
  let currentSend: Promise<number | null> | null = null;
  let sendToKitchen: boolean | null = null;
  let ownedOrderId: number | null = null;
  /** With the key, so that the next guest's equal order is sent too. */
  let lastSent: { readonly key: string; readonly signature: string } | null = null;
  /** Of a ticket that an expired sign-in refused: staff may ring it up anew at the hosted page. */
  let refusedKey: string | null = null;
  let isPutOff = false;
  /** Gives a client order key to a ticket without one. */
  let fallbackId = newMobilePosDraftId();

  const canReachService = () => isTokenConfigured() && connectivityStore.isConnected();
  /** After an expired session the open ticket is back before anybody's PIN, and would go out in nobody's name. */
  const hasCashier = () => getActiveCashierSession().cashierId !== null;
  /** Not while a card is taken offline: its sale is an order of its own, and would be booked on the autosend's too. */
  function isOpenSale({ clientOrderKey }: RestaurantPosTicket): boolean {
    const { current } = ticketRef;
    const isOpen = reactor.isOpen() && current.clientOrderKey === clientOrderKey;
    return isOpen && !isNativeOfflineCardId(current.latestOrderId);
  }

  /** Whoever is away may be taking the order's money under Orders. */
  const isAttended = () => register.getState().isFocused;

  function hasUnsentLines(ticket: RestaurantPosTicket): boolean {
    if (ticket.cart.length === 0 || ticket.selectedOrderTypeId === null) return false;
    if (ticket.clientOrderKey === refusedKey && !isAttended()) return false;
    if (ticket.latestOrderId !== null && !(ticket.latestOrderId === ownedOrderId && isAttended())) return false;
    return lastSent?.key !== ticket.clientOrderKey || lastSent.signature !== signatureOf(ticket.cart);
  }

  function noteSent({ clientOrderKey: key, cart }: RestaurantPosTicket): void {
    lastSent = { key, signature: buildCartKitchenSignature(cart) };
  }

  /** The order that an earlier send has made. Fails when a new one isn't the autosend's to make. */
  async function orderToUpdate(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket, key: string) {
    const earlier = await earlierOrderOf(snapshot, key);
    if (earlier === 'taken' || !isOpenSale(ticket)) throw new Error("The ticket is no longer the autosend's.");
    // A payment without a connection doesn't wait for the send, and would leave its new order unpaid.
    if (earlier === null && orderMutationInFlightRef.isTaken()) {
      isPutOff = true;
      throw new Error('A save or a payment has begun.');
    }
    return earlier;
  }

  async function send(snapshot: BootstrapSnapshot, queued: RestaurantPosTicket): Promise<number | null> {
    if (!isOpenSale(queued)) return null;
    // The send before this one may have created the order while this one waited.
    const ticket = { ...queued, latestOrderId: ticketRef.current.latestOrderId };
    const key = ticket.clientOrderKey || mobilePosClientOrderKey(fallbackId);
    if (ticket.latestOrderId === null) {
      // After a kill only the draft's key leads back to the order. The kitchen is served without a draft too.
      const isShown = storeIdOf(register.getState().snapshot) === storeIdOf(snapshot);
      if (isShown) await persistCartDraftNow().catch(() => undefined);
      ticket.latestOrderId = await orderToUpdate(snapshot, ticket, key);
    }
    const order = ticket.latestOrderId === null ? undefined : await readKeptOrder(ticket.latestOrderId);
    if (order) register.followTable(order);
    ticket.selectedTableId = ticketRef.current.selectedTableId;
    const payload = buildAutosendRunningTicketPayload(snapshot, ticket, key);
    const isWanted = async () => {
      // Whoever takes the order over waits for this send, and then sends it all.
      isPutOff ||= orderMutationInFlightRef.isTaken();
      if (isPutOff || !isOpenSale(ticket)) return false;
      if (ticket.latestOrderId === null) await orderToUpdate(snapshot, ticket, key);
      return ticket.latestOrderId === null || isAttended();
    };
    const reply = await saveUnlessTouched(payload, isWanted, order);
    if (!isOpenSale(ticket)) return null;

    const orderId = parseOrderIdFromSaveResponse(reply) ?? ticket.latestOrderId;
    if (orderId !== null) {
      // Before the ticket has the order, or a table that was chosen meanwhile would give way to the one sent. A service may
      // keep no letters.
      if (statedNumber(payload.tableNumber) !== null) register.followTable({ ...payload, id: orderId });
      if (orderId !== ticketRef.current.latestOrderId) register.stampTicket({ latestOrderId: orderId });
      ownedOrderId = orderId;
      await checkoutRepository.syncSavedTicketContext(orderId, snapshot, { ...ticket, latestOrderId: orderId });
    }
    noteSent(ticket);
    return orderId;
  }

  function sendInTurn(sendNow: () => Promise<number | null>): Promise<number | null> {
    const sending = (currentSend ?? Promise.resolve(null)).then(sendNow);
    const settled = (currentSend = sending.catch(() => null));
    void settled.then(() => {
      if (currentSend === settled) currentSend = null;
    });
    return sending;
  }

  async function sendLines(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket, release: () => void) {
    const hasSucceeded = await sendInTurn(() => send(snapshot, ticket).finally(release)).then(
      () => true,
      (error: unknown) => {
        // Of another failure the cashier isn't told: the next change sends again, and a save or a payment sends it all.
        if (error instanceof LookAgainError && isOpenSale(ticket)) {
          noteSent(ticket);
          toastMessage.warningToastWith15Seconds(error.message);
        }
        if (hasHttpStatus(error, 401)) refusedKey = ticket.clientOrderKey;
        return false;
      },
    );
    if (hasSucceeded && isOpenSale(ticket)) trySend();
  }

  function trySend(): void {
    const ticket = ticketRef.current;
    const snapshot = snapshotRef.current;
    if (inFlight.isTaken() || !canReachService() || !hasCashier() || sendToKitchen === false) return;
    if (!snapshot?.storeContext) return;
    const { businessType, storeContext } = snapshot;
    if (!isRestaurantBusiness(businessType || storeContext.businessType) || !hasUnsentLines(ticket)) return;
    // A save or a payment is taking the order over: a send now would create it twice, or land on a paid order.
    isPutOff = ticket.checkoutStatus === 'submitting' || orderMutationInFlightRef.isTaken();
    if (isPutOff) return;
    clearInFlight = inFlight.take();
    if (clearInFlight) void sendLines(snapshot, ticket, clearInFlight);
  }

  reactor.react(
    () => [canReachService()],
    (run, [canAsk]) => {
      if (!canAsk || sendToKitchen !== null) return;
      void readSendToKitchen().then((setting) => {
        if (run.isCurrent()) sendToKitchen = setting;
      });
    },
  );

  reactor.react(
    () => [signatureOf(ticketRef.current.cart), canReachService(), hasCashier(), snapshotRef.current, isAttended()],
    trySend,
  );

  reactor.react(
    () => [orderMutationInFlightRef.isTaken()],
    () => {
      // Not after a failed payment, whose order may exist without the ticket knowing it.
      if (isPutOff && ticketRef.current.checkoutStatus === 'idle') trySend();
    },
  );

  const cancelAutosendInFlight = () => clearInFlight?.();
  return {
    releaseKdsAutosendOwnership() {
      ownedOrderId = null;
    },
    resetKdsAutosendState() {
      cancelAutosendInFlight();
      ownedOrderId = null;
      lastSent = null;
      fallbackId = newMobilePosDraftId();
    },
    awaitCurrentAutosendMutation: () => currentSend ?? Promise.resolve(null),
    sendInTurn,
    cancelAutosendInFlight,
  };
}
