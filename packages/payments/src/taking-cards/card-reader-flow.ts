import { abortError, paymentRepository } from '@brivel/api';
import { captureOfflineOwner, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import {
  formatStripePaymentIssueDiagnostics,
  logStripePaymentIssue,
  normalizeStripePaymentIssue,
  type StripePaymentIssue,
} from '../issues';
import { withStackTrace } from '../issues/payment-issue';
import { type CardAtSheet, getStripeOfflineReconcileService } from '../reconcile';
import { removeStripeTerminalAttempt } from '../terminal';
import { disconnectReader, ignoringFailure } from './find-reader';
import type {
  ApprovedReaderPayment,
  CardReaderInputs,
  CardReaderPhase,
  ReaderCharge,
  ReaderRun,
} from './reader-payment.types';
import { takeReaderPayment } from './take-reader-payment';

export const MINIMUM_CARD_CHARGE_CENTS = 50;

export interface CardReaderState {
  readonly phase: CardReaderPhase;
  readonly statusMessage: string;
  /** Why the last try failed: a decline in the phase "declined", anything else in "preflight". */
  readonly issue: StripePaymentIssue | null;
  readonly payment: ApprovedReaderPayment | null;
  readonly email: string;
  readonly phone: string;
  readonly recording: boolean;
  readonly recordingError: string | null;
}

const INSECURE_DEVICE = {
  message: 'Tap to Pay cannot run while Android Developer options or USB/Wi-Fi debugging are enabled.',
  advice: 'Turn off Developer options and debugging, then try Tap to Pay again.',
};

const sourceOf = ({ mode }: ReaderCharge) => `${mode} checkout`;
const idsOf = ({ orderId, storeId }: ReaderCharge) => ({ brivel_order_id: orderId, brivel_store_id: storeId });

function issueOf(failure: unknown, charge: ReaderCharge): StripePaymentIssue {
  const options = { fallbackMessage: 'Stripe Terminal payment failed.', clientSecret: charge.clientSecret };
  const found = normalizeStripePaymentIssue(failure, options);
  const isInsecure = charge.mode === 'tap_to_pay' && found.code === 'TAP_TO_PAY_INSECURE_ENVIRONMENT';
  const issue = isInsecure ? { ...found, ...INSECURE_DEVICE } : found;
  return withStackTrace(issue, sourceOf(charge), issue.code ?? issue.message);
}

/** The service would like an e-mail or a phone for this card, and has the payment to attach it to. */
export function asksForContact({ recognition, storeId }: CardReaderInputs, payment: ApprovedReaderPayment): boolean {
  return Boolean(
    recognition?.enabled && (recognition.needEmail || recognition.needPhone) && storeId && !payment.storedOffline,
  );
}

/** One showing of the card reader's sheet. `inputs` answers what its caller gives at that moment. */
export function createCardReaderFlow(
  inputs: () => CardReaderInputs,
  reconcileService = getStripeOfflineReconcileService,
) {
  const store = createStore<CardReaderState>({
    phase: 'preflight',
    statusMessage: '',
    issue: null,
    payment: null,
    email: '',
    phone: '',
    recording: false,
    recordingError: null,
  });
  const owner = captureOfflineOwner();
  let isOpen = false;
  let hasAutoStarted = false;
  let isRecorded = false;
  let card: CardAtSheet | null = null;

  const isWanted = () => isOpen && owner.isCurrent();

  /** The register may lock itself before the cashier presses Done. The reconcile queue then records the payment. */
  function close(): void {
    isOpen = false;
    card?.giveUp();
  }

  /** Left waiting for its card, the reader would take no other payment until somebody presents one. */
  function leave(): void {
    close();
    if (store.getState().phase === 'processing') void ignoringFailure(device.cardReader.cancelCollectPaymentMethod());
  }

  function runOf(charge: ReaderCharge): ReaderRun {
    return {
      charge,
      isWanted,
      assertWanted() {
        if (!isWanted()) throw abortError('The card payment was closed.');
      },
      show(phase, statusMessage) {
        if (isWanted()) store.setState({ phase, statusMessage });
      },
    };
  }

  function showFailure(failure: unknown, charge: ReaderCharge): void {
    const issue = issueOf(failure, charge);
    logStripePaymentIssue(sourceOf(charge), issue, idsOf(charge));
    const isDecline = issue.kind === 'declined';
    (isDecline ? inputs().onDecline : inputs().onError)?.(issue);
    store.setState({ phase: isDecline ? 'declined' : 'preflight', statusMessage: '', issue });
  }

  async function pay(): Promise<void> {
    const charge = inputs();
    const { phase } = store.getState();
    const isIdle = phase === 'preflight' || phase === 'declined';
    if (!isIdle || !isWanted() || !(charge.totalCents >= MINIMUM_CARD_CHARGE_CENTS)) return;

    store.setState({ phase: 'discovering', issue: null });
    try {
      card = reconcileService().openCard();
      const payment = await takeReaderPayment(runOf(charge), { scope: owner.scope, card });
      if (isWanted()) store.setState({ phase: 'success', statusMessage: '', payment });
      else close();
    } catch (failure) {
      if (isWanted()) showFailure(failure, charge);
    }
  }

  async function recordContact(payment: ApprovedReaderPayment): Promise<void> {
    const { storeId } = inputs();
    const email = store.getState().email.trim() || null;
    const phone = store.getState().phone.trim() || null;
    if (!storeId || !asksForContact(inputs(), payment) || !(email || phone)) return;
    const contact = { paymentIntentId: payment.paymentIntentId, email, phone, consent: true };
    // A contact that isn't kept must not keep the payment from its order.
    await paymentRepository.recordCardCustomer(storeId, contact).catch(() => undefined);
  }

  async function finish(saveContact: boolean): Promise<void> {
    const { payment, recording } = store.getState();
    if (!payment || recording) return;
    if (!owner.isCurrent()) return cancel();
    store.setState({ recording: true, recordingError: null });
    try {
      if (saveContact && !isRecorded) await recordContact(payment);
      if (isWanted() && !isRecorded) {
        await card?.handOver(() => inputs().onSuccess(payment.paymentIntentId, payment.storedOffline));
        isRecorded = true;
      }
      if (owner.isCurrent() && isRecorded) await removeStripeTerminalAttempt(payment.paymentIntentId);
    } catch (error) {
      const recordingError = errorMessage(error, 'The card was approved, but the order payment could not be recorded.');
      store.setState({ recordingError });
    }
    store.setState({ recording: false });
  }

  /**
   * An approved card can't be walked away from before its recording was tried. When that fails it may fail for good, as
   * with a reward that was spent elsewhere; and somebody else who stands here now may not record it.
   */
  function cancel(): void {
    const { phase, recordingError } = store.getState();
    if (phase === 'success' && !recordingError && owner.isCurrent()) return;
    // Now, not once the caller has taken the sheet away: an approval in between would be shown to nobody.
    close();
    void ignoringFailure(device.cardReader.cancelCollectPaymentMethod());
    void ignoringFailure(device.cardReader.cancelConfirmPaymentIntent());
    void ignoringFailure(disconnectReader());
    inputs().onClose();
  }

  async function shareDiagnostics(): Promise<void> {
    const { issue } = store.getState();
    if (!issue) return;
    const message = formatStripePaymentIssueDiagnostics(sourceOf(inputs()), issue, idsOf(inputs()));
    // The failure stays on the screen, and the button can be pressed again.
    await device.share.share({ title: 'Brivel Tap to Pay diagnostics', message }).catch(() => undefined);
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start(): Stop {
      isOpen = true;
      if (inputs().autoStart && !hasAutoStarted) void pay();
      hasAutoStarted = true;
      return leave;
    },
    pay,
    finish,
    cancel,
    shareDiagnostics,
    setEmail: (email: string) => store.setState({ email }),
    setPhone: (phone: string) => store.setState({ phone }),
  };
}

export type CardReaderFlow = ReturnType<typeof createCardReaderFlow>;
