import { getActiveOfflineRuntimeScope } from '@brivel/core';
import { device } from '@brivel/device';
import type { NativeCardLedger } from './card-ledger';
import type { NativeCardRow } from './card-row';
import type { NativeCashLedger } from './cash-ledger';
import type { NativeCashRow } from './cash-row';
import type { NativeCashSummary } from './cash-summaries';
import { isNativeOfflineCardId } from './ids';
import { type LedgerScope, nativeCashDatabases } from './ledger-files';

/** A demo has none, and without a secure store there was never a grant to sell under. */
export const hasLedgers = (scope: LedgerScope): boolean => Boolean(scope.ownerKey && device.secrets);

export async function offlineCashLedger(
  scope: LedgerScope = getActiveOfflineRuntimeScope(),
): Promise<NativeCashLedger> {
  return (await nativeCashDatabases.open(scope)).cash;
}

export async function nativeCashRows(scope: LedgerScope = getActiveOfflineRuntimeScope()): Promise<NativeCashRow[]> {
  return hasLedgers(scope) ? (await offlineCashLedger(scope)).list() : [];
}

export async function nativeCashSummaries(): Promise<NativeCashSummary[]> {
  const scope = getActiveOfflineRuntimeScope();
  return hasLedgers(scope) ? (await offlineCashLedger(scope)).summaries() : [];
}

/** For the return to the main app: the next offline sale has to be acknowledged again. */
export async function closeOfflineEpisode(): Promise<void> {
  const scope = getActiveOfflineRuntimeScope();
  if (scope.ownerKey) await (await offlineCashLedger(scope)).closeEpisode();
}

export async function nativeCardLedger(scope: LedgerScope = getActiveOfflineRuntimeScope()): Promise<NativeCardLedger> {
  return (await nativeCashDatabases.open(scope)).card;
}

export async function nativeCardRows(): Promise<NativeCardRow[]> {
  const scope = getActiveOfflineRuntimeScope();
  return hasLedgers(scope) ? (await nativeCardLedger(scope)).list() : [];
}

/** Those that the service has not recorded. A prepared one has charged nobody, and waits for nothing. */
export async function openNativeCardRows(): Promise<NativeCardRow[]> {
  const scope = getActiveOfflineRuntimeScope();
  if (!hasLedgers(scope)) return [];
  return (await nativeCardLedger(scope)).inStates('COLLECTING', 'STORED', 'DECLINED', 'FORWARDED');
}

/**
 * Wait for it right before the card is charged. A reader that only waits for one may be left, and until somebody knew what
 * became of its card, this device could take no other offline and nobody could sign out.
 */
export async function beginNativeCard(intentId: string, scope?: LedgerScope): Promise<void> {
  await (await nativeCardLedger(scope)).begin(intentId);
}

/** For a card that the reader has turned down. */
export async function releaseNativeCard(intentId: string, scope?: LedgerScope): Promise<void> {
  await (await nativeCardLedger(scope)).released(intentId);
}

/** Pass the scope that began the attempt: somebody else may be signed in by the time the reader answers. */
export async function acceptNativeCard(
  intentId: string,
  paymentIntentId: string | null | undefined,
  storedOffline: boolean,
  scope?: LedgerScope,
): Promise<void> {
  await (await nativeCardLedger(scope)).accepted(intentId, paymentIntentId, storedOffline);
}

/** True while no card was charged for the ticket that carries this local id. */
export async function mayReleasePreparedCardDraft(localId: number): Promise<boolean> {
  const scope = getActiveOfflineRuntimeScope();
  if (!hasLedgers(scope)) return false;
  const prepared = await (await nativeCardLedger(scope)).inStates('PREPARED');
  return prepared.some((row) => row.localId === localId);
}

/** The service's number for a sale that was made offline, once it has recorded it. */
export async function recordedOrderId(localId: number): Promise<number | null> {
  const scope = getActiveOfflineRuntimeScope();
  if (!hasLedgers(scope)) return null;
  if (!isNativeOfflineCardId(localId)) {
    return (await (await offlineCashLedger(scope)).findByLocalId(localId))?.receipt?.orderId ?? null;
  }
  return (await nativeCardRows()).find((row) => row.localId === localId)?.orderId ?? null;
}
