import { type cashierApi, hasHttpStatus } from '@brivel/api';
import { positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { parseOrderIdFromSaveResponse } from '@brivel/sale-rules';
import { isAmbiguousOrderCreation, lookUpOrder } from '../sync/find-order';
import { type Creation, sentLines, ticketKeyOf } from './sent-lines';

type Orders = Pick<typeof cashierApi.orders, 'saveRunningOrder' | 'createCashierCheckout'>;

const TOKENS = ['saleAuthorizationToken', 'discountAuthorizationToken', 'managerOverrideToken'];
const NOT_STORED = Object.fromEntries(TOKENS.map((name) => [name, true]));

/** The tokens that authorise a sale aren't stored with it. A repeated request takes them from its ticket. */
function withTokensOf(ticket: UnknownRecord, order: UnknownRecord): UnknownRecord {
  const own = TOKENS.filter((name) => order[name]);
  return { ...order, ...Object.fromEntries(own.map((name) => [name, ticket[name]])) };
}

/** Else a ticket would be held up by what was taken off it after the service had refused it, or had failed at it. */
async function hasMadeNothing(error: unknown, ticket: UnknownRecord): Promise<boolean> {
  // An expired session tells nothing of what was sent before.
  if (!isAmbiguousOrderCreation(error)) return !hasHttpStatus(error, 401);
  if (!hasHttpStatus(error, 500)) return false;
  const found = await lookUpOrder(positiveIdOf(ticket.storeId) ?? 0, ticketKeyOf(ticket)).catch(() => undefined);
  return found === null;
}

/**
 * Asks for a ticket's order. As long as an earlier request of the ticket has no answer, that one is repeated to the letter:
 * it may have made the order, and under another the service would make a second. So where any went before (`hasSent`), the
 * order may have other lines.
 */
export async function sendCreation(
  wanted: Creation,
  orders: Orders,
  mayRetry?: () => Promise<boolean>,
  extraHeaders?: Record<string, string>,
): Promise<unknown> {
  const { order: ticket } = wanted;
  const earlier = await sentLines.note(ticket, { ...wanted, order: withTokensOf(NOT_STORED, ticket) });
  if (earlier?.orderId) return { id: earlier.orderId };
  // Earlier versions didn't keep the order with it.
  const { route, idempotencyKey, order } = { ...wanted, ...earlier?.creation };
  const post = route === 'save' ? orders.saveRunningOrder : orders.createCashierCheckout;
  try {
    const reply = await post(withTokensOf(ticket, order), { idempotencyKey, mayRetry, extraHeaders });
    await sentLines.note({ ...order, id: parseOrderIdFromSaveResponse(reply) });
    return reply;
  } catch (error) {
    if (!(await hasMadeNothing(error, ticket))) throw error;
    await sentLines.forget(ticket);
    // What a full disk didn't let go would be repeated without end.
    const isForgotten = !(await sentLines.hasSent(ticketKeyOf(ticket)));
    if (earlier?.creation && isForgotten) return sendCreation(wanted, orders, mayRetry, extraHeaders);
    throw error;
  }
}
