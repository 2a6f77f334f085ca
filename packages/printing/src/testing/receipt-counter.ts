import type { PrinterFailureInput } from '@brivel/api';
import { createReceiptPrinting, type ReceiptPrintingParts } from '../customer-receipt/receipt-printing';
import { createPrintQueue } from '../queue/print-queue';
import { createWebShellScopes } from '../queue/web-shell-scope';
import { createPrintRenderTrace } from '../render-trace/render-trace';
import { printService } from '../service/print-service';
import { createPrintTemplatePort } from '../templates/template-port';
import type { PrintTemplateContext } from '../templates/template.types';
import { RECEIPT_SNAPSHOT, templateOf } from './sample-templates';

/** Receipt printing as a freshly started app has it. A second one plays a restart. */
export function startReceiptPrinting(parts: Partial<ReceiptPrintingParts> = {}) {
  const queue = createPrintQueue({ webShell: createWebShellScopes() });
  const reports: PrinterFailureInput[] = [];
  const printing = createReceiptPrinting({
    queue,
    persistFailure: async (report) => ({ failureReportId: `report-${reports.push(report)}` }),
    openCashDrawer: printService.openCashDrawer,
    templates: createPrintTemplatePort(),
    ordersOnDevice: { findOfflineOrder: async () => undefined },
    beginTrace: createPrintRenderTrace(),
    ...parts,
  });
  return { ...printing, queue, reports };
}

export const paperText = (bytes: Uint8Array | undefined): string => Buffer.from(bytes ?? []).toString('latin1');

export const RECEIPT_PROFILE = {
  protocol: 'escpos',
  dpi: 203,
  widthDots: 576,
  heightDots: 8000,
  supportsRaster: true,
} as const;

export const APPROVED_TEMPLATE: PrintTemplateContext = templateOf({ ...RECEIPT_SNAPSHOT, renderer: 'structured-v1' });
