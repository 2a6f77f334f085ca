import { readPrintAsset, readPrintSelection } from '@brivel/api';
import { authStore, getActiveCashierSession, workspaceStore } from '@brivel/core';
import { asList, asRecord, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { getWebShellPrintQueueScope } from '../queue/web-shell-scope';
import { isSetupOf, SESSION_CHANGED } from '../templates/resolver';
import { hasItsLogo } from '../templates/session-cache';
import { validatePrintSnapshot } from '../templates/snapshot-rules';
import type {
  PrintAsset,
  PrintTemplateContext,
  PrintTemplateKind,
  PrintTemplateScope,
} from '../templates/template.types';
import { printTemplateHash, verifyPrintAsset, verifyPrintRevision } from '../templates/verification';

/** "restore-override" holds an original that a manager restored while offline, until the service knows of it. */
export type ContextSlot = 'active' | 'base' | 'restore-override' | `prepared:${string}`;
type Slot = ContextSlot | 'manifest' | `asset:${string}`;

export interface RecoveryAudit {
  readonly requestedAt: string;
  readonly actorId: number | null;
  readonly expectedVersion: number;
  readonly action: 'RESTORE_ORIGINAL_OFFLINE';
}

export function currentScope(kind: PrintTemplateKind): PrintTemplateScope | null {
  const { token, tenantSlug: tenant, loginIdentity: session, storeId } = authStore.getState();
  // Behind the hosted page, the device's own station is the one at which its register was last opened, or none.
  const pageStationId = getWebShellPrintQueueScope()?.owner?.stationId;
  const stationId = pageStationId ?? workspaceStore.getState().selectedStationId ?? getActiveCashierSession().stationId;
  return token && tenant && session && storeId && stationId ? { tenant, session, storeId, stationId, kind } : null;
}

export function assertScope(scope: PrintTemplateScope): void {
  if (JSON.stringify(currentScope(scope.kind)) !== JSON.stringify(scope)) throw new Error(SESSION_CHANGED);
}

export const hasPrintCache = (): boolean =>
  Boolean(device.documents.readPrintCache && device.documents.writePrintCache);

/** Without the sign-in: the next one must find what this one verified. */
export const slotKey = (
  { tenant, storeId, stationId, kind }: PrintTemplateScope,
  slot: Slot | 'runtime-enabled',
): string => printTemplateHash(JSON.stringify([tenant, storeId, stationId, kind, slot]));

/** Null for an empty slot. A damaged one fails, since it might have held a template. */
export async function readSlot(scope: PrintTemplateScope, slot: Slot): Promise<unknown> {
  assertScope(scope);
  const text = await device.documents.readPrintCache?.(slotKey(scope, slot));
  assertScope(scope);
  return text ? JSON.parse(text) : null;
}

export async function writeSlot(scope: PrintTemplateScope, slot: Slot, value: unknown): Promise<void> {
  const { documents } = device;
  assertScope(scope);
  if (!documents.writePrintCache)
    throw new Error('Protected printing requires an updated native build with private asset caching.');
  const isStored = await documents.writePrintCache(slotKey(scope, slot), JSON.stringify(value));
  assertScope(scope);
  if (!isStored) throw new Error('Protected printing cache could not be saved.');
}

/** So that the station goes on printing without a template while it is offline. */
export async function noteNoTemplate(scope: PrintTemplateScope): Promise<void> {
  if (device.documents.writePrintCache) await writeSlot(scope, 'manifest', { enrolled: false });
}

/** Logos first, so that no record names one that isn't there. `authorize` throws to stop before the next write. */
export async function persistContext(
  scope: PrintTemplateScope,
  { assets, ...record }: PrintTemplateContext & { readonly recoveryAudit?: RecoveryAudit },
  slot: ContextSlot,
  authorize?: () => void,
): Promise<void> {
  authorize?.();
  verifyPrintRevision(record.revision);
  for (const asset of assets) {
    authorize?.();
    verifyPrintAsset(asset);
    await writeSlot(scope, `asset:${asset.id}`, asset);
  }
  authorize?.();
  await writeSlot(scope, slot, { ...record, assetIds: assets.map(({ id }) => id) });
  authorize?.();
}

async function cachedAsset(scope: PrintTemplateScope, id: string): Promise<PrintAsset> {
  const stored = await readSlot(scope, `asset:${id}`);
  if (asRecord(stored).id !== id) throw new Error('Protected printing logo is unavailable offline');
  const asset = readPrintAsset(stored);
  verifyPrintAsset(asset);
  return asset;
}

/** Verified anew at every reading. */
export async function cachedContext(
  scope: PrintTemplateScope,
  slot: ContextSlot,
): Promise<PrintTemplateContext | null> {
  const record = await readSlot(scope, slot);
  if (record === null) return null;
  const assets: PrintAsset[] = [];
  for (const id of asList(asRecord(record).assetIds)) assets.push(await cachedAsset(scope, textOf(id)));

  const context = { ...readPrintSelection(record), assets };
  const { setup, revision } = context;
  verifyPrintRevision(revision);
  validatePrintSnapshot(revision.snapshot);
  if (!setup.templatesEnabled) throw new Error('Protected printing is disabled for this station.');
  if (revision.snapshot.kind !== scope.kind || !hasItsLogo(context)) throw new Error('Incomplete cached print assets');
  if (!isSetupOf(setup, scope) || revision.id !== setup.activeRevisionId)
    throw new Error('Invalid cached print selection');
  return context;
}
