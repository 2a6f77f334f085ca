import { device } from '@brivel/device';
import {
  buildReceiptFormattingContext,
  type AdminOrderPayload,
  type PrinterProtocol,
  type ReceiptContextOptions,
  type ReceiptFormattingContext,
  type ReceiptSurroundings,
} from '@brivel/receipts';
import type { RenderedReceiptPayload } from '../receipt-run/run.types';
import type { RenderedPrintTemplate } from '../templates/template.types';
import type { CustomerReceiptPrintRequest, ReceiptStoreSnapshot } from './request.types';
import { loadReceiptPayUrl, loadRestaurantOptions } from './restaurant-options';
import { loadTaxOptions } from './tax-options';

/** The options of every business but a dispensary's own. */
export async function loadReceiptSession(
  { snapshot, receiptOrder }: CustomerReceiptPrintRequest,
  order: AdminOrderPayload,
): Promise<ReceiptContextOptions> {
  // Together, since the customer is waiting: one after another, seven slow answers are seven waits.
  const [taxes, restaurant] = await Promise.all([loadTaxOptions(snapshot), loadRestaurantOptions(snapshot)]);
  const options = { ...taxes, ...restaurant };
  // The link asks for the whole stored order, and a supplied one may be just one check of it.
  const wantsLink = options.payFromQrOnUnpaidReceiptEnabled && !receiptOrder;
  return { ...options, receiptPayUrl: wantsLink ? await loadReceiptPayUrl(order) : undefined };
}

function snapshotToBootstrap({ restaurantName, businessType, dirazeruDivudUrl, storeContext }: ReceiptStoreSnapshot) {
  const store = storeContext ? { address: storeContext.address, name: storeContext.name } : null;
  return { restaurantName, businessType, dirazeruDivudUrl, storeContext: store };
}

export function receiptContext(
  { snapshot, receiptOrder }: CustomerReceiptPrintRequest,
  options: ReceiptContextOptions,
): ReceiptFormattingContext {
  return buildReceiptFormattingContext(snapshotToBootstrap(snapshot), {
    ...options,
    preserveStoredTaxOnUnpaidReceipt: Boolean(receiptOrder),
    customerAccountSetupUrl: snapshot.customerAccountSetupUrl,
  });
}

export function receiptSurroundings(): ReceiptSurroundings {
  return {
    now: device.clock.now(),
    timeZone: device.timeZone(),
    logError: (message, details) => device.log.error(message, details),
  };
}

export function templatePayload(rendered: RenderedPrintTemplate, protocol: PrinterProtocol): RenderedReceiptPayload {
  const { provenance } = rendered;
  if (rendered.kind === 'zpl') throw new Error('Receipt template produced label content.');
  return rendered.kind === 'bytes'
    ? { protocol: rendered.protocol, bytes: rendered.bytes, provenance }
    : { protocol, html: rendered.html, provenance };
}
