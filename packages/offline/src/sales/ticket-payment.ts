import { getActiveOfflineRuntimeScope, sha256Namespace } from '@brivel/core';
import { hasLedgers, nativeCardLedger, offlineCashLedger } from '../ledgers/owner-ledgers';

// Derived from the ticket, so that one ticket can only ever have one intent in each ledger.
export const cashSaleIdOf = (clientOrderKey: string): string => `cash-${sha256Namespace(clientOrderKey)}`;
export const cardSaleIdOf = (clientOrderKey: string): string => `card-${sha256Namespace(clientOrderKey)}`;

/** "unconfirmed": only the cashier knows about the cash. "unresolved": the reader was started, and gave no outcome. */
export type OfflineTicketPayment = 'taken' | 'unconfirmed' | 'unresolved';

/** What the ledgers hold of a ticket. Each is uploaded as an order of its own, whatever else is paid for the ticket. */
export async function offlinePaymentOf(clientOrderKey: string): Promise<OfflineTicketPayment | null> {
  const scope = getActiveOfflineRuntimeScope();
  if (!hasLedgers(scope)) return null;
  const cash = await (await offlineCashLedger(scope)).find(cashSaleIdOf(clientOrderKey));
  const card = await (await nativeCardLedger(scope)).find(cardSaleIdOf(clientOrderKey));
  if (card?.state === 'COLLECTING') return 'unresolved';
  if (cash?.state === 'CASH_COLLECTED' || (card && card.state !== 'PREPARED')) return 'taken';
  return cash?.state === 'AWAITING_CASH_CONFIRMATION' ? 'unconfirmed' : null;
}
