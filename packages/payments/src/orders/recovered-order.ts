import { brivelApi, hasHttpStatus, ordersRepository } from '@brivel/api';
import { restoreOrderGuest } from '@brivel/cannabis';
import { isCannabisBusinessType } from '@brivel/core';
import { asRecord, parseJson, positiveIdOf, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { CannabisComplianceStatus, CashierCheckoutPayload } from '@brivel/records';
import type { CannabisDispenseOutcome } from '@brivel/regulator';
import { taggedWithOrder, withSavedMobileCheckout } from './checkout-tags';
import { sameSavedOrderLines } from './same-lines';

/** A reply may be empty, which confirms nothing. */
type Status = CannabisComplianceStatus | undefined;

const loadOrder = async (orderId: number) => asRecord(await ordersRepository.getAdminOrder(orderId));
const ticketOf = (status: Status) => status?.retailDispenseTicketId ?? null;

/** What one patient was dispensed must not pass to the next, who buys the same. */
function isSameSale(savedOrder: UnknownRecord, payload: CashierCheckoutPayload): boolean {
  const guestId = positiveIdOf(restoreOrderGuest(savedOrder).selectedGuest?.id);
  return guestId === payload.customerId && sameSavedOrderLines(savedOrder, payload);
}

/** The dispense that a saved order already has, if it was made for this very cart. */
export function confirmedCannabisProvider(
  status: Status,
  savedOrder: UnknownRecord,
  payload: CashierCheckoutPayload,
): CannabisDispenseOutcome {
  if (status?.status !== 'COMPLETE') return null;
  const context = asRecord(parseJson(textOf(savedOrder.biotrackSaleContext)));
  const quoteId = trimmedText(savedOrder.purchaseLimitQuoteId ?? savedOrder.cannabisQuoteId ?? context.quoteId);
  const cartHash = trimmedText(savedOrder.purchaseLimitCartHash ?? savedOrder.cannabisCartHash ?? context.cartHash);
  if (quoteId && quoteId !== trimmedText(payload.cannabisQuoteId)) return null;
  if (cartHash && cartHash !== trimmedText(payload.cannabisCartHash)) return null;
  if (!(quoteId && cartHash) && !isSameSale(savedOrder, payload)) return null;

  const ticket = ticketOf(status);
  if (ticket === null && textOf(status.captureMode).toUpperCase() === 'LOCAL_ONLY') return 'LOCAL_ONLY';
  return Number(ticket) > 0 ? 'RLD' : null;
}

async function readStatus(orderId: number): Promise<Status> {
  try {
    return await brivelApi.cannabisCompliance.status(orderId);
  } catch (error) {
    if (hasHttpStatus(error, 404)) return { orderId, status: 'NOT_STARTED' };
    throw error;
  }
}

async function confirmGapOrder(payload: CashierCheckoutPayload, orderId: number): Promise<CannabisDispenseOutcome> {
  if (!sameSavedOrderLines(await loadOrder(orderId), payload)) {
    throw new Error(
      `Order #${orderId} is a saved gap order with different lines. Open that saved order before payment.`,
    );
  }
  const converted: Status = await brivelApi.cannabisCompliance.convertOrderToGapFallback(orderId);
  const current: Status = await brivelApi.cannabisCompliance.status(orderId);
  if (converted?.orderId !== orderId || current?.orderId !== orderId) {
    throw new Error('The saved gap order could not be confirmed.');
  }

  const ticket = ticketOf(converted);
  if (converted.status === current.status && ticket === ticketOf(current)) {
    if (current.status === 'GAP_PENDING' && ticket === null) return 'LOCAL_ONLY';
    if (current.status === 'COMPLETE' && ticket !== null) return 'RLD';
  }
  throw new Error('The RLD or gap fallback could not be confirmed. Reconcile the saved order before payment.');
}

/** Null when the regulator has not heard of the order. What it has heard of is never changed. */
async function earlierDispense(payload: CashierCheckoutPayload, orderId: number): Promise<CannabisDispenseOutcome> {
  const status = await readStatus(orderId);
  if (status?.status === 'NOT_STARTED') return null;
  if (status?.status === 'GAP_PENDING') return confirmGapOrder(payload, orderId);

  const savedOrder = status?.status === 'COMPLETE' ? await loadOrder(orderId) : {};
  const provider = confirmedCannabisProvider(status, savedOrder, payload);
  if (provider) return provider;
  const message = `Order #${orderId} already has a cannabis compliance attempt. Reconcile it before changing this ticket.`;
  throw taggedWithOrder(new Error(message), orderId, true);
}

export async function saveAgain(payload: CashierCheckoutPayload, orderId: number): Promise<void> {
  await withSavedMobileCheckout(orderId, () => ordersRepository.saveRunningOrder({ ...payload, id: orderId }));
}

/** Brings an order that an earlier try left behind up to the ticket, or answers the dispense that it already has. */
export async function updateRecoveredUnpaidOrder(
  payload: CashierCheckoutPayload,
  orderId: number,
): Promise<CannabisDispenseOutcome> {
  const dispense = isCannabisBusinessType(payload.businessType) ? await earlierDispense(payload, orderId) : null;
  if (!dispense) await saveAgain(payload, orderId);
  return dispense;
}
