/*
 * Runs a Square checkout outside React, as a store of state with the actions that change it.
 * Opening checks the station, store and permissions, starts a session, loads the readers and only
 * then sets ready. A charge asks for permissions again, makes sure the order is unchanged, takes
 * the card and has the service verify the payment before it reports success. The ready and busy
 * flags decide whether a charge may start, so each way out of a payment has to leave them right.
 */
import { createLatest, createStore, getActiveCashierSession } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { refuseIfOrderChanged } from '@brivel/payments';
import { squareFriendlyError, squareVerificationDisposition } from './square-errors';
import { requestSquarePaymentPermissions } from './square-permissions';
import { squareMobilePaymentsRepository as repository } from './square-repository';
import { squareMobilePaymentsService as square, type SquareReader } from './square-service';

/**
 * A decline found by verification has only a message; code and detail are set when the reader
 * itself reported the failure.
 */
export interface SquareReaderIssue {
  readonly message: string;
  readonly code?: string;
  readonly detail?: string;
}

export interface SquareCharge {
  readonly mode: string;
  readonly storeId: number;
  /** The one in which the payment attempt was made: "PRODUCTION" or "SANDBOX". */
  readonly environment: string;
  /** With the tip. */
  readonly totalCents: number;
  /**
   * Already part of totalCents, and subtracted from it for the reader: 2500 with a tip of 300 is
   * sent as 2200 and 300.
   */
  readonly tipCents: number;
  readonly applicationFeeCents: number;
  readonly currency: string;
  readonly paymentAttemptId: string;
  readonly referenceId: string;
  readonly orderId: number;
  /**
   * Rules out payments stored on the device. When false, they're still allowed only in production.
   */
  readonly requireOnline: boolean;
  /** Only for a payment that the service has verified. */
  readonly onSuccess: (squarePaymentId: string, storedOffline: boolean, verified: boolean) => unknown;
}

export interface SquareReaderState {
  readonly busy: boolean;
  /**
   * True once preparation has finished. It's turned off after a failure, a pending payment or a
   * decline, and after a decline it returns only if the reader could be cleared.
   */
  readonly ready: boolean;
  readonly readers: readonly SquareReader[];
  readonly status: string;
  /**
   * Separate from decline: both are set when the reader could not be cleared after a declined
   * card.
   */
  readonly error: string | null;
  readonly mockReaderShown: boolean;
  readonly decline: SquareReaderIssue | null;
}

const PERMISSIONS_BLOCKED = 'Square permissions are blocked. Enable Bluetooth and location access in device settings.';
const PERMISSIONS_REFUSED = 'Square needs Bluetooth and location permission before taking payments.';
const AWAITING_UPLOAD =
  'Square accepted the offline payment locally. Keep this app installed and online until upload and server verification finish.';

/** For what a payment doesn't depend on. */
const logOnly = (error: unknown) => device.log.warn('A Square reader did not respond.', error);

async function checkStoreAndPermissions(storeId: number): Promise<void> {
  // Both run at once, so the permission question doesn't wait for the network. The store's answer
  // is judged first, so a store that isn't ready is reported even if a permission is lacking too.
  const [status, permissions] = await Promise.all([repository.getStatus(storeId), requestSquarePaymentPermissions()]);
  if (!status.ready || !status.takesMobileInPerson) {
    throw new Error(status.message ?? 'Square mobile in-person payments are not ready for this store.');
  }
  // The two texts differ because a blocked permission can be changed only in the device settings,
  // while a refused one can be asked for again.
  if (!permissions.granted) throw new Error(permissions.blocked ? PERMISSIONS_BLOCKED : PERMISSIONS_REFUSED);
}

/**
 * Takes a getter, since the charge may change between opening the sheet and pressing the button.
 */
export function createSquareReaderFlow(currentCharge: () => SquareCharge) {
  const store = createStore<SquareReaderState>({
    busy: false,
    ready: false,
    readers: [],
    status: 'Preparing Square...',
    error: null,
    mockReaderShown: false,
    decline: null,
  });
  // Gives each opening a check of whether it's still the current one. Preparation awaits several
  // answers, and the sheet may have been closed in the meantime.
  const openings = createLatest();
  // Set only once observing has begun, so it's null while preparation is still on its way.
  let stopObserving: Stop | null = null;

  const showFailure = (error: unknown) => store.setState({ error: squareFriendlyError(error).message });
  const loadReaders = async () => store.setState({ readers: await square.getReaders() });

  // The steps go from cheap to costly: local facts, then the store and permissions, then the
  // session, then the readers. After the longer waits isOpen is asked again, so that a closed
  // sheet goes no further.
  async function prepare(isOpen: () => boolean): Promise<void> {
    const { storeId, environment, mode } = currentCharge();
    const { stationId, deviceId } = getActiveCashierSession();
    if (!stationId || !deviceId) throw new Error('Select an active station and registered device before using Square.');
    await checkStoreAndPermissions(storeId);
    if (!isOpen()) return;

    store.setState({ status: 'Authorizing this device with Square...' });
    const session = await repository.bootstrap({ storeId, stationId, deviceId });
    // An attempt made for the sandbox must not be charged in production, or the other way round,
    // so a difference ends the preparation before ready is set.
    if (session.environment !== environment) {
      throw new Error(`This payment attempt expects Square ${environment}, not ${session.environment}.`);
    }
    if (!isOpen()) return;

    await loadReaders();
    // The list is loaded again on each change. A failure there is only logged, because an outdated
    // list doesn't prevent a payment.
    const stop = await square.observeReaders(() => void loadReaders().catch(logOnly));
    // If the sheet was closed during this wait, close() has already run and found nothing to stop.
    // The new observer must therefore be ended here, or it would go on running.
    if (!isOpen()) return stop();
    stopObserving = stop;
    const status =
      mode === 'tap_to_pay'
        ? 'Square Tap to Pay is ready.'
        : 'Square is ready. Select Charge when the reader is connected.';
    // Comes last, since ready enables the charge button.
    store.setState({ ready: true, status });
  }

  // Returned by open(), and run when the sheet is hidden. Cancelling comes first, so that a
  // preparation still under way sees itself as outdated.
  function close(): void {
    openings.cancel();
    stopObserving?.();
    stopObserving = null;
    store.setState({ mockReaderShown: false });
    // There may be no mock reader to hide.
    square.hideMockReader().catch(() => {});
  }

  /** A retry is allowed only once the reader has let go of the declined payment. */
  async function showDecline(decline: SquareReaderIssue): Promise<void> {
    // Off before the cancellation starts, so that Retry Payment can't be pressed while the reader
    // may still hold the payment.
    store.setState({ ready: false, status: '', decline });
    try {
      await square.cancelPayment();
      store.setState({ ready: true });
    } catch {
      const error = 'Reader cleanup could not be confirmed. Check the reader and payment status before retrying.';
      store.setState({ error });
    }
  }

  async function takePayment(charge: SquareCharge): Promise<void> {
    const { storeId, totalCents, tipCents, applicationFeeCents, currency, paymentAttemptId, referenceId, orderId } =
      charge;
    // Depends on the readers connected now, and a magstripe reader also needs the microphone,
    // which was not asked for at opening. That's why permissions are requested a second time.
    const includeMagstripe = await square.usesMagstripeReader(store.getState().readers);
    if (!(await requestSquarePaymentPermissions({ includeMagstripe })).granted) {
      throw new Error('Square needs the requested reader permissions before taking this payment.');
    }
    // The total may include Square's fee.
    await refuseIfOrderChanged({ orderId, totalCents, chargesOwnAmount: true });
    const result = await square.takePayment({
      amountCents: totalCents - tipCents,
      tipCents,
      applicationFeeCents,
      currency,
      paymentAttemptId,
      referenceId,
      orderId,
      allowOffline: !charge.requireOnline && charge.environment === 'PRODUCTION',
    });
    store.setState({
      status: result.offline
        ? 'Payment stored securely by Square. Waiting for server reconciliation...'
        : 'Verifying payment with Square...',
    });

    // The service's status decides, not the reader's result: a card accepted by the reader is not
    // yet a paid order.
    const { status, message } = await repository.verifyPayment(storeId, paymentAttemptId, result);
    const disposition = squareVerificationDisposition(status);
    // A decline found here doesn't throw, so it keeps the service's message and skips
    // chargeFailed.
    if (disposition === 'declined')
      return showDecline({ message: message ?? `Square payment ${status.toLowerCase()}.` });
    // The money may still arrive, so this is neither success nor failure. Turning ready off
    // prevents a second charge for the same order.
    if (disposition === 'pending') return store.setState({ ready: false, status: message ?? AWAITING_UPLOAD });
    if (disposition !== 'complete')
      throw new Error(message ?? `Square returned ${status}; the order was not marked paid.`);
    // A payment stored offline may have no id yet. Without one the sale can't be recorded, even if
    // the status says complete.
    if (!result.squarePaymentId) throw new Error('Square did not return a verified online payment identifier.');
    // Still busy while the sale is finished, or a second press would charge the card again.
    await charge.onSuccess(result.squarePaymentId, false, true);
  }

  // Also receives a rejection from onSuccess, when the card has already been charged. Anything
  // that isn't a decline therefore turns ready off, and a new charge needs a new opening.
  async function chargeFailed(error: unknown): Promise<void> {
    const { message, code } = squareFriendlyError(error);
    // The shortened "DECLIN" matches codes such as CARD_DECLINED. A cancelled payment is treated
    // the same way, so it can be retried once the reader is cleared.
    const isDecline = code.includes('DECLIN') || code === 'PAYMENT_CANCELED';
    if (isDecline) await showDecline({ message, code, detail: `Square error: ${code}` });
    else store.setState({ error: message, ready: false });
  }

  // Drops a press that comes too early or during other work. The work must handle its own
  // failures: if it rejected, busy would stay true and the sheet could not be closed.
  async function whileBusy(status: string, work: () => Promise<void>): Promise<void> {
    const { ready, busy } = store.getState();
    if (!ready || busy) return;
    store.setState({ busy: true, error: null, status });
    await work();
    store.setState({ busy: false });
  }

  async function pair(): Promise<void> {
    await square.pairReader();
    // Loaded here too, so the new reader is listed before the status says that it's paired.
    await loadReaders();
    store.setState({ status: 'Square reader paired.' });
  }

  async function flipMockReader(): Promise<void> {
    const { mockReaderShown } = store.getState();
    store.setState({ error: null });
    // The flag is changed only after this call succeeds, so a failure leaves the button's label in
    // line with what is shown.
    await (mockReaderShown ? square.hideMockReader() : square.showMockReader());
    store.setState({ mockReaderShown: !mockReaderShown });
    await loadReaders();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    open(): Stop {
      const isOpen = openings.begin();
      store.setState({ ready: false, decline: null, error: null, status: 'Checking Square and device permissions...' });
      // A failure that arrives after closing is dropped, or it would appear as an error in the
      // next opening.
      prepare(isOpen).catch((error) => isOpen() && showFailure(error));
      return close;
    },

    charge: () =>
      whileBusy('Present the card when Square prompts...', () => takePayment(currentCharge()).catch(chargeFailed)),
    pairReader: () => whileBusy('Follow the Square pairing instructions...', () => pair().catch(showFailure)),
    toggleMockReader: () => flipMockReader().catch(showFailure),
    showSettings: () => square.showSettings().catch(logOnly),
    blink: ({ id }: SquareReader) => square.blinkReader(String(id)).catch(logOnly),
    // The list is loaded again only after the reader was forgotten; if that fails, it stays
    // listed.
    forget: ({ id }: SquareReader) => square.forgetReader(String(id)).then(loadReaders).catch(logOnly),
  };
}

export type SquareReaderFlow = ReturnType<typeof createSquareReaderFlow>;
