import { brivelApi } from '@brivel/api';
import { restoreOrderGuest } from '@brivel/cannabis';
import { asRecord, parseJson, positiveIdOf, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { CannabisComplianceStatus, CashierCheckoutPayload } from '@brivel/records';
import type { CannabisDispenseOutcome, readOrderAtState } from '@brivel/regulator';
import { isSameTotal, plainCentsOf, sameSavedOrderLines, soldText } from '@brivel/sale-rules';
import { taggedWithOrder } from './checkout-tags';

/** A reply may be empty, which confirms nothing. */
type Status = CannabisComplianceStatus | null | undefined;

const ticketOf = (status: Status) => status?.retailDispenseTicketId ?? null;

function quoteOf(savedOrder: UnknownRecord) {
  const context = asRecord(parseJson(textOf(savedOrder.biotrackSaleContext)));
  return {
    cannabisQuoteId: trimmedText(savedOrder.purchaseLimitQuoteId ?? savedOrder.cannabisQuoteId ?? context.quoteId),
    cannabisCartHash: trimmedText(savedOrder.purchaseLimitCartHash ?? savedOrder.cannabisCartHash ?? context.cartHash),
  };
}

/** What one patient was dispensed must not pass to the next, who buys the same. */
const isSameGuest = (savedOrder: UnknownRecord, { customerId }: CashierCheckoutPayload): boolean =>
  positiveIdOf(restoreOrderGuest(savedOrder).selectedGuest?.id) === customerId;

/**
 * A ticket that came back locked has lost its quote, and gets no new one while its dispense may be on the way. Sent
 * again under the order's own, it is the same dispense: unless its cart was changed before it was locked.
 */
export function underSavedQuote(payload: CashierCheckoutPayload, savedOrder: UnknownRecord): CashierCheckoutPayload {
  const quote = quoteOf(savedOrder);
  if (payload.cannabisQuoteId || !quote.cannabisQuoteId) return payload;
  const isSameSale = isSameGuest(savedOrder, payload) && soldText(savedOrder) === soldText(payload);
  return isSameSale ? { ...payload, ...quote } : payload;
}

const goodsCents = (order: UnknownRecord) => plainCentsOf(order.totalAmount) - plainCentsOf(order.tips);

/** The dispense that a saved order already has, if it was made for this very cart and patient. */
export function confirmedCannabisProvider(
  status: Status,
  savedOrder: UnknownRecord,
  payload: CashierCheckoutPayload,
): CannabisDispenseOutcome {
  if (status?.status !== 'COMPLETE') return null;
  const { cannabisQuoteId: quoteId, cannabisCartHash: cartHash } = quoteOf(savedOrder);
  const [ownQuoteId, ownCartHash] = [trimmedText(payload.cannabisQuoteId), trimmedText(payload.cannabisCartHash)];
  if (cartHash && ownCartHash && cartHash !== ownCartHash) return null;
  const isSameCannabis = cartHash !== '' && cartHash === ownCartHash;
  const isSameQuote = isSameCannabis && quoteId !== '' && quoteId === ownQuoteId;
  // The quote of a ticket that was restored, took long or lost its connection is another, or gone. Amounts from the
  // keypad have no product to compare, so they count only beside cannabis that the service itself calls the same.
  const isSameSale = () =>
    isSameCannabis &&
    soldText(savedOrder) === soldText(payload) &&
    isSameTotal(goodsCents(savedOrder), goodsCents(payload));
  const hasSameLines = () => sameSavedOrderLines(savedOrder, payload) || isSameSale();
  if (!isSameQuote && !(isSameGuest(savedOrder, payload) && hasSameLines())) return null;

  const ticket = ticketOf(status);
  if (ticket === null && textOf(status.captureMode).toUpperCase() === 'LOCAL_ONLY') return 'LOCAL_ONLY';
  return Number(ticket) > 0 ? 'RLD' : null;
}

async function confirmGapOrder(
  payload: CashierCheckoutPayload,
  orderId: number,
  savedOrder: UnknownRecord,
): Promise<CannabisDispenseOutcome> {
  if (!sameSavedOrderLines(savedOrder, payload)) {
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

/** Null when the regulator holds nothing of the order. What it holds is never changed. */
export async function earlierDispense(
  payload: CashierCheckoutPayload,
  orderId: number,
  savedOrder: UnknownRecord,
  { held, status }: Awaited<ReturnType<typeof readOrderAtState>>,
): Promise<CannabisDispenseOutcome> {
  if (held === 'free') return null;
  if (held === 'gap') return confirmGapOrder(payload, orderId, savedOrder);

  const provider = confirmedCannabisProvider(status, savedOrder, payload);
  if (provider) return provider;
  const message = `Order #${orderId} already has a cannabis compliance attempt. Reconcile it before changing this ticket.`;
  throw taggedWithOrder(new Error(message), orderId, true);
}
