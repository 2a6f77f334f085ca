import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  adminOrderToReceiptPayload,
  CANNABIS_RETAIL_LICENSE_REQUIRED_MESSAGE,
  cannabisReceiptNeedsRetailLicense,
  formatReceiptString,
  shouldSkipDrawerKick,
  shouldSkipReceiptPrint,
} from '@brivel/receipts';
import { requestCannabisReceiptLicense } from '@brivel/regulator';
import { loadOrderToPrint, type OrdersOnDevice } from '../orders/orders-on-device';
import type { HostedReceipts } from '../hosted-receipts/hosted-receipts';
import { customerReceiptQueueEntry, customerReceiptResult } from '../receipt-run/customer-run';
import { queueDueReceipt, type DueReceiptQueue } from '../receipt-run/due-receipt';
import { loadConfiguredReceiptSettings, receiptSettingsForNativeTarget } from '../receipt-run/receipt-settings';
import type { CustomerReceiptPrintResult, ReceiptQueueEntry, RunReceiptPrint } from '../receipt-run/run.types';
import type { BeginPrintRenderingTrace } from '../render-trace/render-trace';
import { LICENSE_UNREADABLE } from '../server-config/cannabis-settings';
import { loadPrintedLayout } from '../server-config/receipt-layout';
import type { PrintService } from '../service/print-service';
import { loadOpenDrawerOnCash } from '../settings/switches';
import { describeNativePrintFailure } from '../star/star-errors';
import type { PrintTemplates } from '../templates/template-port';
import { orderWithActiveCashierFallback } from './cashier-name';
import { mobileDeliveryReceiptOwnerGuard, mobileOrderWithDeliveryReceipt } from './delivery-breakdown';
import { createOwnerMarks, type OrderMarks } from './once-per-order';
import { loadReceiptSession, receiptContext, receiptSurroundings, templatePayload } from './receipt-paper';
import type { CustomerReceiptPrintRequest } from './request.types';
import { loadCannabisReceiptSession } from './tax-options';

export interface CustomerReceiptParts {
  readonly run: RunReceiptPrint;
  readonly queue: DueReceiptQueue;
  readonly printHosted: HostedReceipts['printHostedCustomerReceipt'];
  readonly openCashDrawer: PrintService['openCashDrawer'];
  readonly templates: PrintTemplates;
  readonly ordersOnDevice: OrdersOnDevice;
  readonly beginTrace: BeginPrintRenderingTrace;
}

/** Never rejects: a failure is a result that names the step at which it happened. */
export type PrintCustomerReceipt = (request: CustomerReceiptPrintRequest) => Promise<CustomerReceiptPrintResult>;

interface Attempt {
  readonly request: CustomerReceiptPrintRequest;
  readonly marks: OrderMarks;
  /** Staff read the step's name to support, so the names stay as they are. */
  readonly step: (name: string) => void;
}

export function createCustomerReceipts(parts: CustomerReceiptParts): PrintCustomerReceipt {
  const { templates } = parts;
  const marksFor = createOwnerMarks();

  /** The drawer's message when it was due and stayed shut. */
  async function openDrawerOnce({ request, marks, step }: Attempt): Promise<string | undefined> {
    const { orderId, openDrawer, printerTarget } = request;
    if (!openDrawer || shouldSkipDrawerKick(orderId)) return undefined;
    step('loadOpenDrawerOnCash');
    if (!printerTarget && !(await loadOpenDrawerOnCash())) return undefined;
    marks.assertSameOwner();
    const { success, message } = await parts.openCashDrawer(undefined, printerTarget);
    if (!success) return message;
    marks.markDrawerOpened();
    return undefined;
  }

  async function printFromOrder(attempt: Attempt, queue: ReceiptQueueEntry): Promise<CustomerReceiptPrintResult> {
    const { request, step } = attempt;
    const { orderId, snapshot, printerTarget } = request;
    const forceReprint = request.forceReprint === true;

    // The customer is waiting for the change, whatever may yet hold the receipt back.
    const drawerFailure = await openDrawerOnce(attempt);

    step('ordersRepository.getAdminOrder');
    const loaded = request.receiptOrder
      ? asRecord(request.receiptOrder)
      : await loadOrderToPrint(orderId, parts.ordersOnDevice);
    const checkDeliveryOwner = mobileDeliveryReceiptOwnerGuard(loaded);
    const checkOwner = () => {
      checkDeliveryOwner();
      attempt.marks.assertSameOwner();
    };
    step('deliveryPaymentBreakdown');
    const withBreakdown = orderId > 0 ? await mobileOrderWithDeliveryReceipt(loaded) : loaded;
    step('adminOrderToReceiptPayload');
    const normalized = adminOrderToReceiptPayload(withBreakdown);
    step('orderWithActiveCashierFallback');
    const order = orderWithActiveCashierFallback(normalized);

    step('loadPrinterRawProtocol/loadPrinterPaperConfig');
    const protocol = printerTarget?.rawProtocol ?? (await loadConfiguredReceiptSettings()).rawProtocol;
    step('layoutForPrinter');
    const receiptLayout = await loadPrintedLayout();

    step('loadCannabisReceiptSession');
    const cannabis = await loadCannabisReceiptSession(snapshot);
    step('cannabisReceiptNeedsRetailLicense');
    if (cannabisReceiptNeedsRetailLicense(snapshot.businessType, cannabis.dedicatedRetailLicenseNumber)) {
      if (cannabis.isUnread) return { success: false, message: LICENSE_UNREADABLE };
      requestCannabisReceiptLicense(snapshot.storeContext?.id ?? null);
      return { success: false, message: CANNABIS_RETAIL_LICENSE_REQUIRED_MESSAGE };
    }

    step('loadReceiptSession');
    const options = await loadReceiptSession(request, order);
    step('buildReceiptFormattingContext');
    const context = receiptContext(request, { ...options, ...cannabis, receiptLayout });

    step('resolveProtectedReceiptTemplate');
    const readPrinter = () => templates.getNativeReceiptTemplateProfile(printerTarget);
    const template = await templates.resolveNativePrintTemplate('RECEIPT', readPrinter);
    const rendered =
      template && templatePayload(templates.renderTemplateOrderReceipt(template, order, context), protocol);
    step('formatReceiptString');
    const plainText = formatReceiptString(order, context, receiptSurroundings());
    checkOwner();

    step('runConfiguredReceiptPrint');
    const result = await parts.run({
      plainText,
      renderedPayload: rendered ?? undefined,
      assertCurrentScope: checkOwner,
      escOptions: { openDrawer: false, protocol, qrCodeData: options.receiptPayUrl },
      source: request.source ?? (orderId < 0 ? 'offline-auto-print' : 'native-post-checkout-print'),
      isTestPrint: false,
      orderId,
      forceReprint,
      openDrawer: false,
      diagnosticId: request.diagnosticId,
      settingsOverrides: receiptSettingsForNativeTarget(printerTarget),
      printerName: 'Brivel Receipt',
      queue,
    });
    if (!result.success) return customerReceiptResult(result);

    step('markReceiptPrintedSuccess');
    if (!forceReprint) attempt.marks.markPrinted();
    return drawerFailure === undefined
      ? customerReceiptResult(result)
      : { success: false, message: `Receipt printed. Cash drawer command failed: ${drawerFailure}` };
  }

  async function print(attempt: Attempt): Promise<CustomerReceiptPrintResult> {
    const { orderId, forceReprint, openDrawer, rendered, printerTarget, diagnosticId, receiptOrder } = attempt.request;
    if (!forceReprint && shouldSkipReceiptPrint(orderId)) {
      return { success: true, message: 'Receipt already printed for this order in session.' };
    }
    if (!rendered) {
      const entry = {
        ...customerReceiptQueueEntry(orderId, forceReprint ? device.clock.now() : undefined),
        printerName: 'Receipt printer',
        // A caller's own order may be one check of the stored one, and each guest gets theirs.
        isOrderReceipt: !receiptOrder,
      };
      const forget = await queueDueReceipt(parts.queue, entry, receiptSettingsForNativeTarget(printerTarget));
      return printFromOrder(attempt, entry).finally(forget);
    }

    if (openDrawer) throw new Error('Open the drawer separately from a hosted receipt.');
    const result = await parts.printHosted({ rendered, printerTarget, orderId, forceReprint, diagnosticId });
    if (result.success && !forceReprint) attempt.marks.markPrinted();
    return result;
  }

  return async (request) => {
    const { diagnosticId, rendered } = request;
    // A request with an id comes from the hosted register, whose bridge has traced it.
    const traced = { kind: 'customer_receipt', rendered, webBuildId: 'bundled-native' };
    const record = diagnosticId ? null : parts.beginTrace(traced, `native-receipt-${device.clock.now()}`);
    let currentStep = 'shouldSkipReceiptPrint';
    try {
      const result = await print({ request, marks: marksFor(request.orderId), step: (name) => (currentStep = name) });
      record?.(result.success);
      return result;
    } catch (error) {
      record?.(false);
      const printDiagnostic = describeNativePrintFailure(error, currentStep, diagnosticId);
      return {
        success: false,
        message: `Receipt failed at ${currentStep}: ${printDiagnostic.message}`,
        printDiagnostic,
      };
    }
  };
}
