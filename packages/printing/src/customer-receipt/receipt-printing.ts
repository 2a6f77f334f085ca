import { reportMobilePrinterFailurePersisted } from '@brivel/api';
import { ordersOnDevice } from '../orders/orders-on-device';
import { createHostedReceipts } from '../hosted-receipts/hosted-receipts';
import { mobilePrintQueue } from '../queue/print-queue';
import { createReceiptRun, type ReceiptRunParts } from '../receipt-run/receipt-run';
import { beginPrintRenderingTrace } from '../render-trace/render-trace';
import { printService } from '../service/print-service';
import { printTemplates } from '../templates/template-port';
import { createCustomerReceipts, type CustomerReceiptParts } from './customer-receipt';

export type ReceiptPrintingParts = ReceiptRunParts & Omit<CustomerReceiptParts, 'run' | 'printHosted'>;

/** Every way of printing a receipt, over one run and one queue. */
export function createReceiptPrinting(parts: ReceiptPrintingParts) {
  const run = createReceiptRun(parts);
  const hosted = createHostedReceipts({ run, templates: parts.templates });
  return {
    ...hosted,
    runConfiguredReceiptPrint: run,
    printCustomerReceipt: createCustomerReceipts({ ...parts, run, printHosted: hosted.printHostedCustomerReceipt }),
  };
}

export const {
  prepareHostedReceiptDocument,
  printCustomerReceipt,
  printHostedCustomerReceipt,
  printRenderedBridgeReceipt,
  printSampleCustomerReceipt,
  runConfiguredReceiptPrint,
} = createReceiptPrinting({
  queue: mobilePrintQueue,
  persistFailure: reportMobilePrinterFailurePersisted,
  openCashDrawer: printService.openCashDrawer,
  templates: printTemplates,
  ordersOnDevice,
  beginTrace: beginPrintRenderingTrace,
});
