import { cashierApi } from '@brivel/api';
import { createWriteChain, getActiveOfflineRuntimeScope, offlineStorage, sha256Namespace } from '@brivel/core';
import { asList, asRecord, isRecord, numberOr, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { soldGoods, type SoldLine, soldLines } from '@brivel/sale-rules';

interface SentTicket {
  readonly clientOrderKey: string;
  /** Fingerprints of the lines, the newest last. */
  readonly sent: readonly string[];
  /** The most that any of them sold of each product. The newest alone may never have arrived. */
  readonly most?: Readonly<Record<string, number>>;
}

const KEY = 'brivel:sent-lines:v1';
const MOST_TICKETS = 60;
/** A send whose answer was lost may arrive after a later one. */
const MOST_SENDS = 12;

const isSentTicket = (value: unknown): value is SentTicket =>
  isRecord(value) && typeof value.clientOrderKey === 'string' && Array.isArray(value.sent);

function fingerprintOf(order: UnknownRecord): string {
  const lines = [...soldLines(order)].map(([text, { quantity }]) => `${text}×${quantity.toFixed(3)}`);
  return sha256Namespace(lines.sort().join('\n'));
}

const isSame = (one: UnknownRecord, other: UnknownRecord): boolean => fingerprintOf(one) === fingerprintOf(other);

/**
 * What this device has sent of each open ticket, so that an order that another station has changed since is noticed
 * before it is written over. Kept over a restart.
 */
export function createSentLines() {
  const inTurn = createWriteChain();
  const read = async (scope = getActiveOfflineRuntimeScope()) =>
    asList(await offlineStorage.get(KEY, scope)).filter(isSentTicket);

  return {
    /** Call it before the request: an answer may be lost. */
    note(clientOrderKey: string | undefined, order: UnknownRecord): Promise<void> {
      const scope = getActiveOfflineRuntimeScope();
      if (!clientOrderKey) return Promise.resolve();
      return inTurn(async () => {
        const tickets = await read(scope);
        const ticket = tickets.find((one) => one.clientOrderKey === clientOrderKey);
        const earlier = ticket?.sent ?? [];
        const newest = fingerprintOf(order);
        if (earlier.at(-1) === newest) return;
        const sent = [...earlier.filter((one) => one !== newest), newest].slice(-MOST_SENDS);
        const most = { ...ticket?.most };
        for (const [text, { quantity }] of soldGoods(order)) most[text] = Math.max(quantity, most[text] ?? 0);
        const others = tickets.filter((one) => one !== ticket);
        await offlineStorage.set(KEY, [...others, { clientOrderKey, sent, most }].slice(-MOST_TICKETS), scope);
      }).catch((error: unknown) =>
        // The cashier is then asked once more than is needed.
        device.log.warn('What was sent of a ticket could not be kept.', error),
      );
    },

    /** Whether the service may have an order of the ticket. */
    async hasSent(clientOrderKey: string): Promise<boolean> {
      return (await read()).some((ticket) => ticket.clientOrderKey === clientOrderKey);
    },

    async isOurs(clientOrderKey: string | undefined, order: UnknownRecord): Promise<boolean> {
      const ticket = (await read()).find((one) => one.clientOrderKey === clientOrderKey);
      return ticket?.sent.includes(fingerprintOf(order)) ?? false;
    },

    /** What the order still has of products that were sent from here, and that the ticket no longer sells. */
    async takenOff(clientOrderKey: string, order: UnknownRecord, ticket: UnknownRecord): Promise<SoldLine[]> {
      const most = asRecord((await read()).find((one) => one.clientOrderKey === clientOrderKey)?.most);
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
