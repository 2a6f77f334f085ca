import { device } from '@brivel/device';
import type { PrintTemplateKind, PrintTemplateScope } from '../templates/template.types';
import { assertScope, currentScope, hasPrintCache, slotKey } from './print-cache';

// While it is off, the station prints without a template and doesn't ask the service for one.

const switchKey = (scope: PrintTemplateScope) => slotKey(scope, 'runtime-enabled');

export async function isRuntimeEnabled(scope: PrintTemplateScope): Promise<boolean> {
  return (await device.storage.getItem(switchKey(scope))) === 'true';
}

/** Whether this device prints with templates, whatever the service would say now. */
export async function usesNativePrintTemplates(kind: PrintTemplateKind): Promise<boolean> {
  const scope = currentScope(kind);
  return scope !== null && isRuntimeEnabled(scope);
}

export async function enableNativePrintTemplateRuntime(kind: PrintTemplateKind): Promise<void> {
  const scope = currentScope(kind);
  if (!scope) throw new Error('Select a store and station before enabling protected printing.');
  if (!hasPrintCache()) throw new Error('Update the native app to enable protected printing.');
  await device.storage.setItem(switchKey(scope), 'true');
  assertScope(scope);
}

export async function disableNativePrintTemplateRuntime(kind: PrintTemplateKind): Promise<void> {
  const scope = currentScope(kind);
  if (scope) await device.storage.setItem(switchKey(scope), 'false');
}
