/*
 * Takes payment in cash or by the external debit reader, inside an authorised payment attempt.
 * After the refusals, one reading of the connection sends the sale either to the service or into
 * the device's ledger. Both ways fix the ticket first, work out the tender from that fixed ticket,
 * record the payment, and only then complete the sale. The confirmation and receipt are left
 * running, so that a slow printer doesn't block the next sale.
 */
import { connectivityStore, randomBase36 } from '@brivel/core';
import { device } from '@brivel/device';
import { acceptOfflineCash } from '@brivel/offline';
import {
  buildCashierCheckoutPayload,
  calculateMobileTicketDraft,
  checkoutRepository,
  isNativeDeliveryTicket,
  type CashTender,
  tenderFor,
} from '@brivel/payments';
import type { BootstrapSnapshot, PaymentCapability } from '@brivel/records';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { offlineKitchenNotice } from '../../kitchen/kitchen-ticket-setup';
import { totalsOf } from '../../sale-terms/ticket-totals';
import { isCannabisStore } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { completeSale, forOrder, recordCompletedSaleStock } from './completed-sale';
import { attemptPayment, TICKET_CHANGED, type PaymentAttempt } from './payment-attempt';
import { confirmSale } from './sale-confirmation';
import { ONLINE_RECEIPT } from './sale-receipt';

interface CashPayment {
  readonly attempt: PaymentAttempt;
  readonly snapshot: BootstrapSnapshot;
  readonly optionId: number;
  readonly tender: Partial<CashTender> | undefined;
}

/**
 * Keeps the selected option if it takes cash, and otherwise uses the first that does. With cash
 * options 1 and 4 and a card option 7 selected, the answer is 1. It is undefined when none takes
 * cash.
 */
function cashOption({ paymentOptions, ticketRef }: RestaurantPosActionContext): PaymentCapability | undefined {
  const takingCash = paymentOptions.filter((option) => option.supportsCash);
  return takingCash.find(({ id }) => id === ticketRef.current.selectedPaymentCapabilityId) ?? takingCash[0];
}

/** For a ticket without one. */
const offlineOrderKey = () => `offline-${device.clock.now().toString(36)}-${randomBase36()}`;

async function takeCashOffline(context: RestaurantPosActionContext, payment: CashPayment, currency: string) {
  const { attempt, snapshot } = payment;
  attempt.showLoading('Preparing durable offline cash confirmation...');
  // Awaited before the ticket is fixed, so that a failure here stops the try while nothing has
  // been recorded.
  const kitchenNotice = await offlineKitchenNotice(snapshot.businessType);
  // An existing order key is kept, so another try at the same ticket goes under the same key. For
  // an offline tender a draft that can't be stored throws, and the cash doesn't reach the ledger.
  const ticket = await attempt.fixTicket('offline', {
    clientOrderKey: context.ticketRef.current.clientOrderKey || offlineOrderKey(),
    selectedPaymentCapabilityId: payment.optionId,
    checkoutStatus: 'submitting',
  });
  if (!ticket) return;

  // Worked out from the ticket that fixTicket answered, which carries the patch, and not from an
  // earlier reading.
  const { total, tip } = calculateMobileTicketDraft(snapshot, ticket);
  const tender = tenderFor(total, payment.tender);
  const payload = buildCashierCheckoutPayload(snapshot, ticket);
  const currencyCode = currency.toUpperCase();
  const { localId } = await acceptOfflineCash({ payload, ticket, total, currencyCode, ...tender, tipAmount: tip });
  // The ledger has the payment by now. If the cart or the operator has changed, only the steps
  // below are skipped, so that they don't complete a different sale.
  if (!attempt.isSameSale()) return;

  // The ledger's local id stands in as the order id, for the confirmation and the receipt alike.
  const sale = { snapshot, ticket, orderId: localId };
  completeSale(context, sale);
  const saved = isCannabisStore(snapshot)
    ? 'Cash collected — RLD submission pending. It will be submitted after reconnecting.'
    : 'Cash collected and saved on this device. It will sync after reconnecting.';
  context.showReady(saved);
  context.schedulePostSaleReauth();
  const receipt = {
    openDrawer: true,
    successMessage: 'Offline receipt printed from local snapshot.',
    failurePrefix: 'Offline receipt not printed',
    saved,
    whenNotPrinted: 'Cash order saved offline. Receipt can print from the local snapshot.',
  };
  const shown = { method: 'cash', ...tender, kitchenNotice } as const;
  // The attempt gives the register free before this work ends. It may be left alone because
  // confirmSale never rejects.
  attempt.leaveRunning(confirmSale(context, sale, shown, receipt, attempt.isSameOperator));
}

async function takeCashOnline(context: RestaurantPosActionContext, payment: CashPayment) {
  const { attempt, snapshot, optionId } = payment;
  if (!context.workspaceSession.tokenConfigured) {
    return context.setTicketError('A saved bearer token is required before checkout can call the existing backend.');
  }
  // A debit reader's charge takes the same path as cash, and is fixed and submitted as such. Only
  // the messages and the method on the confirmation differ.
  const isDebit = optionId === DEBIT_READER_CAPABILITY_ID;
  attempt.showLoading(isDebit ? 'Recording Debit Reader payment...' : 'Recording cash payment...');
  const ticket = await attempt.fixTicket('cash', {
    selectedPaymentCapabilityId: optionId,
    checkoutStatus: 'submitting',
    paymentTried: true,
  });
  if (!ticket) return;

  const tender = tenderFor(calculateMobileTicketDraft(snapshot, ticket).total, payment.tender);
  // Not caught here: the attempt shows the failure and keeps the order that the error names, so
  // the next try pays that one.
  const { orderId } = await checkoutRepository.submitCashCheckout(snapshot, ticket, tender);
  if (!attempt.isSameSale()) return;

  const sale = { snapshot, ticket, orderId };
  // Done only after the service has answered, with the ticket that was paid.
  recordCompletedSaleStock(context, sale);
  completeSale(context, sale);
  context.showReady(forOrder(`${isDebit ? 'Debit Reader' : 'Cash'} payment recorded`, orderId));
  context.schedulePostSaleReauth();
  // Not awaited, so the sale's end doesn't depend on the session's cash figures.
  void context.refreshSessionCashRef.current();

  const receipt = { ...ONLINE_RECEIPT, openDrawer: true, saved: 'Cash sale saved.' };
  const method = isDebit ? 'debit_reader' : 'cash';
  attempt.leaveRunning(confirmSale(context, sale, { method, ...tender }, receipt, attempt.isSameOperator));
}

/** Takes cash, or what the external debit reader charged. Without a connection, cash goes into the device's ledger. */
export function prepareCashCheckout(context: RestaurantPosActionContext, tender?: Partial<CashTender>): Promise<void> {
  const { setTicketError } = context;
  const totalDue = () => totalsOf(context.snapshotRef.current, context.ticketRef.current).total;
  // Read before the authorisation and compared after it. If 20 was due and 25 was handed over, the
  // change is 5; a tip of 3 added meanwhile makes 23 due, and the try stops. Without a tender
  // there is nothing to compare.
  const tenderedFor = totalDue();
  return attemptPayment(context, async (attempt) => {
    // On the customer's display a tip can be chosen while the cashier enters a PIN, when the change is given already.
    if (tender && totalDue() !== tenderedFor) return setTicketError(TICKET_CHANGED);
    const snapshot = context.snapshotRef.current;
    if (!snapshot?.storeContext) return setTicketError('Store bootstrap must finish before cash checkout can start.');
    const option = cashOption(context);
    if (!option) return setTicketError('No cash payment method is active for this store.');

    // Read once, so that the refusals below and the path taken agree even if the connection
    // changes in between.
    const online = connectivityStore.isConnected();
    if (!online && option.id === DEBIT_READER_CAPABILITY_ID) {
      return setTicketError('Reconnect before recording a Debit Reader payment.');
    }
    if (!online && isNativeDeliveryTicket(snapshot, context.ticketRef.current)) {
      return setTicketError(
        'Delivery payment requires an online connection. Save an unpaid ticket and reconnect before taking payment or dispatching.',
      );
    }

    // Cleared only after the refusals, so a refused try leaves the former sale's confirmation
    // open. Late receipt news of that sale then finds nothing to update.
    context.setCashConfirmation(null);
    const payment = { attempt, snapshot, optionId: option.id, tender };
    if (online) await takeCashOnline(context, payment);
    else await takeCashOffline(context, payment, snapshot.storeContext.currencyCode);
  });
}
