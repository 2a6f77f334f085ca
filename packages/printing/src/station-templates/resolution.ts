import { brivelApi } from '@brivel/api';
import { asRecord } from '@brivel/core/values';
import { withinPatience } from '../server-config/kept-settings';
import type { TcpPrinterConfig } from '../settings/printer.types';
import { downloadRevision, isFinalFailure, resolvePrintTemplateForScope } from '../templates/resolver';
import type {
  PrintSetup,
  PrintTemplateContext,
  PrintTemplateKind,
  PrintTemplateScope,
  TemplatePrinterTarget,
} from '../templates/template.types';
import {
  assertScope,
  cachedContext,
  currentScope,
  noteNoTemplate,
  persistContext,
  readSlot,
  writeSlot,
} from './print-cache';
import { assertCapturedPrinter, getNativeLabelTemplateProfile } from './printer-profiles';
import { isRuntimeEnabled } from './runtime-switch';

export type PrinterProvider = () => Promise<TemplatePrinterTarget>;

async function lastVerifiedSelection(scope: PrintTemplateScope): Promise<PrintTemplateContext | null> {
  if (asRecord(await readSlot(scope, 'manifest')).enrolled === false) return null;
  const context = await cachedContext(scope, 'active');
  if (!context) throw new Error('Cannot verify protected printing selection. Reconnect before printing.');
  return context;
}

async function selectionOf(scope: PrintTemplateScope): Promise<PrintTemplateContext | null> {
  let context: PrintTemplateContext | null;
  try {
    context = await withinPatience(resolvePrintTemplateForScope(brivelApi.printing, scope), false);
  } catch (error) {
    if (isFinalFailure(error)) throw error;
    return lastVerifiedSelection(scope);
  }
  assertScope(scope);
  if (!context) await noteNoTemplate(scope);
  return context;
}

/** A manager may need the original when there is no connection to fetch it. */
async function keepOriginalReady(scope: PrintTemplateScope, setup: PrintSetup): Promise<void> {
  const { baseRevisionId } = setup;
  // One that can't be read back, perhaps for a damaged logo, is as good as missing: the download replaces it.
  const original = await cachedContext(scope, 'base').catch(() => null);
  if (original?.revision.id === baseRevisionId) return;
  const asOriginal = { ...setup, activeRevisionId: baseRevisionId };
  await persistContext(
    scope,
    await downloadRevision(brivelApi.printing, asOriginal, baseRevisionId, () => assertScope(scope)),
    'base',
  );
}

/**
 * What to print with, or null for the station's plain printing. A template that is active but can't be verified fails
 * the print. The printer is asked for only when there is a template.
 */
export async function resolveNativePrintTemplate(
  kind: PrintTemplateKind,
  target: TemplatePrinterTarget | PrinterProvider,
): Promise<PrintTemplateContext | null> {
  const scope = currentScope(kind);
  if (!scope || !(await isRuntimeEnabled(scope))) return null;
  const context = await selectionOf(scope);
  if (!context) return null;
  const printer = typeof target === 'function' ? await target() : target;
  assertScope(scope);

  const restored = await cachedContext(scope, 'restore-override');
  if (restored) {
    assertCapturedPrinter(
      restored.revision.snapshot,
      printer,
      'Printer destination changed; reconnect the protected original printer.',
    );
    return restored;
  }

  const { snapshot } = context.revision;
  if (snapshot.kind !== kind) throw new Error('Incorrect protected template kind.');
  assertCapturedPrinter(snapshot, printer, 'Printer destination changed; verify this setup before printing.');
  await keepOriginalReady(scope, context.setup);
  await persistContext(scope, context, 'active');
  await writeSlot(scope, 'manifest', { enrolled: true });
  return context;
}

/** `pendingSync`: the original was restored here, and the service doesn't know yet. */
export async function getNativeCachedPrintSetup(
  kind: PrintTemplateKind,
): Promise<{ setup: PrintSetup; pendingSync: boolean } | null> {
  const scope = currentScope(kind);
  if (!scope) return null;
  const restored = await cachedContext(scope, 'restore-override');
  const context = restored ?? (await cachedContext(scope, 'active'));
  return context && { setup: context.setup, pendingSync: restored !== null };
}

/** Raw ZPL would go round an approved template. */
export async function assertNativeRawLabelAllowed(target?: TcpPrinterConfig | null): Promise<void> {
  const printer = target && { brand: 'Zebra', connectionType: 'ip', ipAddress: target.host, port: target.port };
  if (await resolveNativePrintTemplate('LABEL', () => getNativeLabelTemplateProfile(undefined, printer))) {
    throw new Error(
      'This setup uses a protected template. Send a bound label_job so the selected revision can be applied.',
    );
  }
}
