import { textOf } from '@brivel/core/values';
import { nativeCashRows, offlineOrderQueue, openNativeCardRows } from '@brivel/offline';
import { getStripeOfflineReconcileService } from '@brivel/payments';
import type { WaitingWork } from '../protocol';

const ofTicket = (ticketKey: unknown, what: string): WaitingWork => ({
  ticketKey: textOf(ticketKey),
  orderId: null,
  what,
});

/** What "Device work", the register's banner and its status card show as not on the service. */
export async function readWaitingWork(): Promise<WaitingWork[]> {
  const cash = (await nativeCashRows()).filter(({ state, receipt }) => state !== 'CANCELLED' && !receipt);
  const cards = (await openNativeCardRows()).filter(({ state }) => state !== 'PREPARED');
  const tickets = (await offlineOrderQueue.getQueue()).filter(({ status }) => status !== 'synced');
  const reader = getStripeOfflineReconcileService();
  const payments = [...reader.getPending(), ...reader.getForwarded(), ...reader.getFailed()];
  return [
    ...cash.map(({ sale, state }) => ofTicket(sale.payload.clientOrderKey, `offline cash, ${state}`)),
    ...cards.map(({ intent, state }) => ofTicket(intent.clientOrderKey, `offline card, ${state}`)),
    ...tickets.map(({ payload, status }) => ofTicket(payload.clientOrderKey, `saved ticket, ${status}`)),
    ...payments.map(({ orderId, status }) => ({ ticketKey: null, orderId, what: `reader payment, ${status}` })),
  ];
}
