import { connectivityStore, mobileBuildConfig, supportsTapToPay } from '@brivel/core';
import {
  checkoutRepository,
  type CardPaymentMode,
  type CheckoutRequest,
  type PreparedSquareTerminal,
  type PreparedStripeTerminal,
  type TerminalMode,
} from '@brivel/payments';
import type { BootstrapSnapshot, PaymentCapability } from '@brivel/records';
import { plainCents } from '@brivel/sale-rules';
import { getDisplayError } from '../../display-error';
import { totalsOf } from '../../sale-terms/ticket-totals';
import type { TerminalPayment } from '../../state/sheets';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { createNextTicket } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { closePaymentSheets, completeSale, forOrder } from './completed-sale';
import { prepareOfflineReaderPayment } from './offline-card';
import { attemptPayment, type PaymentAttempt } from './payment-attempt';
import { confirmSale, PAID_BY_CARD } from './sale-confirmation';
import { ONLINE_RECEIPT } from './sale-receipt';
import { selectedOption } from './selected-option';

interface ModeFacts {
  /** As it stands in "Preparing …" and "… is ready for …". */
  readonly name: string;
  readonly isOfferedBy: (option: PaymentCapability) => boolean;
  readonly wrongOption: string;
}

const MODES: Record<CardPaymentMode, ModeFacts> = {
  manual_card: {
    name: 'manual card entry',
    isOfferedBy: (option) => option.supportsManualCard,
    wrongOption: 'Select a manual card payment method before starting manual card entry.',
  },
  card_present: {
    name: 'card reader checkout',
    isOfferedBy: (option) => option.supportsCardPresent,
    wrongOption: 'Select a card reader payment method before starting card-present checkout.',
  },
  tap_to_pay: {
    name: 'Tap to Pay',
    isOfferedBy: (option) => supportsTapToPay(option.supportsTapToPay),
    wrongOption: 'Select Tap to Pay before starting Tap to Pay checkout.',
  },
};

interface CardPayment {
  readonly attempt: PaymentAttempt;
  readonly request: CheckoutRequest;
  readonly mode: CardPaymentMode;
}

function readerSheetOf(
  prepared: PreparedStripeTerminal | PreparedSquareTerminal,
  mode: TerminalMode,
  snapshot: BootstrapSnapshot,
): TerminalPayment {
  const sheet = {
    mode,
    provider: prepared.provider,
    clientSecret: prepared.clientSecret,
    totalCents: plainCents(prepared.draft.total),
    orderId: prepared.orderId,
    storeId: storeIdOf(snapshot) ?? 0,
    merchantDisplayName: snapshot.restaurantName || snapshot.storeContext?.name || 'Brivel',
  };
  if (prepared.provider === 'stripe') {
    const { locationId, recognition = null } = prepared;
    return { ...sheet, tipCents: plainCents(prepared.draft.tip), locationId, recognition };
  }
  const { tipCents, squareEnvironment, paymentAttemptId, referenceId, applicationFeeCents, currency } = prepared;
  return {
    ...sheet,
    totalCents: prepared.customerChargeTotalCents ?? sheet.totalCents,
    locationId: '',
    tipCents,
    squareEnvironment,
    paymentAttemptId,
    referenceId,
    applicationFeeCents,
    currency,
  };
}

async function openPaymentSheet(context: RestaurantPosActionContext, { attempt, request, mode }: CardPayment) {
  function showPrepared(orderId: number): void {
    // From the ticket as it was priced: the card is charged that total, whatever was chosen since.
    const patch = { latestOrderId: orderId, checkoutStatus: 'review' } as const;
    context.setTicket(createNextTicket(request.ticket, request.bootstrap, patch));
    context.showReady(`Order #${orderId} is ready for ${MODES[mode].name}.`);
  }

  if (mode === 'manual_card') {
    const { orderId, publishableKey, clientSecret, draft } =
      await checkoutRepository.prepareManualCardCheckout(request);
    if (!attempt.isSameSale()) return;
    showPrepared(orderId);
    const [totalCents, tipCents] = [plainCents(draft.total), plainCents(draft.tip)];
    context.setManualCardPayment({ publishableKey, clientSecret, totalCents, tipCents, orderId });
  } else {
    const prepared = await checkoutRepository.prepareMobileTerminalCheckout({ ...request, mode });
    if (!attempt.isSameSale()) return;
    showPrepared(prepared.orderId);
    context.setTerminalPayment(readerSheetOf(prepared, mode, request.bootstrap));
  }
}

async function sellInTestMode(context: RestaurantPosActionContext, payment: CardPayment, gatewayLabel: string) {
  const { attempt, request, mode } = payment;
  try {
    const { orderId, paymentIntentId } = await checkoutRepository.submitMockCardCheckout({
      ...request,
      mode,
      gatewayLabel,
    });
    if (!attempt.isSameSale()) return;

    const sale = { snapshot: request.bootstrap, ticket: request.ticket, orderId };
    completeSale(context, sale, paymentIntentId ?? `mock_test_${mode}`);
    closePaymentSheets(context);
    const saved = forOrder('Test Mode mock card payment recorded', orderId);
    context.showReady(saved);
    context.schedulePostSaleReauth();
    const whenNotPrinted = orderId ? 'Test Mode receipt is ready to print.' : undefined;
    const receipt = { ...ONLINE_RECEIPT, openDrawer: false, saved, whenNotPrinted };
    attempt.leaveRunning(confirmSale(context, sale, PAID_BY_CARD, receipt, attempt.isSameOperator));
  } catch (error) {
    if (!attempt.isSameOperator()) return;
    closePaymentSheets(context);
    context.setTicketError(getDisplayError(error));
  }
}

/** Makes the ticket an order and opens the sheet that takes the card. In Test Mode no card is touched. */
export async function prepareHostedStripeCheckout(
  context: RestaurantPosActionContext,
  mode: CardPaymentMode,
): Promise<void> {
  const { snapshotRef, setTicketError } = context;
  if (context.orderMutationInFlightRef.isTaken()) return;
  if (isCannabisStore(snapshotRef.current)) {
    return setTicketError('Stripe payments are unavailable for cannabis businesses.');
  }
  if (totalsOf(snapshotRef.current, context.ticketRef.current).total === 0) {
    return setTicketError('This ticket costs nothing. Choose cash, or save the ticket and complete it under Orders.');
  }

  await attemptPayment(context, async (attempt) => {
    if (mode === 'tap_to_pay' && !mobileBuildConfig.tapToPayEnabled) {
      return setTicketError('Tap to Pay is not available on this device build. Use a connected card reader.');
    }
    if (!context.workspaceSession.tokenConfigured) {
      return setTicketError('A saved bearer token is required before Stripe checkout can start.');
    }
    const bootstrap = snapshotRef.current;
    if (!bootstrap?.storeContext)
      return setTicketError('Store bootstrap must finish before Stripe checkout can start.');
    if (!connectivityStore.isConnected()) return prepareOfflineReaderPayment(context, attempt, bootstrap, mode);

    const option = selectedOption(context);
    if (!option) return setTicketError('Select a Stripe payment method before starting checkout.');
    const { name, isOfferedBy, wrongOption } = MODES[mode];
    if (!isOfferedBy(option)) return setTicketError(wrongOption);

    attempt.showLoading(`Preparing ${name}...`);
    const ticket = await attempt.fixTicket('card', {
      selectedPaymentCapabilityId: option.id,
      checkoutStatus: 'submitting',
      paymentTried: true,
    });
    if (!ticket) return;
    const payment = { attempt, request: { bootstrap, ticket }, mode };
    await (ticket.testMode ? sellInTestMode(context, payment, option.rawLabel) : openPaymentSheet(context, payment));
  });
}
