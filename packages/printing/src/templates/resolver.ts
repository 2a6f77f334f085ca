import type { PrintingDomain } from '@brivel/api';
import { asRecord } from '@brivel/core/values';
import type { KnownSelection, PrintTemplateSessionCache } from './session-cache';
import type { PrintSetup, PrintTemplateContext, PrintTemplateScope } from './template.types';
import { verifyPrintAsset, verifyPrintRevision } from './verification';

export const SESSION_CHANGED = 'Printing session changed; start the job again';

/** The service answered, and said no. Any other failure may pass, and so may be answered from a cache. */
export function isFinalFailure(error: unknown): boolean {
  const { status } = asRecord(error);
  return typeof status === 'number' && status >= 1 && status < 500;
}

export const isSetupOf = (setup: PrintSetup, { storeId, stationId, kind }: PrintTemplateScope): boolean =>
  setup.storeId === storeId && setup.stationId === stationId && setup.kind === kind;

export const usesTemplates = (setup: PrintSetup): boolean => setup.enrolled && setup.templatesEnabled;

/** A revision with its logo, as the service has them; not verified yet. `check` runs on the revision before the logo is fetched. */
export async function downloadRevision(
  printing: Pick<PrintingDomain, 'getRevision' | 'getAsset'>,
  setup: PrintSetup,
  revisionId: string,
  check?: (revision: PrintTemplateContext['revision']) => void,
): Promise<PrintTemplateContext> {
  const revision = await printing.getRevision(setup.id, revisionId);
  check?.(revision);
  const { logo } = revision.snapshot;
  return { setup, revision, assets: logo ? [await printing.getAsset(logo.assetId)] : [] };
}

/** Only for a caller with a cache, which the app doesn't have. */
function offlineSelection(cache: PrintTemplateSessionCache, known: KnownSelection): PrintTemplateContext | null {
  if (!known) return null;
  const context = cache.get(known.id);
  if (context?.revision.id !== known.revisionId || context.setup.version !== known.version) {
    throw new Error('Verified printing assets are unavailable offline; reconnect before printing');
  }
  if (!context.setup.templatesEnabled) return null;
  verifyPrintRevision(context.revision);
  context.assets.forEach(verifyPrintAsset);
  return context;
}

/**
 * Null when the station prints without a template. Without a cache, every failure of the service is passed on; and the
 * app has no caller that gives one.
 */
export async function resolvePrintTemplateForScope(
  printing: Pick<PrintingDomain, 'listSetups' | 'resolve' | 'getAsset'>,
  scope: PrintTemplateScope,
  cache?: PrintTemplateSessionCache,
): Promise<PrintTemplateContext | null> {
  const generation = cache?.bind(scope.tenant, scope.session) ?? 0;
  const key = JSON.stringify([scope.tenant, scope.session, generation, scope.storeId, scope.stationId, scope.kind]);

  function remember(setup: PrintSetup | null): null {
    cache?.selections.set(key, setup && { id: setup.id, revisionId: setup.activeRevisionId, version: setup.version });
    return null;
  }

  function fromCache(error: unknown): PrintTemplateContext | null {
    const known = cache?.selections.get(key);
    if (!cache || known === undefined || isFinalFailure(error)) throw error;
    return offlineSelection(cache, known);
  }

  let listed: PrintSetup[];
  try {
    listed = (await printing.listSetups(scope.storeId)).filter((setup) => isSetupOf(setup, scope));
  } catch (error) {
    return fromCache(error);
  }
  const [only, ...others] = listed;
  if (others.length > 0) throw new Error('Ambiguous printing setup; contact a manager');
  if (!only || !usesTemplates(only)) return remember(null);

  remember(only);
  let selection: Omit<PrintTemplateContext, 'assets'>;
  try {
    selection = await printing.resolve(only.id);
  } catch (error) {
    return fromCache(error);
  }
  const { setup, revision } = selection;
  if (!isSetupOf(setup, scope) || !setup.enrolled || revision.id !== setup.activeRevisionId) {
    throw new Error('Printing selection changed; refresh before printing');
  }
  if (!setup.templatesEnabled) return remember(null);
  verifyPrintRevision(revision);

  async function logoAsset(assetId: string) {
    const held = cache?.get(setup.id);
    const isHeld = held?.revision.id === revision.id && held.revision.checksum === revision.checksum;
    const asset = (isHeld && held.assets.find(({ id }) => id === assetId)) || (await printing.getAsset(assetId));
    if (asset.id !== assetId) throw new Error('Incorrect printing asset');
    verifyPrintAsset(asset);
    return asset;
  }

  const { logo } = revision.snapshot;
  const context = { setup, revision, assets: logo ? [await logoAsset(logo.assetId)] : [] };
  if (cache && !cache.put(context, generation)) throw new Error(SESSION_CHANGED);
  remember(setup);
  return context;
}
