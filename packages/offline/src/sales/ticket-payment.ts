import { getActiveOfflineRuntimeScope, sha256Namespace } from '@brivel/core';
import type { NativeCashLedger, NativeCashRow } from '../ledgers';
import { hasLedgers, nativeCardLedger, offlineCashLedger } from '../ledgers/owner-ledgers';

// Derived from the ticket, so that it can only ever have one intent in each ledger.
export const cashSaleIdOf = (clientOrderKey: string): string => `cash-${sha256Namespace(clientOrderKey)}`;
export const cardSaleIdOf = (clientOrderKey: string): string => `card-${sha256Namespace(clientOrderKey)}`;

interface TicketCash {
  readonly saleId: string;
  /** Null while the ticket has no intent under this id. */
  readonly intent: NativeCashRow | null;
}

/**
 * A cancelled intent counts as none: the cashier has said that no cash was taken. Offline the guest's change of mind would
 * otherwise end the ticket, which only an administrator could then clear, and only online.
 */
export async function ticketCashOf(ledger: NativeCashLedger, clientOrderKey: string): Promise<TicketCash> {
  for (let cancelled = 0; ; cancelled += 1) {
    const saleId = cashSaleIdOf(cancelled === 0 ? clientOrderKey : `${clientOrderKey}:${cancelled}`);
    const intent = await ledger.find(saleId);
    if (intent?.state !== 'CANCELLED') return { saleId, intent };
  }
}

/** "unconfirmed": only the cashier knows about the cash. "unresolved": a card may have been charged. */
export type OfflineTicketPayment = 'taken' | 'unconfirmed' | 'unresolved';

/** What the ledgers hold of a ticket. Each is uploaded as an order of its own, whatever else is paid for the ticket. */
export async function offlinePaymentOf(clientOrderKey: string): Promise<OfflineTicketPayment | null> {
  const scope = getActiveOfflineRuntimeScope();
  if (!hasLedgers(scope)) return null;
  const { intent: cash } = await ticketCashOf(await offlineCashLedger(scope), clientOrderKey);
  const card = await (await nativeCardLedger(scope)).find(cardSaleIdOf(clientOrderKey));
  if (card?.state === 'COLLECTING') return 'unresolved';
  const hasCard = card !== null && card.state !== 'PREPARED' && card.state !== 'DECLINED';
  if (cash?.state === 'CASH_COLLECTED' || hasCard) return 'taken';
  return cash?.state === 'AWAITING_CASH_CONFIRMATION' ? 'unconfirmed' : null;
}
