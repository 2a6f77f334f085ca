/*
 * Checks a label that was laid out elsewhere against the printer, template and account of this
 * moment, and lets it through only if all still match. `renderTargetOf` gives out the key, and
 * `prepareRenderedLabel` works it out again and compares. Settings can change during its awaits,
 * so the owner is noted at the start and checked again just before the label leaves.
 */
import { authStore, getActiveCashierSession } from '@brivel/core';
import type { LabelJob, StoredPrinter } from '../labels/label.types';
import { validateStarLabelDocument, type StarLabelDocument } from '../labels/star-label-document';
import { repeatZpl } from '../labels/zpl/fields';
import { getWebShellPrintQueueScope } from '../queue/web-shell-scope';
import { printersForJob } from '../settings/printers-for-job';
import { printStarLabelDocument } from '../star';
import { printTemplateProvenance } from '../templates/provenance';
import type { PrintTemplates } from '../templates/template-port';
import type { PrinterProfile, PrintTemplateProvenance } from '../templates/template.types';
import type { ZplDelivery } from './label-delivery';
import { PRINTED, refused, type LabelPrintResult } from './label-result';
import { starTargetKey } from './star-fallback';

// The hosted register lays some labels out itself. It asks what it is aiming at, and sends the answer's key back with the
// label, so that nothing prints on a printer or under a template that it wasn't made for.

export type LabelRenderTarget = { readonly targetKey: string } & (
  | {
      readonly kind: 'zpl';
      /**
       * Only what describes the printer; its address, serial number and `apiKey` are left out.
       */
      readonly printer: Pick<StoredPrinter, 'brand' | 'model' | 'deviceName' | 'connectionType'>;
      readonly profile: PrinterProfile;
    }
  | { readonly kind: 'star' }
);

export interface RenderedLabel {
  readonly version: number;
  readonly targetKey: string;
  /** Exactly one of the two. */
  readonly zpl?: string | null;
  readonly star?: StarLabelDocument | null;
  /** Present exactly when a template is active. */
  readonly provenance?: PrintTemplateProvenance | null;
}

const MAX_ZPL_CHARACTERS = 12_582_912;

function isWholeZpl(zpl: unknown): zpl is string {
  // The length is counted in characters, not bytes, and checked before the text is trimmed.
  if (typeof zpl !== 'string' || zpl.length > MAX_ZPL_CHARACTERS) return false;
  // Space around the label is allowed, so " ^XA^XZ" passes, but "~JR^XA^XZ" doesn't, because a
  // command comes before the label.
  return zpl.trimStart().startsWith('^XA') && zpl.trimEnd().endsWith('^XZ');
}

/**
 * One string for who is printing and where, so a change of tenant, login, store, station, profile,
 * cashier or page shows in a single comparison.
 */
function renderedOwnerKey(): string {
  const { tenantSlug, loginIdentity, storeId } = authStore.getState();
  const { stationId, profileId, cashierId } = getActiveCashierSession();
  const page = getWebShellPrintQueueScope()?.identity ?? null;
  return JSON.stringify([tenantSlug, loginIdentity, storeId, stationId, profileId, cashierId, page]);
}

export async function renderTargetOf(
  templates: PrintTemplates,
  job: LabelJob,
  printer: StoredPrinter | null,
): Promise<LabelRenderTarget> {
  if (printer) {
    const { profile, targetKey } = await templates.getNativeLabelTemplateProfile(job, printer);
    const { brand, model, deviceName, connectionType } = printer;
    return { kind: 'zpl', printer: { brand, model, deviceName, connectionType }, profile, targetKey };
  }
  // A null printer means the Star. The lookup is made again here because the caller passes only
  // the label printer.
  const { standIn } = await printersForJob('label');
  if (!standIn) throw new Error('Configure a label printer or Star fallback.');
  return { kind: 'star', targetKey: starTargetKey(standIn) };
}

/** ZPL comes back to be queued; a Star document is printed here. */
export async function prepareRenderedLabel(
  templates: PrintTemplates,
  job: LabelJob,
  rendered: RenderedLabel,
  copies: number,
): Promise<ZplDelivery | LabelPrintResult> {
  const { version, targetKey, zpl, star } = rendered;
  const provenance = rendered.provenance ?? undefined;
  // `!zpl === !star` is true when both are there or both are missing, and an empty ZPL text counts
  // as missing. Copies must be a whole number from 1 up.
  if (version !== 1 || !zpl === !star || !Number.isInteger(copies) || copies < 1) {
    return refused('Invalid rendered label');
  }

  // Must stay ahead of the first await, or a change during the lookup would go unseen.
  const owner = renderedOwnerKey();
  const { printer } = await printersForJob('label');
  if ((await renderTargetOf(templates, job, printer)).targetKey !== targetKey) {
    return refused('Printer destination changed. Retry printing.');
  }

  const template = await templates.resolveNativePrintTemplate('LABEL', () =>
    templates.getNativeLabelTemplateProfile(job, printer),
  );
  if (!template && provenance) return refused('Protected label setup is not active.');
  // Compared as JSON text, so fields must also come in the same order. A missing provenance gives
  // undefined, which equals no text, and is refused too.
  if (template && JSON.stringify(provenance) !== JSON.stringify(printTemplateProvenance(template))) {
    return refused('Protected label revision changed. Retry printing.');
  }

  if (!star) {
    if (!printer || !isWholeZpl(zpl)) return refused('Invalid rendered ZPL or missing label printer');
    // Nothing is awaited between this check and the return.
    if (renderedOwnerKey() !== owner) return refused('Printing account or register changed.');
    return { zpl: repeatZpl(zpl, copies), printer, provenance };
  }

  validateStarLabelDocument(star);
  // A Star document is only for a station without a label printer.
  if (printer) return refused('Label printer changed. Retry printing.');
  // Looked up again, since the Star's settings may have changed while the template was resolved;
  // the key is compared once more below.
  const { standIn } = await printersForJob('label');
  if (!standIn) return refused('Configure the Star label fallback printer.');
  if (renderedOwnerKey() !== owner || starTargetKey(standIn) !== targetKey) {
    return refused('Printing account or Star destination changed.');
  }
  // Bypasses the queue, so the queue's handling of repeats doesn't cover a Star document.
  await printStarLabelDocument(star, copies, { host: standIn.host });
  return PRINTED;
}
