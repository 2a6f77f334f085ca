import { cashierApi, paymentRepository, WAIT_MS, waitAtMost } from '@brivel/api';
import { getCapabilities } from '@brivel/catalog';
import { connectivityStore, supportsTapToPay } from '@brivel/core';
import { asRecord, numberOr, textOf } from '@brivel/core/values';
import {
  chargesSplitCards,
  findReusableStripeTerminalAttempt,
  getAppsOnDevicesHostSync,
  getStripeOfflineReconcileService,
  isSquareMethod,
  isSquareTerminal,
  recordSavedOrderCard,
  refuseIfCardApproved,
  saveStripeTerminalAttempt,
  SQUARE_TERMINAL_WAY,
  stripeDeclineAttemptLabel,
  type StripePaymentIssue,
  type TerminalMode,
} from '@brivel/payments';
import type { SavedOrder } from '@brivel/records';
import { loadPosTestMode, NO_CARD_IN_TEST_MODE } from '@brivel/register';
import { plainCents } from '@brivel/sale-rules';
import type { ActionContext } from './action-context';
import { remainingChargeCents, unpaidTipOf } from './order-money';
import type { PreparedReaderCharge } from './order-state';

const LEAST_CARD_CENTS = 50;

/** How the store takes a card in person. A phone may be its only reader. */
async function readCardWay(storeId: number): Promise<TerminalMode | 'split'> {
  // A smart reader has its own built in, whatever the store's list says.
  if (getAppsOnDevicesHostSync()) return 'card_present';
  const methods = await getCapabilities(storeId);
  if (methods.some((method) => method.supportsCardPresent && !isSquareTerminal(method))) return 'card_present';
  if (methods.some(isSquareTerminal)) return (await chargesSplitCards(storeId)) ? 'split' : 'card_present';
  // A tap that goes to Square is not Stripe's to take.
  const taps = methods.some((method) => supportsTapToPay(method.supportsTapToPay) && !isSquareMethod(method));
  return taps ? 'tap_to_pay' : 'card_present';
}

/** An earlier try for the same balance is resumed: its card may have been charged already. */
async function prepareReaderCharge(
  order: SavedOrder,
  storeId: number,
  totalCents: number,
  mode: TerminalMode,
): Promise<PreparedReaderCharge> {
  const orderId = order.id;
  const charge = { orderId, storeId, totalCents };
  const [attempt, locationId] = await Promise.all([
    findReusableStripeTerminalAttempt(orderId, storeId, totalCents),
    paymentRepository.getDefaultStripeLocationId(storeId),
  ]);
  await refuseIfCardApproved(orderId, attempt?.paymentIntentId);
  const clientSecret = attempt?.clientSecret ?? (await paymentRepository.createTerminalClientSecret(charge));
  if (!attempt) await saveStripeTerminalAttempt({ ...charge, clientSecret });
  const tipCents = plainCents(unpaidTipOf(order));
  return { ...charge, mode, tipCents, clientSecret, locationId, merchantDisplayName: 'Brivel' };
}

export function cardActions(context: ActionContext) {
  const { getState, setState, run, say, refuse, finish } = context;

  function cardFacts() {
    const facts = context.idleFacts();
    return facts?.cardPaymentsAllowed ? facts : null;
  }

  async function handleRetryCardReader(): Promise<void> {
    const order = cardFacts()?.order;
    if (!order) return;
    const storeId = numberOr(order.storeId, 0);
    const totalCents = remainingChargeCents(order);
    if (!storeId) return refuse('Store context is required before retrying card reader payment.');
    if (totalCents < LEAST_CARD_CENTS) return refuse('Remaining card reader charge must be at least $0.50.');
    await run('Failed to prepare card reader payment.', async () => {
      setState({ gramLimit: null });
      if (await loadPosTestMode()) throw new Error(NO_CARD_IN_TEST_MODE);
      // Read beside the order, and not for long after it, since a card waits for it. Unread, a reader is looked for.
      const reading = readCardWay(storeId).catch(() => 'card_present' as const);
      await context.stopUnlessAsShown();
      const way = await waitAtMost(WAIT_MS.optional, reading).catch(() => 'card_present' as const);
      if (way === 'split') throw new Error(SQUARE_TERMINAL_WAY);
      setState({ readerCharge: await prepareReaderCharge(order, storeId, totalCents, way) });
    });
  }

  /** When this fails the sheet stays, and offers to record the same card again. */
  async function handleOrderDetailsReaderSuccess(paymentIntentId: string, storedOffline = false): Promise<void> {
    const facts = cardFacts();
    const { readerCharge } = getState();
    if (!facts || !readerCharge) throw new Error('The approved card payment is not ready to be recorded.');
    if (storedOffline && !connectivityStore.isConnected()) {
      // The sheet has put it into the queue that is sent after the reconnect.
      setState({ readerCharge: null, decline: null });
      return say('Card payment stored offline on reader. It will sync when connectivity returns.');
    }

    await context.whileBusy(async () => {
      try {
        await recordSavedOrderCard(readerCharge, paymentIntentId, {
          amount: readerCharge.totalCents / 100,
          paymentType: 'card',
          tipAmount: readerCharge.tipCents / 100,
          tipSource: 'card',
          processingFee: 0,
        });
      } catch (error) {
        context.report('Failed to record card reader payment.')(error);
        throw error;
      }
      setState({ readerCharge: null, decline: null });
      await finish('Card reader payment recorded.');
    });
  }

  function handleOrderDetailsReaderDecline(issue: StripePaymentIssue): void {
    const detail = stripeDeclineAttemptLabel(issue, getState().readerCharge?.totalCents) || issue.detail || null;
    setState({ decline: { message: issue.message || 'Card declined. No payment was taken.', detail } });
  }

  async function handleSendPaymentLink(): Promise<void> {
    const order = cardFacts()?.order;
    if (!order) return;
    await run('Failed to send payment link.', async () => {
      await context.stopUnlessAsShown();
      await refuseIfCardApproved(order.id);
      await cashierApi.orderManagement.sendPaymentLink(order.id);
      say('Payment link sent or generated.');
    });
  }

  async function handleConfirmCardReaderPayment(): Promise<void> {
    const order = cardFacts()?.order;
    if (!order || !(await context.ensureAdminPin())) return;
    await run('Card reader reconciliation failed.', async () => {
      const { status, message } = asRecord(await cashierApi.orderManagement.reconcileCardReader(order.id));
      if (status === 'reconciled') {
        await getStripeOfflineReconcileService().settleOrder(order.id);
        say('Card reader payment confirmed.');
        // Offered again only if the service knows of another one.
        setState({ reconciliation: null });
      } else {
        refuse(textOf(message) || 'Could not reconcile this order.');
      }
      await context.reload();
    });
  }

  return {
    handleRetryCardReader,
    handleOrderDetailsReaderSuccess,
    handleOrderDetailsReaderDecline,
    handleSendPaymentLink,
    handleConfirmCardReaderPayment,
    closeCardReader: () => setState({ readerCharge: null }),
  };
}

export type CardActions = ReturnType<typeof cardActions>;
