import { hasTicketOrder, type NativeCashSale } from '@brivel/api';
import { actingCashierId, askToConfirm, captureOfflineOwner, getNativeRegisterAccess } from '@brivel/core';
import { type NativeCashRow, offlineCashLedger } from '../ledgers';
import { isSameRecord } from '../ledgers/canonical-json';
import { hasLedgers, nativeCardLedger } from '../ledgers/owner-ledgers';
import { isAtThisRegister } from '../operator/acting-cashier';
import { buildCashIntent, type OfflineCashRequest } from './cash-intent';
import { ensureOfflineEpisode, requireOperator } from './episode';
import { ringUpAgain } from './ring-up-again';
import { cardSaleIdOf, ticketCashOf } from './ticket-payment';

const PRIOR_WORK = 'This ticket has prior order work. Review or synchronize it online before taking another payment.';

/** What was sold and paid, apart from when and under which key. */
const termsOf = (sale: NativeCashSale) => [sale.payload, sale.amountCents, sale.cashTenderedCents, sale.changeDueCents];

const dollars = (cents: number): string => (cents / 100).toFixed(2);

/** From the stored cents, so that the cashier confirms exactly what is recorded. */
function askForCash({ payload, amountCents, cashTenderedCents, changeDueCents }: NativeCashSale): Promise<boolean> {
  return askToConfirm({
    title: 'Confirm cash received',
    message: `Order total: ${payload.currencyCode} ${dollars(amountCents)}. Confirm only after receiving ${dollars(cashTenderedCents)} cash and returning ${dollars(changeDueCents)} change. This records collected cash on this device.`,
    confirm: 'Cash received',
  });
}

/**
 * Takes cash without a connection and answers the collected row. The intent is stored before the cashier is asked, so
 * that cash taken just before a crash still stands before a person afterwards.
 */
export async function acceptOfflineCash(request: OfflineCashRequest): Promise<NativeCashRow> {
  if (request.ticket.latestOrderId || (request.payload.id ?? 0) > 0) {
    throw new Error(PRIOR_WORK + ringUpAgain(request.ticket));
  }
  const owner = captureOfflineOwner();
  owner.assertCurrent();
  // A draft that was restored after a kill may not name its order yet, which may even be paid.
  if (await hasTicketOrder(request.ticket.clientOrderKey)) throw new Error(PRIOR_WORK);
  const episode = await ensureOfflineEpisode();

  // Again, because the grant may have run out while the acknowledgement stood open.
  const { grant } = await requireOperator(owner);
  if (grant.currencyCode && grant.currencyCode.toUpperCase() !== request.currencyCode.toUpperCase()) {
    throw new Error('The prepared authorization and cached sale currency differ. Reconnect before collecting cash.');
  }
  const { clientOrderKey, sale: firstSale, reservation } = buildCashIntent(request, episode);

  // A draft that was restored after a kill may not name its card's intent yet.
  const card = await (await nativeCardLedger(owner.scope)).find(cardSaleIdOf(clientOrderKey));
  if (card && card.state !== 'PREPARED') throw new Error(PRIOR_WORK);

  const ledger = await offlineCashLedger(owner.scope);
  const [{ saleId, intent: earlier }, unconfirmed] = await Promise.all([
    ticketCashOf(ledger, clientOrderKey),
    ledger.awaitingConfirmation(),
  ]);
  const sale = { ...firstSale, clientSaleId: saleId };
  owner.assertCurrent();
  if (earlier && !isSameRecord(termsOf(earlier.sale), termsOf(sale))) {
    throw new Error(
      'This cash intent has saved totals and options. Review the original intent before changing or collecting payment.',
    );
  }
  if (earlier?.state === 'CASH_COLLECTED') return earlier;

  const other = unconfirmed.find((row) => row.sale.clientSaleId !== saleId && row.sale.cashierId === sale.cashierId);
  if (other) {
    throw new Error(
      `Cash confirmation is pending for ${other.sale.clientSaleId}. Review device work before another payment.`,
    );
  }

  // An earlier intent keeps its time, its key and its reservation.
  const intent = earlier ?? (await ledger.prepare(sale, reservation));
  owner.assertCurrent();
  if (!(await askForCash(intent.sale))) {
    throw new Error(`Cash intent ${saleId} is saved for review. No collected payment was recorded.`);
  }
  owner.assertCurrent();
  return ledger.confirm(saleId);
}

/** Settles an intent whose confirmation was declined or cut off. Only who took the sale knows about the cash. */
export async function reviewCashIntent(saleId: string, decision: 'COLLECTED' | 'NOT_COLLECTED'): Promise<void> {
  const owner = captureOfflineOwner();
  owner.assertCurrent();
  const ledger = hasLedgers(owner.scope) ? await offlineCashLedger(owner.scope) : null;
  const row = await ledger?.find(saleId);
  owner.assertCurrent();

  const access = getNativeRegisterAccess();
  if (access.locked || access.cashierId !== actingCashierId()) {
    throw new Error('Unlock the originating native register with your PIN before resolving cash.');
  }
  if (!ledger || !row || !isAtThisRegister(row.sale)) {
    throw new Error('Open the originating operator/register before resolving this cash intent.');
  }
  await (decision === 'COLLECTED' ? ledger.confirm(saleId) : ledger.cancel(saleId));
}
