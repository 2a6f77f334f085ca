/*
 * Turns a hosted document into the settings, bytes and ownership check for a print run. Owner and
 * printer are read first, then the template and saved settings are awaited, and owner and printer
 * are read once more, so that a change during those waits is caught. The returned
 * `assertCurrentScope` keeps the first owner key, for asking again after the receipt has waited in
 * the queue.
 */
import { authStore, getActiveCashierSession, signInKey, workspaceStore } from '@brivel/core';
import { parseJson } from '@brivel/core/values';
import { validateStarLabelDocument } from '../labels/star-label-document';
import {
  loadConfiguredReceiptSettings,
  receiptSettingsForNativeTarget,
  type ConfiguredReceiptSettings,
} from '../receipt-run/receipt-settings';
import type { RenderedReceiptPayload } from '../receipt-run/run.types';
import type { NativePrinterTarget } from '../settings/printer.types';
import { printTemplateProvenance } from '../templates/provenance';
import type { PrintTemplates } from '../templates/template-port';
import { decodePrintBase64 } from '../transports/print-base64';
import { validateHostedCustomerReceipt, type HostedReceiptDocument } from './hosted-document';

export interface PreparedHostedReceipt {
  readonly assertCurrentScope: () => void;
  /** All of them, so that the receipt goes to the printer that it was checked against. */
  readonly settingsOverrides: ConfiguredReceiptSettings;
  readonly renderedPayload: RenderedReceiptPayload;
}

/**
 * A change in any one part makes another key, so moving from station 2 to 3 is enough to stop a
 * print.
 */
function ownerKey(): string {
  const { storeId, profileId } = authStore.getState();
  const { selectedStationId } = workspaceStore.getState();
  return JSON.stringify([signInKey(), storeId, profileId, getActiveCashierSession().profileId, selectedStationId]);
}

/**
 * Null and absent are equal here, but key order counts: {a, b} and {b, a} differ.
 */
const isSameText = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

/** Time passes between rendering and printing. Throws unless the document still fits printer, template and sign-in. */
export async function prepareHostedDocument(
  templates: PrintTemplates,
  given: HostedReceiptDocument,
  target?: NativePrinterTarget | null,
): Promise<PreparedHostedReceipt> {
  // The copy is made before the first wait, so later changes to the caller's object can't slip
  // past the checks.
  const document = parseJson(JSON.stringify(given));
  validateHostedCustomerReceipt(document);
  const { protocol } = document;
  const starDocument = document.starDocument ?? undefined;
  const provenance = document.provenance ?? undefined;
  if (starDocument !== undefined) validateStarLabelDocument(starDocument);

  const owner = ownerKey();
  const readPrinter = () => templates.getNativeReceiptTemplateProfile(target);
  const printer = await readPrinter();
  const isSamePrinter =
    document.targetKey === printer.targetKey &&
    protocol === printer.profile.protocol &&
    isSameText(document.profile, printer.profile);
  if (!isSamePrinter) throw new Error('Receipt printer changed. Prepare the receipt again.');
  // A document without provenance must have Star content exactly when the printer uses the SDK.
  // One with provenance is left to the template comparison below.
  if (!provenance && Boolean(starDocument) !== Boolean(printer.starSdk)) {
    throw new Error('Receipt SDK target changed. Prepare the receipt again.');
  }

  const template = await templates.resolveNativePrintTemplate('RECEIPT', readPrinter);
  // No template and no provenance compare as equal; either one without the other is refused.
  if (!isSameText(provenance, template && printTemplateProvenance(template))) {
    throw new Error('Protected receipt revision changed. Prepare the receipt again.');
  }

  // The target's own settings come last, so they win over the saved ones.
  const settingsOverrides = { ...(await loadConfiguredReceiptSettings()), ...receiptSettingsForNativeTarget(target) };
  if (!isSameText(await readPrinter(), printer) || ownerKey() !== owner) {
    throw new Error('Printing account or receipt printer changed.');
  }

  return {
    assertCurrentScope() {
      if (ownerKey() !== owner) throw new Error('Printing account changed.');
    },
    settingsOverrides,
    renderedPayload: { starDocument, protocol, bytes: decodePrintBase64(document.base64), provenance },
  };
}
