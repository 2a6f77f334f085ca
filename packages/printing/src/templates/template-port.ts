import type { AdminOrderPayload, ReceiptFormattingContext } from '@brivel/receipts';
import type { LabelJob, StoredPrinter } from '../labels/label.types';
import type { NativePrinterTarget } from '../settings/printer.types';
import type {
  PrintAsset,
  PrinterProfile,
  PrintSnapshot,
  PrintTemplateContext,
  PrintTemplateKind,
  RenderedPrintTemplate,
  TemplatePrinterTarget,
} from './template.types';

/** What the print flows ask of the templates. Templates read the flows' settings, so the flows can't import them. */
export interface PrintTemplates {
  /** Null when the station prints without a template. A function is asked for the printer only when there is one. */
  readonly resolveNativePrintTemplate: (
    kind: PrintTemplateKind,
    printer: TemplatePrinterTarget | (() => Promise<TemplatePrinterTarget>),
  ) => Promise<PrintTemplateContext | null>;
  readonly getNativeReceiptTemplateProfile: (target?: NativePrinterTarget | null) => Promise<TemplatePrinterTarget>;
  readonly renderTemplateOrderReceipt: (
    template: PrintTemplateContext,
    order: AdminOrderPayload,
    context: ReceiptFormattingContext,
  ) => RenderedPrintTemplate;
  /** Without a printer, the station's label printer; without a job, its stored size and stock. */
  readonly getNativeLabelTemplateProfile: (
    job?: LabelJob,
    printer?: StoredPrinter | null,
  ) => Promise<TemplatePrinterTarget>;
  readonly renderTemplateLabel: (
    template: PrintTemplateContext,
    job: LabelJob,
    printer?: StoredPrinter | null,
  ) => RenderedPrintTemplate;
  /** Throws when the printer is no longer what the revision was approved on. */
  readonly assertPrinterCompatible: (snapshot: PrintSnapshot, profile: PrinterProfile) => void;
  /** Throws when the logo is not the approved one. */
  readonly verifyPrintAsset: (asset: PrintAsset) => void | Promise<void>;
}

export interface PrintTemplatePort extends PrintTemplates {
  readonly install: (templates: PrintTemplates | null) => void;
}

/** Without templates installed none can have been switched on, so none is found; everything else is refused. */
export function createPrintTemplatePort(): PrintTemplatePort {
  let installed: PrintTemplates | null = null;

  function required(): PrintTemplates {
    if (!installed) throw new Error('Print templates are not available in this build.');
    return installed;
  }

  return {
    install(templates) {
      installed = templates;
    },
    resolveNativePrintTemplate: async (kind, printer) => installed?.resolveNativePrintTemplate(kind, printer) ?? null,
    getNativeReceiptTemplateProfile: async (target) => required().getNativeReceiptTemplateProfile(target),
    renderTemplateOrderReceipt: (template, order, context) =>
      required().renderTemplateOrderReceipt(template, order, context),
    getNativeLabelTemplateProfile: async (job, printer) => required().getNativeLabelTemplateProfile(job, printer),
    renderTemplateLabel: (template, job, printer) => required().renderTemplateLabel(template, job, printer),
    assertPrinterCompatible: (snapshot, profile) => required().assertPrinterCompatible(snapshot, profile),
    verifyPrintAsset: (asset) => required().verifyPrintAsset(asset),
  };
}

export const printTemplates = createPrintTemplatePort();
