import { brivelApi } from '@brivel/api';
import { authStore, getActiveCashierSession } from '@brivel/core';
import { device } from '@brivel/device';
import { isFinalFailure } from '../templates/resolver';
import type { PrintSetup, PrintTemplateContext, PrintTemplateKind } from '../templates/template.types';
import { holdManager } from './management-role';
import { cachedContext, currentScope, persistContext, writeSlot, type RecoveryAudit } from './print-cache';
import { assertCapturedPrinter, readStationPrinter } from './printer-profiles';

/** From now on this device prints the original, whatever the service calls active, until that is synchronised. */
export async function restoreNativeProtectedOriginal(
  kind: PrintTemplateKind,
  setupId: string,
): Promise<{ pendingSync: true }> {
  const scope = currentScope(kind);
  if (!scope) throw new Error('Sign in to a store and station before restoring printing.');
  const guard = holdManager(scope);

  const active = await cachedContext(scope, 'active');
  const original = await cachedContext(scope, 'base');
  if (active?.setup.id !== setupId || original?.setup.id !== setupId) {
    throw new Error('This device must download the verified original before restoring offline.');
  }
  const printer = await readStationPrinter(kind);
  assertCapturedPrinter(
    original.revision.snapshot,
    printer,
    'Reconnect the original printer before restoring this setup.',
  );

  const recoveryAudit: RecoveryAudit = {
    requestedAt: new Date(device.clock.now()).toISOString(),
    actorId: getActiveCashierSession().cashierId ?? authStore.getState().profileId,
    expectedVersion: active.setup.version,
    action: 'RESTORE_ORIGINAL_OFFLINE',
  };
  const setup = { ...active.setup, activeRevisionId: original.revision.id };
  await persistContext(scope, { ...original, setup, recoveryAudit }, 'restore-override', guard);
  return { pendingSync: true };
}

async function restoreOnService({ setup, revision }: PrintTemplateContext, guard: () => void): Promise<PrintSetup> {
  try {
    return await brivelApi.printing.restore(setup.id, { expectedVersion: setup.version });
  } catch (refusal) {
    if (!isFinalFailure(refusal)) throw refusal;
    // An earlier try may have arrived and its reply been lost. Our version would then be refused for ever.
    const setups = await brivelApi.printing.listSetups(setup.storeId);
    guard();
    const present = setups.find(({ id }) => id === setup.id);
    if (present?.activeRevisionId !== revision.id) throw refusal;
    return present;
  }
}

export async function syncNativeProtectedOriginal(kind: PrintTemplateKind): Promise<void> {
  const scope = currentScope(kind);
  if (!scope) throw new Error('Sign in before synchronizing printing.');
  const guard = holdManager(scope);
  const restored = await cachedContext(scope, 'restore-override');
  if (!restored) return;

  guard();
  const setup = await restoreOnService(restored, guard);
  await persistContext(scope, { ...restored, setup }, 'active', guard);
  await writeSlot(scope, 'restore-override', null);
}
