/*
 * Turns a label job, raw ZPL or a template test into ZPL with the printer it is for, or into a
 * finished result when nothing is left to send. A job gets its licence, stock and tenant defaults
 * first, since the layout is built from them; then come the printer and the active template, which
 * decide who lays it out. Refusals come back as results, while a failed licence or template check
 * rejects and ends that path.
 */
import { getActiveCashierSession, isLocalDemoActive } from '@brivel/core';
import { textOf } from '@brivel/core/values';
import { loadLabelStockProfile } from '../label-settings/label-stock-profile';
import { labelOf } from '../labels/label-kind';
import type { LabelJob } from '../labels/label.types';
import { applyTenantCannabisLabelDefaults } from '../labels/stock/tenant-rules';
import { buildZplForPrinter } from '../labels/zpl-for-printer';
import { declareUtf8, zplWithCopies } from '../labels/zpl/fields';
import type { TcpPrinterConfig } from '../settings/printer.types';
import { printersForJob } from '../settings/printers-for-job';
import { printStarLanCannabisLabel } from '../star';
import type { PrintTemplates } from '../templates/template-port';
import type { PrintTemplateContext, TemplatePrinterTarget } from '../templates/template.types';
import { NO_LABEL_PRINTER, type ZplDelivery } from './label-delivery';
import { withCannabisLabelLicense } from './label-license';
import { PRINTED, refused, type LabelPrintResult } from './label-result';
import { starCannabisLabelOf } from './star-fallback';

/**
 * A `ZplDelivery` still has to be sent. A `LabelPrintResult` is final: refused, answered for a
 * demo, or already printed on the Star.
 */
type Prepared = Promise<ZplDelivery | LabelPrintResult>;

/** Matches no approved setup, so a station with a template can't slip past it by way of the Star fallback. */
const NO_PRINTER_TARGET: TemplatePrinterTarget = {
  profile: { protocol: 'zpl', dpi: 203, widthDots: 128, heightDots: 128, supportsRaster: false },
  targetKey: '',
};

async function printOnStarFallback(
  job: LabelJob,
  copies: number,
  standIn: TcpPrinterConfig | null,
): Promise<LabelPrintResult> {
  const { kind, content } = labelOf(job.content);
  if (!standIn || kind !== 'cannabis' || textOf(content.businessType).toLowerCase() !== 'cannabis') {
    return refused(NO_LABEL_PRINTER);
  }
  await printStarLanCannabisLabel(starCannabisLabelOf(content), copies, { host: standIn.host });
  return PRINTED;
}

/** The checks and the layout of each kind of print, up to the queue. */
export function labelPreparations(templates: PrintTemplates) {
  return {
    async job(given: LabelJob, copies: number): Prepared {
      // Before the demo's answer, so that a demo asks for the licence number as a real store does.
      const licensed = await withCannabisLabelLicense(given);
      if (isLocalDemoActive()) return PRINTED;
      // A profile on the job wins; null or undefined loads the device's stored one. The tenant's
      // defaults are applied after this, so they see the profile that will be used.
      const stockProfile = licensed.stockProfile ?? (await loadLabelStockProfile());
      const job = applyTenantCannabisLabelDefaults({ ...licensed, stockProfile }, getActiveCashierSession().tenantName);

      const { printer, standIn } = await printersForJob('label');
      // Awaited before the fallback below, so a rejected template check stops the Star print too.
      // With a printer, the profile lookup is handed over as a function for the resolver to call.
      const template = await templates.resolveNativePrintTemplate(
        'LABEL',
        printer ? () => templates.getNativeLabelTemplateProfile(job, printer) : NO_PRINTER_TARGET,
      );
      if (!printer) return printOnStarFallback(job, copies, standIn);
      // Without a template the app's own layout is used. In both branches the copies are written
      // into the ZPL, so one delivery holds them all.
      if (!template) return { zpl: zplWithCopies(buildZplForPrinter(job, printer), copies), printer };

      const rendered = templates.renderTemplateLabel(template, job, printer);
      if (rendered.kind !== 'zpl') return refused('Label template produced an unsupported payload.');
      return { zpl: zplWithCopies(rendered.zpl, copies), printer, provenance: rendered.provenance };
    },

    async rawZpl(zpl: string): Prepared {
      if (isLocalDemoActive()) return PRINTED;
      const { printer } = await printersForJob('label');
      if (!printer) return refused(NO_LABEL_PRINTER);
      // Raw ZPL has no job to describe, hence the undefined. The template is looked up only to
      // refuse, as raw text can't be shown to come from it.
      const template = await templates.resolveNativePrintTemplate('LABEL', () =>
        templates.getNativeLabelTemplateProfile(undefined, printer),
      );
      return template
        ? refused('This setup uses a protected template. Print a bound label job instead of unverified raw ZPL.')
        : { zpl, printer };
    },

    async templateTest(template: PrintTemplateContext, given: LabelJob): Prepared {
      // No demo shortcut here: a template test goes on to look for a real printer.
      const job = await withCannabisLabelLicense(given);
      const { printer } = await printersForJob('label');
      if (!printer) return refused('Select the captured label printer before testing.');

      const { profile, targetKey } = await templates.getNativeLabelTemplateProfile(job, printer);
      const { snapshot } = template.revision;
      templates.assertPrinterCompatible(snapshot, profile);
      // The template is bound to the printer it was captured on. A snapshot without a transport
      // gives undefined, which matches no key, and is refused as well.
      if (snapshot.transport?.targetKey !== targetKey) {
        return refused('Printer destination changed; reconnect the captured label printer.');
      }
      // One after the other, before rendering: the first asset that fails ends the test with
      // nothing sent.
      for (const asset of template.assets) await templates.verifyPrintAsset(asset);

      const rendered = templates.renderTemplateLabel(template, job, printer);
      if (rendered.kind !== 'zpl') return refused('Unsupported label template.');
      // A test is one label, so no copies are applied; only the UTF-8 declaration is seen to.
      return { zpl: declareUtf8(rendered.zpl), printer, provenance: rendered.provenance };
    },
  };
}
