import { authStore, captureOfflineOwner, createLatest, createStore, mobileBuildConfig } from '@brivel/core';
import { asRecord, errorMessage } from '@brivel/core/values';
import { device, type KeyedCardSettings, type LookedUpCharge, type Stop } from '@brivel/device';
import {
  logStripePaymentIssue,
  normalizeStripePaymentIssue,
  paymentIntentIdFromClientSecret,
  type StripePaymentIssue,
} from '../issues';
import { type CardAtSheet, getStripeOfflineReconcileService } from '../reconcile';
import { saveStripeTerminalAttempt } from '../terminal/reader-attempts';
import { refuseIfOrderChanged } from './last-look';
import { takenPayment } from './taken-payment';

export interface ManualCardInputs {
  readonly publishableKey: string;
  readonly clientSecret: string;
  readonly totalCents: number;
  /** How much of it is tip. */
  readonly tipCents?: number;
  readonly orderId: number;
  readonly onDecline?: (issue: StripePaymentIssue) => void;
  /** Records the payment. When it fails, the next press calls it again with the same id. */
  readonly onSuccess: (paymentIntentId: string) => unknown;
}

export interface ManualCardState {
  readonly ready: boolean;
  readonly busy: boolean;
  /** Once set, the card is never asked for again. */
  readonly approvedIntentId: string | null;
  readonly errorMessage: string | null;
  readonly decline: StripePaymentIssue | null;
}

function settingsOf({ publishableKey, clientSecret, orderId }: ManualCardInputs): KeyedCardSettings {
  return {
    publishableKey,
    merchantDisplayName: 'Brivel',
    paymentIntentClientSecret: clientSecret,
    allowsDelayedPaymentMethods: false,
    applePay: { merchantCountryCode: 'US' },
    ...(mobileBuildConfig.googlePayEnabled && {
      googlePay: { merchantCountryCode: 'US', currencyCode: 'USD', testEnv: false, label: 'Brivel' },
    }),
    returnURL: 'brivel://stripe-redirect',
    // Another name also empties the form, which would offer the card of the last order.
    defaultBillingDetails: { name: `Order #${orderId}` },
  };
}

const SIGN_IN_CHANGED =
  'Card approved. The sign-in has changed, so the payment is recorded once the cashier who took it is back. Do not charge it again.';

/** Another press finds out, and charges the card once at most. */
const IN_DOUBT = 'The card may have been charged. Press Pay again before you take another payment.';

const asAnswer = (thrown: unknown) => ({ error: thrown });

const isDecline = (error: unknown) => normalizeStripePaymentIssue(error, { fallbackMessage: '' }).kind === 'declined';

function outcomeOf({ error }: { readonly error?: unknown }): LookedUpCharge {
  if (!error) return 'approved';
  return asRecord(error).isInDoubt === true && !isDecline(error) ? 'unknown' : 'turned down';
}

/** Takes a keyed card for one PaymentIntent. Another client secret needs another flow. */
export function createManualCardFlow(
  inputs: () => ManualCardInputs,
  reconcileService = getStripeOfflineReconcileService,
) {
  const store = createStore<ManualCardState>({
    ready: false,
    busy: false,
    approvedIntentId: null,
    errorMessage: null,
    decline: null,
  });
  const preparations = createLatest();
  const owner = captureOfflineOwner();
  let isOpen = false;
  let card: CardAtSheet | null = null;
  /** Until a charge gets a clear answer: a form that is closed after it says nothing of it. */
  let isInDoubt = false;

  const isWanted = () => isOpen && owner.isCurrent();

  function loggedIssue(error: unknown, source: string, fallbackMessage: string): StripePaymentIssue {
    const { clientSecret, orderId } = inputs();
    const issue = normalizeStripePaymentIssue(error, { fallbackMessage, clientSecret });
    logStripePaymentIssue(source, issue, { brivel_order_id: orderId });
    return issue;
  }

  async function prepare(): Promise<void> {
    const isCurrent = preparations.begin();
    const { clientSecret } = inputs();
    store.setState({ ready: false, errorMessage: null, decline: null });
    const { error } = await device.keyedCard.init(settingsOf(inputs())).catch(asAnswer);
    // No form comes up for a payment that has its money. A press then records that.
    const isPaid = error ? await reconcileService().wasApproved(paymentIntentIdFromClientSecret(clientSecret)) : false;
    if (!isCurrent()) return;
    const issue = error && !isPaid ? loggedIssue(error, 'manual card init', 'Could not initialize card entry.') : null;
    store.setState({ ready: !issue, errorMessage: issue?.message ?? null });
  }

  async function takeCard(): Promise<void> {
    const { clientSecret, publishableKey, orderId, totalCents, tipCents } = inputs();
    const paymentIntentId = paymentIntentIdFromClientSecret(clientSecret);
    const { storeId } = authStore.getState();
    const charge = { mode: 'manual_card', orderId, storeId, totalCents, tipCents } as const;
    const payment = takenPayment(charge, paymentIntentId ?? '');
    card = reconcileService().openCard();
    if (await card.resume(payment)) return store.setState({ approvedIntentId: paymentIntentId });

    const typed = await device.keyedCard.present().catch(asAnswer);
    if (typed.error) return showFailure(typed.error);
    await refuseIfOrderChanged({ orderId, totalCents });
    if (!isWanted()) return;
    if (!paymentIntentId) throw new Error('Card setup completed, but Stripe did not return an intent id.');
    // After a kill, Stripe can only be asked about the charge with these. So they outlast a decline, whose note may too.
    await saveStripeTerminalAttempt({ orderId, storeId: storeId ?? 0, totalCents, clientSecret, publishableKey });
    const confirm = () => device.keyedCard.confirm().catch(asAnswer);
    const { error } = await card.ask(payment, confirm, (answer) => ({ outcome: outcomeOf(answer) }));
    isInDoubt = outcomeOf({ error }) === 'unknown';
    if (!error) return store.setState({ approvedIntentId: paymentIntentId });
    showFailure(error);
  }

  function showFailure(error: unknown): void {
    const issue = loggedIssue(error, 'manual card confirm', 'Card payment failed.');
    // Told of a late decline, the register would clear whatever ticket is open now.
    if (!isWanted()) return;
    if (issue.kind !== 'declined') {
      return store.setState({ errorMessage: isInDoubt ? `${issue.message} ${IN_DOUBT}` : issue.message });
    }
    store.setState({ decline: issue });
    inputs().onDecline?.(issue);
  }

  async function recordCard(approvedIntentId: string): Promise<void> {
    // A late approval would be recorded on whatever ticket is open now.
    if (isWanted()) return card?.handOver(() => inputs().onSuccess(approvedIntentId));
    card?.giveUp();
    store.setState({ errorMessage: SIGN_IN_CHANGED });
  }

  async function pay(): Promise<void> {
    if (!store.getState().ready || store.getState().busy) return;
    store.setState({ busy: true, errorMessage: null, decline: null });
    try {
      if (!store.getState().approvedIntentId) await takeCard();
      const { approvedIntentId } = store.getState();
      if (approvedIntentId) await recordCard(approvedIntentId);
    } catch (error) {
      const message = errorMessage(error, 'Could not record payment.');
      const afterApproval = `Card approved. ${message} Retry recording this payment; the card will not be charged again.`;
      store.setState({ errorMessage: store.getState().approvedIntentId ? afterApproval : message });
    }
    store.setState({ busy: false });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Readies the card form. Start again when the order changes. */
    start(): Stop {
      isOpen = true;
      void prepare();
      return () => {
        isOpen = false;
        preparations.cancel();
        card?.giveUp();
      };
    },
    pay,
  };
}
