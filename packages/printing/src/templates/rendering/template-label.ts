import { cannabisLicenseText } from '../../labels/cannabis/field-texts';
import { isCannabisLabelJob } from '../../labels/label-kind';
import type { CouponLabelContent, LabelContent, LabelJob, StoredPrinter } from '../../labels/label.types';
import { applyTenantCannabisLabelDefaults } from '../../labels/stock/tenant-rules';
import { buildZplForPrinter as buildTemplateEraZpl } from '../../labels/template-era/zpl-for-printer';
import { buildZplForPrinter } from '../../labels/zpl-for-printer';
import { printTemplateProvenance } from '../provenance';
import { validatePrintSnapshot } from '../snapshot-rules';
import type { PrintSnapshot, PrintTemplateContext, RenderedPrintTemplate } from '../template.types';
import { legacyLogoSlot, refillLogoSlot, type LogoSlot } from './logo-slot';
import { logoOf, type PlacedLogo } from './raster';
import { structuredLabelZpl, type FieldValues } from './structured-label';

type Printer = StoredPrinter | null | undefined;
type CapturedLabel = NonNullable<PrintSnapshot['label']>;

const isCoupon = (content: LabelContent): content is CouponLabelContent => 'couponCode' in content;

/** The stock and the text size are those that were approved, whatever the job asks for. */
function asCaptured(job: LabelJob, content: Exclude<LabelContent, CouponLabelContent>, label: CapturedLabel): LabelJob {
  const { labelSize, labelTextSize, stockProfile, tenantCompatibility } = label;
  const captured = { ...job, labelSize, stockProfile, content: { ...content, labelSize, labelTextSize } };
  return applyTenantCannabisLabelDefaults(captured, tenantCompatibility);
}

/** Only today's layouts have a line for the licence. */
function originalZpl(job: LabelJob, printer: Printer): string {
  const isLicensed = isCannabisLabelJob(job) && cannabisLicenseText(job.content) !== '';
  return isLicensed ? buildZplForPrinter(job, printer) : buildTemplateEraZpl(job, printer);
}

function withOwnLogo(job: LabelJob, printer: Printer, logo: PlacedLogo, branding: string): string {
  const original = originalZpl(job, printer);
  const slot = legacyLogoSlot(original, branding);
  if (!slot) {
    if (job.content.labelPrintType === 'barcode' && !original.includes('^GFA,')) return original;
    throw new Error('This label mode has no verified branding slot');
  }
  if (logo.x !== slot.x || logo.y !== slot.y || logo.width !== slot.width || logo.height !== slot.height) {
    throw new Error('Use the locked original logo position and size');
  }
  return refillLogoSlot(original, slot, logo.asset);
}

function labelZpl(context: PrintTemplateContext, given: LabelJob, printer: Printer, extra: FieldValues): string {
  const { content } = given;
  const { snapshot } = context.revision;
  if (isCoupon(content)) throw new Error('Coupon labels use the promotional label renderer.');
  validatePrintSnapshot(snapshot);
  const { label } = snapshot;
  if (snapshot.kind !== 'LABEL' || !label) throw new Error('Not a label template');
  if (!label.modes.includes(content.labelPrintType || 'normal'))
    throw new Error('Label mode is not included in this snapshot');

  const job = asCaptured(given, content, label);
  const logo = logoOf(context);
  const hasBlocks = Boolean(snapshot.blocks?.length);
  if (!logo && !hasBlocks) return originalZpl(job, printer);
  if (snapshot.renderer === 'legacy-v1') {
    throw new Error('Duplicate the original as a structured template before adding decorations');
  }

  const branding = label.stockProfile?.branding;
  if (!logo || !branding) return structuredLabelZpl(snapshot, job, logo, extra);
  if (hasBlocks) throw new Error('Reserved branded slots cannot contain additional overlays');
  return withOwnLogo(job, printer, logo, branding);
}

/** The context must have been verified. Throws rather than print anything but what was approved. */
export function renderTemplateLabel(
  context: PrintTemplateContext,
  job: LabelJob,
  printer?: Printer,
  extraValues: FieldValues = {},
): Extract<RenderedPrintTemplate, { kind: 'zpl' }> {
  return {
    kind: 'zpl',
    zpl: labelZpl(context, job, printer, extraValues),
    provenance: printTemplateProvenance(context),
  };
}

export function getLegacyTemplateLogoSlot(
  context: PrintTemplateContext,
  job: LabelJob,
  printer?: Printer,
): LogoSlot | null {
  const { label } = context.revision.snapshot;
  const branding = label?.stockProfile?.branding;
  if (isCoupon(job.content) || !branding) return null;
  return legacyLogoSlot(originalZpl(asCaptured(job, job.content, label), printer), branding);
}
