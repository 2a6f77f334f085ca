import { cashierApi } from '@brivel/api';
import { createWriteChain, sha256Namespace, ticketNotes } from '@brivel/core';
import { asList, asRecord, isRecord, positiveIdOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  computeSplitPaymentBaseAmount,
  holdsSale,
  isSameTotal,
  pickSavedOrderLines,
  plainCentsOf,
  soldText,
  toSplitPaymentHistory,
} from '@brivel/sale-rules';

/** How an order is made: kept for later, or on the way to its payment. */
export type CreationRoute = 'save' | 'checkout';

/** A request for a ticket's order. */
export interface Creation {
  readonly route: CreationRoute;
  /** The service makes one order under it, and repeats its answer to the same request. */
  readonly idempotencyKey: string | undefined;
  readonly order: UnknownRecord;
}

export const creationKey = (clientOrderKey: string, route: CreationRoute) => `${clientOrderKey}:${route}`;

/** What no service puts in other words: what is sold, and for how much. */
interface Sale {
  readonly lines: string;
  readonly cents: number;
  /** Earlier versions didn't note it. */
  readonly discountCents?: number;
}

interface SentTicket {
  readonly clientOrderKey: string;
  /** The newest last. */
  readonly sent: readonly Sale[];
  /** The first request for its order, as long as that has no answer: it may have made one. */
  readonly creation?: Creation;
  readonly orderId?: number;
}

const SENT = 'brivel:sent-lines:v1';
const MOST_TICKETS = 60;
/** The order may hold any of them: an answer was lost, and what followed never arrived. */
const MOST_SENDS = 100;

/** Empty for an order that no ticket of this register made. */
export const ticketKeyOf = (order: object): string => trimmedText(asRecord(order).clientOrderKey);

const saleOf = (order: UnknownRecord): Sale => ({
  lines: sha256Namespace(soldText(order)),
  cents: plainCentsOf(order.totalAmount),
  discountCents: plainCentsOf(order.discount),
});

const isSame = (one: Sale, other: Sale): boolean => one.lines === other.lines && isSameTotal(one.cents, other.cents);
const hasSameDiscount = (one: Sale, other: Sale) => isSame(one, other) && one.discountCents === other.discountCents;

/** Some of it at least, and not given back. */
export const hasPayment = (order: UnknownRecord): boolean =>
  toSplitPaymentHistory(order).some((payment) => computeSplitPaymentBaseAmount(payment) > 0);

/** For an order that stays as it is. It may lack some of the ticket, or hold what was taken off that. */
export const isSameSale = (order: UnknownRecord, ticket: UnknownRecord): boolean =>
  isSame(saleOf(order), saleOf(ticket)) &&
  plainCentsOf(order.tips) === plainCentsOf(ticket.tips) &&
  plainCentsOf(order.discount) >= plainCentsOf(ticket.discount);

/** Earlier versions noted other things of a ticket, which are of no use now. */
const isSentTicket = (value: unknown): value is SentTicket =>
  isRecord(value) && typeof value.clientOrderKey === 'string' && asList(value.sent).every(isRecord);
const ticketsIn = (stored: unknown) => asList(stored).filter(isSentTicket);

/**
 * What this device has sent of each open ticket, so that an order that was changed elsewhere since is noticed before it is
 * written over. Kept over a restart.
 */
export function createSentLines() {
  const inTurn = createWriteChain();

  /** Never fails: of a ticket that can't be read, nothing was sent. */
  async function find(ticket: UnknownRecord): Promise<SentTicket | undefined> {
    const stored = await ticketNotes(SENT)
      .read()
      .catch(() => null);
    return ticketsIn(stored).find(({ clientOrderKey }) => clientOrderKey === ticketKeyOf(ticket));
  }

  /** Answers the ticket as it was before. Never fails: the cashier is then asked once more than is needed. */
  async function change(order: UnknownRecord, edit: (ticket: SentTicket) => SentTicket | null) {
    const notes = ticketNotes(SENT);
    const clientOrderKey = ticketKeyOf(order);
    let ticket: SentTicket | undefined;
    if (!clientOrderKey) return ticket;
    await inTurn(async () => {
      const tickets = ticketsIn(await notes.read());
      ticket = tickets.find((one) => one.clientOrderKey === clientOrderKey);
      const others = tickets.filter((one) => one !== ticket);
      const edited = edit(ticket ?? { clientOrderKey, sent: [] });
      await notes.write((edited ? [...others, edited] : others).slice(-MOST_TICKETS));
    }).catch((error: unknown) => device.log.warn('What was sent of a ticket could not be kept.', error));
    return ticket;
  }

  /** Whether writing the ticket over its order loses nothing that somebody else has put there. */
  async function isOurs(order: UnknownRecord, ticket: UnknownRecord): Promise<boolean> {
    // Its goods would get new ids, and be offered again to whoever has paid for them.
    if (hasPayment(order)) return false;
    const sent = (await find(ticket))?.sent ?? [];
    const seen = saleOf(order);
    // Earlier versions left no note.
    if (sent.length === 0 || pickSavedOrderLines(order).length === 0) {
      return holdsSale(ticket, order) && plainCentsOf(ticket.tips) >= plainCentsOf(order.tips);
    }
    return [...sent, saleOf(ticket)].some((sale) => isSame(sale, seen));
  }

  /** For what its order holds for certain. An earlier send in its place is then somebody else's change. */
  const noteHeld = (order: UnknownRecord) => change(order, (ticket) => ({ ...ticket, sent: [saleOf(order)] }));

  return {
    /** Call it before the request: an answer may be lost. Answers what was noted of the ticket before. */
    note(order: UnknownRecord, creation?: Creation): Promise<SentTicket | undefined> {
      const sale = saleOf(order);
      return change(order, (ticket) => {
        const others = ticket.sent.filter((one) => !isSame(one, sale));
        const orderId = positiveIdOf(order.id) ?? ticket.orderId;
        return {
          clientOrderKey: ticket.clientOrderKey,
          sent: [...others, sale].slice(-MOST_SENDS),
          ...(orderId ? { orderId } : { creation: ticket.creation ?? creation }),
        };
      });
    },

    noteHeld,

    /** For a ticket of which the service has nothing. */
    forget: (order: UnknownRecord) => change(order, () => null),

    /** Whether the service may have an order of the ticket. */
    hasSent: async (clientOrderKey: string | undefined): Promise<boolean> =>
      (await find({ clientOrderKey })) !== undefined,

    isOurs,

    /** Whether the service has had the ticket as it is now. Only an answered save stands alone. */
    hasAll: async (ticket: UnknownRecord): Promise<boolean> => {
      const [last, ...unanswered] = (await find(ticket))?.sent ?? [];
      return last !== undefined && unanswered.length === 0 && hasSameDiscount(last, saleOf(ticket));
    },

    /**
     * For a save over an order that was looked at. One that gets no answer is sent again, up to minutes later, and by
     * then the order may be paid or hold somebody else's lines.
     */
    mayRetry: (orderId: number, ticket: UnknownRecord) => async (): Promise<boolean> => {
      const order = await cashierApi.orders.getAdminOrder(orderId);
      // It has arrived, though its answer was lost.
      if (hasSameDiscount(saleOf(order), saleOf(ticket))) await noteHeld(ticket);
      return order.paid !== true && order.deleted !== true && isOurs(order, ticket);
    },
  };
}

export const sentLines = createSentLines();
