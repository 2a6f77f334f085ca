/*
 * Takes a cash payment, or records one from the debit reader, along one of two paths. The entry
 * point checks the store, the payment option and the connection inside a payment attempt, then
 * goes online to the checkout service or offline to the device's ledger. Both paths fix the ticket
 * first, work out the tender from that fixed ticket, and clear the sale only after the payment is
 * accepted. The attempt is asked again after the waits whether the sale or operator is still the
 * same, so late results don't touch someone else's screen.
 */
import { connectivityStore, randomBase36 } from '@brivel/core';
import { numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import { acceptOfflineCash } from '@brivel/offline';
import {
  buildCashierCheckoutPayload,
  calculateMobileTicketDraft,
  checkoutRepository,
  isNativeDeliveryTicket,
  type CashTender,
} from '@brivel/payments';
import type { BootstrapSnapshot, PaymentCapability } from '@brivel/records';
import { DEBIT_READER_CAPABILITY_ID, roundPlainCurrency } from '@brivel/sale-rules';
import { isCannabisStore } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RegisterCashTender } from '../actions.types';
import {
  completedKitchenTicketHint,
  completeSale,
  confirmationOf,
  forOrder,
  recordCompletedSaleStock,
} from './completed-sale';
import { attemptPayment, type PaymentAttempt } from './payment-attempt';
import { autoPrintCompletedReceipt, ONLINE_RECEIPT } from './sale-receipt';

interface CashPayment {
  readonly attempt: PaymentAttempt;
  readonly snapshot: BootstrapSnapshot;
  readonly optionId: number;
  readonly tender: RegisterCashTender | undefined;
}

function cashOption({ paymentOptions, ticketRef }: RestaurantPosActionContext): PaymentCapability | undefined {
  const takingCash = paymentOptions.filter((option) => option.supportsCash);
  // The selected option wins only if it supports cash; otherwise the first that does is used, and
  // undefined comes back when there is none.
  return takingCash.find(({ id }) => id === ticketRef.current.selectedPaymentCapabilityId) ?? takingCash[0];
}

/**
 * Cash tendered never falls below the total. For a total of 18.40, 20 given makes 1.60 change,
 * while 10 given is raised to 18.40 with no change, as is a missing amount. Change stated by the
 * caller is used instead of the computed one, and only rounded.
 */
function tenderFor(total: number, given: RegisterCashTender | undefined): CashTender {
  const cashTendered = roundPlainCurrency(Math.max(numberOr(given?.cashTendered, total), total));
  return { cashTendered, changeDue: roundPlainCurrency(given?.changeDue ?? Math.max(0, cashTendered - total)) };
}

const offlineOrderKey = () => `offline-${device.clock.now().toString(36)}-${randomBase36()}`;

async function takeCashOffline(context: RestaurantPosActionContext, payment: CashPayment, currency: string) {
  const { attempt, snapshot } = payment;
  attempt.showLoading('Preparing durable offline cash confirmation...');
  // A key already on the ticket is kept, so a repeated attempt carries the same one; a new key is
  // made only when there is none.
  const ticket = await attempt.fixTicket('offline', {
    selectedPaymentCapabilityId: payment.optionId,
    checkoutStatus: 'submitting',
    clientOrderKey: context.ticketRef.current.clientOrderKey || offlineOrderKey(),
  });
  if (!ticket) return;

  // Total, tip and payload all come from the fixed ticket, not the live one, so the amounts in the
  // ledger belong to the same cart.
  const { total, tip } = calculateMobileTicketDraft(snapshot, ticket);
  const tender = tenderFor(total, payment.tender);
  const payload = buildCashierCheckoutPayload(snapshot, ticket);
  const currencyCode = currency.toUpperCase();
  // The ledger entry has to be in place before the sale is cleared: if this throws, completeSale
  // isn't reached.
  const { localId } = await acceptOfflineCash({ payload, ticket, total, currencyCode, ...tender, tipAmount: tip });
  // The cash is already recorded here, so leaving now skips just the clearing, the receipt and the
  // messages.
  if (!attempt.isSameSale()) return;

  const sale = { snapshot, ticket, orderId: localId };
  completeSale(context, sale);
  context.showReady();
  const receipt = await autoPrintCompletedReceipt(localId, snapshot, {
    openDrawer: true,
    successMessage: 'Offline receipt printed from local snapshot.',
    failurePrefix: 'Offline receipt not printed',
  });
  // The sale has been completed above, so from here only the operator has to be the same.
  if (!attempt.isSameOperator()) return;

  context.setMessage(
    isCannabisStore(snapshot)
      ? 'Cash collected — RLD submission pending. It will be submitted after reconnecting.'
      : 'Cash collected and saved on this device. It will sync after reconnecting.',
  );
  context.schedulePostSaleReauth();
  const receiptText = receipt ?? 'Cash order saved offline. Receipt can print from the local snapshot.';
  context.setCashConfirmation(confirmationOf(sale, { method: 'cash', ...tender }, receiptText));
}

async function takeCashOnline(context: RestaurantPosActionContext, payment: CashPayment) {
  const { attempt, snapshot, optionId } = payment;
  // Checked before the ticket is fixed, so a register without a token changes nothing on it.
  if (!context.workspaceSession.tokenConfigured) {
    return context.setTicketError('A saved bearer token is required before checkout can call the existing backend.');
  }
  const isDebit = optionId === DEBIT_READER_CAPABILITY_ID;
  attempt.showLoading(isDebit ? 'Recording Debit Reader payment...' : 'Recording cash payment...');
  const ticket = await attempt.fixTicket('online', {
    selectedPaymentCapabilityId: optionId,
    checkoutStatus: 'submitting',
  });
  if (!ticket) return;

  const tender = tenderFor(calculateMobileTicketDraft(snapshot, ticket).total, payment.tender);
  const { orderId } = await checkoutRepository.submitCashCheckout(snapshot, ticket, tender);
  if (!attempt.isSameSale()) return;

  // Stock, completion and confirmation all use this captured ticket, as the live one is reset for
  // the next sale.
  const sale = { snapshot, ticket, orderId };
  recordCompletedSaleStock(context, sale);
  completeSale(context, sale);
  context.showReady(forOrder(`${isDebit ? 'Debit Reader' : 'Cash'} payment recorded`, orderId));
  context.schedulePostSaleReauth();
  void context.refreshSessionCashRef.current();

  const receipt = await autoPrintCompletedReceipt(orderId, snapshot, { ...ONLINE_RECEIPT, openDrawer: true });
  const hint = await completedKitchenTicketHint(context, sale);
  if (!attempt.isSameOperator()) return;
  // A failed print is recognised by its text alone, so this depends on the receipt message
  // starting with that prefix and a colon. The sale itself stands either way.
  if (receipt?.startsWith(`${ONLINE_RECEIPT.failurePrefix}:`)) context.setMessage(`Cash sale saved. ${receipt}`);
  const method = isDebit ? 'debit_reader' : 'cash';
  // A kitchen ticket hint takes the place of the receipt text when there is one.
  context.setCashConfirmation(confirmationOf(sale, { method, ...tender }, hint ?? receipt));
}

/** Takes cash, or what the external debit reader charged. Without a connection, cash goes into the device's ledger. */
export function prepareCashCheckout(context: RestaurantPosActionContext, tender?: RegisterCashTender): Promise<void> {
  const { setTicketError } = context;
  return attemptPayment(context, async (attempt) => {
    const snapshot = context.snapshotRef.current;
    if (!snapshot?.storeContext) return setTicketError('Store bootstrap must finish before cash checkout can start.');
    const option = cashOption(context);
    if (!option) return setTicketError('No cash payment method is active for this store.');

    // Read once, so that both refusals below and the choice of path rest on the same answer even
    // if the connection changes in between.
    const online = connectivityStore.isConnected();
    if (!online && option.id === DEBIT_READER_CAPABILITY_ID) {
      return setTicketError('Reconnect before recording a Debit Reader payment.');
    }
    if (!online && isNativeDeliveryTicket(snapshot, context.ticketRef.current)) {
      return setTicketError(
        'Delivery payment requires an online connection. Save an unpaid ticket and reconnect before taking payment or dispatching.',
      );
    }

    // The previous sale's confirmation goes only after the checks have passed; a refused attempt
    // leaves it on screen.
    context.setCashConfirmation(null);
    const payment = { attempt, snapshot, optionId: option.id, tender };
    if (online) await takeCashOnline(context, payment);
    else await takeCashOffline(context, payment, snapshot.storeContext.currencyCode);
  });
}
