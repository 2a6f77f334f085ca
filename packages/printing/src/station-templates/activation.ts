import { brivelApi } from '@brivel/api';
import { withinPatience } from '../server-config/kept-settings';
import { downloadRevision, isFinalFailure, isSetupOf, usesTemplates } from '../templates/resolver';
import type {
  PrintSetup,
  PrintTemplateKind,
  PrintTemplateScope,
  TemplatePrinterTarget,
} from '../templates/template.types';
import {
  assertScope,
  currentScope,
  hasPrintCache,
  noteNoTemplate,
  persistContext,
  readSlot,
  writeSlot,
  type ContextSlot,
} from './print-cache';
import { assertCapturedPrinter, readStationPrinter } from './printer-profiles';
import { resolveNativePrintTemplate, type PrinterProvider } from './resolution';
import {
  disableNativePrintTemplateRuntime,
  enableNativePrintTemplateRuntime,
  isRuntimeEnabled,
} from './runtime-switch';

const OTHER_STATION = 'Select this setup’s store and station before activation.';

function scopeOf(setup: PrintSetup): PrintTemplateScope {
  const scope = currentScope(setup.kind === 'LABEL' ? 'LABEL' : 'RECEIPT');
  if (!scope || !isSetupOf(setup, scope)) throw new Error(OTHER_STATION);
  return scope;
}

const preparedSlot = (setup: PrintSetup, revisionId: string): ContextSlot =>
  revisionId === setup.baseRevisionId ? 'base' : `prepared:${revisionId}`;

/** Before the service is asked to change anything: whichever revision it then calls active, this device can print it. */
export async function prepareNativeTemplateActivation(
  setup: PrintSetup,
  revisionId: string,
  target?: TemplatePrinterTarget,
): Promise<void> {
  const scope = scopeOf(setup);
  if (!hasPrintCache()) throw new Error('Update the native app before enabling protected templates.');
  const printer = target ?? (await readStationPrinter(setup.kind));

  for (const id of new Set([setup.baseRevisionId, setup.activeRevisionId, revisionId])) {
    const context = await downloadRevision(brivelApi.printing, { ...setup, activeRevisionId: id }, id, (revision) => {
      assertScope(scope);
      if (revision.id !== id || revision.snapshot.kind !== setup.kind) throw new Error('Unexpected template revision.');
      assertCapturedPrinter(revision.snapshot, printer, 'Connect the captured printer before activation.');
    });
    await persistContext(scope, context, preparedSlot(setup, id));
    if (id === setup.activeRevisionId) await persistContext(scope, context, 'active');
  }
}

/** With the setup that the service answered to an activation or a restore. */
export async function completeNativeTemplateSelection(setup: PrintSetup): Promise<void> {
  const scope = scopeOf(setup);
  if (!usesTemplates(setup)) throw new Error(OTHER_STATION);
  await prepareNativeTemplateActivation(setup, setup.activeRevisionId);
  const prepared = await readSlot(scope, preparedSlot(setup, setup.activeRevisionId));
  if (!prepared) throw new Error('The selected printing revision was not safely downloaded.');
  await writeSlot(scope, 'active', prepared);
  await writeSlot(scope, 'manifest', { enrolled: true });
  await enableNativePrintTemplateRuntime(scope.kind);
  await writeSlot(scope, 'restore-override', null);
}

/** The hosted register says that it prints with templates: the device follows the service. True when one is active. */
export async function ensureNativePrintTemplateSignal(
  kind: PrintTemplateKind,
  bridgeVersion: unknown,
  provider: PrinterProvider,
): Promise<boolean> {
  if (bridgeVersion !== 1) throw new Error('Unsupported protected-printing bridge version. Update the app.');
  const scope = currentScope(kind);
  if (!scope) throw new Error('Sign in to the matching store and station before protected printing.');

  let setups: PrintSetup[];
  try {
    setups = await withinPatience(brivelApi.printing.listSetups(scope.storeId), false);
  } catch (error) {
    if (isFinalFailure(error) || !(await isRuntimeEnabled(scope))) throw error;
    assertScope(scope);
    return (await resolveNativePrintTemplate(kind, provider)) !== null;
  }
  assertScope(scope);

  const [setup, ...others] = setups.filter((listed) => isSetupOf(listed, scope));
  if (others.length > 0) throw new Error('Ambiguous printing setup; contact a manager.');
  if (!setup || !usesTemplates(setup)) {
    await disableNativePrintTemplateRuntime(kind);
    await noteNoTemplate(scope);
    return false;
  }
  const printer = await provider();
  assertScope(scope);
  await prepareNativeTemplateActivation(setup, setup.activeRevisionId, printer);
  await enableNativePrintTemplateRuntime(kind);
  return true;
}
