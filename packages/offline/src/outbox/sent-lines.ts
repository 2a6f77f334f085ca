import { cashierApi } from '@brivel/api';
import { createWriteChain, sha256Namespace, ticketNotes } from '@brivel/core';
import { asList, asRecord, isRecord, numberOr, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { plainCentsOf, soldGoods, type SoldLine, soldText } from '@brivel/sale-rules';

/** How an order is made: kept for later, or on the way to its payment. */
export type CreationRoute = 'save' | 'checkout';

/** The service makes one order under it, and repeats its answer to the first creation. */
export const creationKey = (clientOrderKey: string, route: CreationRoute) => `${clientOrderKey}:${route}`;

interface SentTicket {
  readonly clientOrderKey: string;
  /** Of the first send, which may have made its order. */
  readonly route?: CreationRoute;
  /** Fingerprints of the orders, the newest last. */
  readonly sent: readonly string[];
  /** The most that any of them sold of each product. The newest alone may never have arrived. */
  readonly most?: Readonly<Record<string, number>>;
}

const SENT = 'brivel:sent-lines:v1';
const MOST_TICKETS = 60;
/** A send whose answer was lost may arrive after a later one. */
const MOST_SENDS = 12;

const isSentTicket = (value: unknown): value is SentTicket =>
  isRecord(value) && typeof value.clientOrderKey === 'string' && Array.isArray(value.sent);

/** A coupon or a tip that was given under Orders shows in the total alone. */
const fingerprintOf = (order: UnknownRecord): string =>
  sha256Namespace(`${soldText(order)}\n${plainCentsOf(order.totalAmount)}`);

const isSame = (one: UnknownRecord, other: UnknownRecord): boolean => fingerprintOf(one) === fingerprintOf(other);

/**
 * What this device has sent of each open ticket, so that an order that another station has changed since is noticed
 * before it is written over. Kept over a restart.
 */
export function createSentLines() {
  const inTurn = createWriteChain();
  const ticketsIn = (stored: unknown) => asList(stored).filter(isSentTicket);

  /** Never fails: of a ticket that can't be read, nothing was sent. */
  async function find(clientOrderKey: string | undefined): Promise<SentTicket | undefined> {
    const stored = await ticketNotes(SENT)
      .read()
      .catch(() => null);
    return ticketsIn(stored).find((one) => one.clientOrderKey === clientOrderKey);
  }

  return {
    /** Call it before the request: an answer may be lost. Answers the route of the ticket's first one, if any went before. */
    note(
      clientOrderKey: string | undefined,
      order: UnknownRecord,
      route: CreationRoute = 'save',
    ): Promise<CreationRoute | undefined> {
      const notes = ticketNotes(SENT);
      if (!clientOrderKey) return Promise.resolve(undefined);
      return inTurn(async () => {
        const tickets = ticketsIn(await notes.read());
        const ticket = tickets.find((one) => one.clientOrderKey === clientOrderKey);
        const firstRoute = ticket && (ticket.route ?? route);
        const earlier = ticket?.sent ?? [];
        const newest = fingerprintOf(order);
        if (earlier.at(-1) === newest) return firstRoute;
        const sent = [...earlier.filter((one) => one !== newest), newest].slice(-MOST_SENDS);
        const most = { ...ticket?.most };
        for (const [text, { quantity }] of soldGoods(order)) most[text] = Math.max(quantity, most[text] ?? 0);
        const others = tickets.filter((one) => one !== ticket);
        const noted: SentTicket = { clientOrderKey, route: firstRoute ?? route, sent, most };
        await notes.write([...others, noted].slice(-MOST_TICKETS));
        return firstRoute;
      }).catch((error: unknown) => {
        // The cashier is then asked once more than is needed.
        device.log.warn('What was sent of a ticket could not be kept.', error);
        return undefined;
      });
    },

    /** Whether the service may have an order of the ticket. */
    async hasSent(clientOrderKey: string): Promise<boolean> {
      return (await find(clientOrderKey)) !== undefined;
    },

    async isOurs(clientOrderKey: string | undefined, order: UnknownRecord): Promise<boolean> {
      const ticket = await find(clientOrderKey);
      // Before an update of the app, the lines alone were noted.
      const fingerprints = [fingerprintOf(order), sha256Namespace(soldText(order))];
      return ticket?.sent.some((sent) => fingerprints.includes(sent)) ?? false;
    },

    /** What the order still has of products that were sent from here, and that the ticket no longer sells. */
    async takenOff(clientOrderKey: string, order: UnknownRecord, ticket: UnknownRecord): Promise<SoldLine[]> {
      const most = asRecord((await find(clientOrderKey))?.most);
      const kept = soldGoods(ticket);
      return [...soldGoods(order)]
        .map(([text, { name, quantity }]) => {
          const sentFromHere = Math.min(quantity, numberOr(most[text], 0));
          return { name, quantity: Number((sentFromHere - (kept.get(text)?.quantity ?? 0)).toFixed(3)) };
        })
        .filter(({ quantity }) => quantity > 0);
    },

    isSame,

    /**
     * For a save over an order that was looked at. One that gets no answer is sent again, up to minutes later, and by
     * then the order may be paid or hold another station's lines.
     */
    mayRetry: (orderId: number, seen: UnknownRecord, sent: UnknownRecord) => async (): Promise<boolean> => {
      const order = await cashierApi.orders.getAdminOrder(orderId);
      return order.paid !== true && order.deleted !== true && (isSame(order, seen) || isSame(order, sent));
    },
  };
}

export const sentLines = createSentLines();
