import { cashierApi, paymentRepository, stationName, WAIT_MS, waitAtMost } from '@brivel/api';
import {
  authStore,
  captureOfflineOwner,
  connectivityStore,
  createLatest,
  createStore,
  isOfflineRuntimeScopeActive,
  pause,
} from '@brivel/core';
import { errorMessage, positiveIdOf, stringOrAbsent } from '@brivel/core/values';
import {
  getStripeOfflineReconcileService,
  readAsShown,
  refuseIfCardApproved,
  saveStripeTerminalAttempt,
  stripePaymentIntentIdFromClientSecret,
  type CardReaderInputs,
} from '@brivel/payments';
import { getWebShellPrintQueueScope } from '@brivel/printing';
import { toastMessage } from '@brivel/ui/messages';
import { webSessionMirrored } from '../../session';
import { hostBridgeError, type SendReply } from '../protocol/bridge-reply';
import type { RequestOf } from '../protocol/bridge-request';
import { mayTakeStripePayments } from '../protocol/capabilities';
import { forgetTerminalLocation, resolveTerminalLocationId } from './terminal-location';

type PaymentRequest = RequestOf<'START_TERMINAL_PAYMENT'>;

export interface TerminalPaymentState {
  readonly request: PaymentRequest | null;
  /** Null while the open request is being prepared. */
  readonly sheet: CardReaderInputs | null;
}

/** Nothing but its wait can be seen meanwhile, nor pressed. */
const LONGEST_PREPARATION_MS = 30_000;
const OWNER_CHANGED = 'The sign-in changed during the card payment. Check the order before charging again.';
const CARD_IN_DOUBT =
  'This card may have been charged. Check the order in a minute, before you take another card or cash.';
/** After 10, 25 and 50 s: on a bad line one question may be lost too, and the queue's next turn be five minutes away. */
const ASK_STRIPE_AFTER_MS = [10_000, 15_000, 25_000];

async function readPageStation(storeId: number): Promise<string | null> {
  const stationId = getWebShellPrintQueueScope()?.owner?.stationId;
  if (!stationId) return null;
  return stationName(await waitAtMost(WAIT_MS.optional, cashierApi.workspace.getStations(storeId)), stationId);
}

async function prepareCharge({ payload }: PaymentRequest) {
  const reconcile = getStripeOfflineReconcileService();
  const { mode, storeId, orderId, amountCents: totalCents } = payload;
  const given = stringOrAbsent(payload.clientSecret);
  // The page may show an order that another register has paid or deleted. What it charges is its own: a part, or a fee too.
  const earlierCards = connectivityStore.isConnected()
    ? await reconcile.takeBackTold(await readAsShown({ id: orderId }, () => true))
    : undefined;
  const resumedId = stripePaymentIntentIdFromClientSecret(given);
  // A page that was reloaded shows an order as unpaid until its card has been recorded.
  await refuseIfCardApproved(orderId, resumedId ?? undefined);
  // Else a retry that is canceled before the tap would be called in doubt, for the card of an earlier try.
  if (reconcile.mayHavePaid(resumedId)) {
    await waitAtMost(WAIT_MS.optional, reconcile.findUnrecordedCard(orderId)).catch(() => undefined);
  }

  const platformFeeCents = positiveIdOf(payload.platformFeeCents);
  const fees = { platformFee: (platformFeeCents ?? 0) / 100, feeQuoteId: stringOrAbsent(payload.feeQuoteId) };
  const [locationId, clientSecret] = await Promise.all([
    resolveTerminalLocationId(storeId, stringOrAbsent(payload.locationId)),
    given || paymentRepository.createTerminalClientSecret({ storeId, totalCents, orderId, ...fees }),
  ]);
  const merchantDisplayName = stringOrAbsent(payload.merchantDisplayName) || 'Brivel';
  const charge = { mode, totalCents, earlierCards, orderId, storeId, clientSecret, locationId };
  return { ...charge, platformFeeCents, merchantDisplayName, readPageStation: () => readPageStation(storeId) };
}

/** Takes cards for the page, one request at a time. A newer one takes the older one's place, which is never answered. */
export function createTerminalPayments(send: SendReply) {
  const store = createStore<TerminalPaymentState>({ request: null, sheet: null });
  const starts = createLatest();
  const isOpen = (request: PaymentRequest) => store.getState().request === request;

  function close(request: PaymentRequest): void {
    if (isOpen(request)) store.setState({ request: null, sheet: null });
  }

  function refuse({ requestId }: PaymentRequest, message: string, detail?: string | null, code?: string | null): void {
    const isHeard = send(hostBridgeError(requestId, 'TERMINAL_PAYMENT_ERROR', message, detail, code));
    // The sheet is about to close, and the page that would say why is gone.
    if (!isHeard) toastMessage.errorToastWith10Seconds(message);
  }

  function fail(request: PaymentRequest, message: string, detail?: string | null, code?: string | null): void {
    if (!isOpen(request)) return;
    refuse(request, message, detail, code);
    close(request);
  }

  async function prepareSheet(request: PaymentRequest): Promise<CardReaderInputs> {
    const owner = captureOfflineOwner();
    const charge = await waitAtMost(LONGEST_PREPARATION_MS, prepareCharge(request));
    // The sheet starts by itself, and would charge this order in the name of whoever is signed in by now.
    owner.assertCurrent();
    // Should the card's answer be lost, Stripe is asked for it before the order is charged again.
    const { orderId, storeId, totalCents, clientSecret } = charge;
    if (isOpen(request)) await saveStripeTerminalAttempt({ orderId, storeId, totalCents, clientSecret });
    const paymentIntentId = stripePaymentIntentIdFromClientSecret(clientSecret);
    /** After a plain failure the page takes the money another way. */
    async function failPlainly(message: string, detail: string | null, code: string | null): Promise<void> {
      const reconcile = getStripeOfflineReconcileService();
      if (!reconcile.mayHavePaid(paymentIntentId)) return fail(request, message, detail, code);
      fail(request, CARD_IN_DOUBT);
      for (const wait of ASK_STRIPE_AFTER_MS) {
        await pause(wait);
        // Staff may work at the device's own register by now.
        if (!isOfflineRuntimeScopeActive(owner.scope)) return;
        // Another try finds the card by itself, and the page records it.
        const isTriedAgain = store.getState().request?.payload.orderId === orderId;
        if (!isTriedAgain && connectivityStore.isConnected()) await reconcile.flushPendingReconciles();
      }
    }
    const canceled = charge.mode === 'tap_to_pay' ? 'Tap to Pay was canceled.' : 'Card reader payment was canceled.';
    return {
      ...charge,
      chargesOwnAmount: true,
      autoStart: true,
      /** The page records the payment. One that it never hears of is left to the queue: else it would be charged again. */
      onSuccess(paymentIntentId, offlineStored) {
        // The queue may have been at this card already when the page tried it again.
        if (getStripeOfflineReconcileService().isOnOrder(paymentIntentId)) {
          fail(request, `This card was charged already. Check order #${orderId} in a moment.`);
          return false;
        }
        const payload = { paymentIntentId, offlineStored };
        const isHeard =
          isOpen(request) && send({ type: 'TERMINAL_PAYMENT_RESULT', requestId: request.requestId, payload });
        close(request);
        return isHeard && 'told';
      },
      // Under another sign-in the sheet can only be closed, even over an approved card. That is no cancellation.
      onClose: () =>
        owner.isCurrent() ? void failPlainly(canceled, null, 'CANCELED_BY_USER') : fail(request, OWNER_CHANGED),
      onDecline: ({ message, detail, advice, code }) => fail(request, message, detail || advice || null, code),
      onError({ message, detail, advice, code }) {
        if (connectivityStore.isConnected()) forgetTerminalLocation(charge.storeId);
        void failPlainly(message, [detail, advice].filter(Boolean).join(' | ') || null, code);
      },
    };
  }

  async function start(request: PaymentRequest): Promise<void> {
    const isNewest = starts.begin();
    await webSessionMirrored();
    if (!isNewest()) return;
    if (!mayTakeStripePayments()) return refuse(request, 'Stripe is unavailable for this business type.');
    const { storeId } = request.payload;
    try {
      if (authStore.getState().storeId !== storeId) await authStore.setStoreId(storeId);
    } catch (error) {
      return refuse(request, errorMessage(error, 'Could not select the store for native payment.'));
    }
    if (!isNewest()) return;

    store.setState({ request, sheet: null });
    try {
      const sheet = await prepareSheet(request);
      if (isOpen(request)) store.setState({ sheet });
    } catch (error) {
      fail(request, errorMessage(error, 'Could not prepare native Stripe Terminal payment.'));
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,

    /** For a page that is going away. An open sheet stays: the card may be in the reader. */
    leavePage(): void {
      starts.cancel();
      if (!store.getState().sheet) store.setState({ request: null });
    },
  };
}

export type TerminalPayments = ReturnType<typeof createTerminalPayments>;
