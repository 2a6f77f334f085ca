import { captureOfflineOwner, getActiveOfflineRuntimeScope, getNativeRegisterAccess } from '@brivel/core';
import { type LedgerScope, nativeCashDatabases } from './ledger-files';
import { hasLedgers } from './owner-ledgers';

/** It holds the register whoever is signed in, and also if nobody is. */
export const runningOperationBlocker = (): string | null =>
  getNativeRegisterAccess().operationPending ? 'Finish the current payment or order operation first.' : null;

async function unresolvedSale(scope: LedgerScope): Promise<string | null> {
  if (!hasLedgers(scope)) return null;
  const { cash, card } = await nativeCashDatabases.open(scope);
  const [unconfirmed, collecting] = await Promise.all([cash.awaitingConfirmation(), card.inStates('COLLECTING')]);
  if (unconfirmed.length > 0) {
    return 'Review the original cash intent and confirm whether physical cash was received before changing registers.';
  }
  if (collecting.length > 0) {
    return 'The original card collection outcome is unresolved. Review the reader before changing registers; do not charge again.';
  }
  return null;
}

/** Cash that nobody has confirmed, or a card whose outcome is unknown. */
export async function hasUnresolvedNativeSale(): Promise<boolean> {
  return (await unresolvedSale(getActiveOfflineRuntimeScope())) !== null;
}

/** Whether a sale that was paid offline still has to reach the service. Only its owner's sign-in sends it. */
export async function hasUnsentNativeSale(scope: LedgerScope): Promise<boolean> {
  if (!hasLedgers(scope)) return false;
  const { cash, card } = await nativeCashDatabases.open(scope);
  return (await cash.hasUnsent()) || (await card.inStates('STORED', 'FORWARDED')).length > 0;
}

/**
 * Why the register may not be left yet, or null. Only a sale whose outcome is unknown blocks; one that merely waits
 * for its upload doesn't. Treat a failure as a refusal.
 */
export async function nativeOfflineReturnBlocker(): Promise<string | null> {
  const owner = captureOfflineOwner();
  owner.assertCurrent();
  const blocker = runningOperationBlocker() ?? (await unresolvedSale(owner.scope));
  owner.assertCurrent();
  return runningOperationBlocker() ?? blocker;
}
