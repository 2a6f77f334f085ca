import { getActiveCashierSession, isLocalDemoActive } from '@brivel/core';
import {
  applyTenantCannabisLabelDefaults,
  assertCapturedPrinter,
  buildCannabisLabelJob,
  getLegacyTemplateLogoSlot,
  getNativeLabelTemplateProfile,
  getNativeReceiptTemplateProfile,
  labelPrintService,
  loadLabelStockProfile,
  loadStoredPrinters,
  pickDefaultZebraLabelPrinter,
  receiptSurroundings,
  renderTemplateLabel,
  renderTemplateOrderReceipt,
  runConfiguredReceiptPrint,
  sampleCannabisFields,
  templatePayload,
  type CannabisLabelContent,
  type LogoSlot,
  type PrintTemplateContext,
  type StoredPrinter,
} from '@brivel/printing';
import { buildReceiptFormattingContext, exampleCannabisOrderForPreview, formatReceiptString } from '@brivel/receipts';

const OTHER_PRINTER = 'Selected printer changed. Repeat capture and verification.';
const TEST_STORE = 'TEST STORE';

const TEST_LABEL: CannabisLabelContent = {
  businessType: 'cannabis',
  name: 'TEST ONLY · Sample cannabis',
  basicInfo: { restaurantName: TEST_STORE },
  productCannabisModel: { ...sampleCannabisFields(), barcodeId: '12345678901234', manufacturer: 'TEST CULTIVATOR' },
};

const defaultLabelPrinter = async () => pickDefaultZebraLabelPrinter(await loadStoredPrinters());

/** Null also where the printer belongs to another station. One set up on this device names none, and is this one's. */
export async function labelPrinterAt(stationId: number): Promise<StoredPrinter | null> {
  const printer = await defaultLabelPrinter();
  return Number(printer?.stationId ?? stationId) === stationId ? printer : null;
}

async function testLabels(context: PrintTemplateContext, checkSession: () => void): Promise<void> {
  const { snapshot } = context.revision;
  const { label } = snapshot;
  if (!label) throw new Error('Missing captured label settings.');
  const printer = await labelPrinterAt(context.setup.stationId);
  if (!printer) throw new Error('Connect the captured station’s label printer before testing.');

  for (const mode of label.modes) {
    const content = { ...TEST_LABEL, labelPrintType: mode === 'normal' ? undefined : mode };
    const job = { ...buildCannabisLabelJob(content, label.labelSize), stockProfile: await loadLabelStockProfile() };
    const live = await getNativeLabelTemplateProfile(
      applyTenantCannabisLabelDefaults(job, label.tenantCompatibility),
      printer,
    );
    assertCapturedPrinter(snapshot, live, OTHER_PRINTER);
    // A dry run: what can't be laid out fails here, before anyone is asked for a licence number.
    renderTemplateLabel(context, job, printer);

    checkSession();
    const { ok, error } = await labelPrintService.printTemplateTest(context, job);
    checkSession();
    if (!ok) throw new Error(error || 'Label test failed.');
  }
}

async function testReceipt(context: PrintTemplateContext, checkSession: () => void): Promise<void> {
  const { snapshot } = context.revision;
  assertCapturedPrinter(snapshot, await getNativeReceiptTemplateProfile(), OTHER_PRINTER);
  const order = exampleCannabisOrderForPreview();
  const receipt = buildReceiptFormattingContext(
    { restaurantName: TEST_STORE, businessType: 'cannabis' },
    { licenseNumber: 'TEST-LICENSE', receiptLayout: snapshot.receiptLayout, taxIncluded: false },
  );
  const rendered = renderTemplateOrderReceipt(context, order, receipt);
  if (rendered.kind === 'zpl') throw new Error('Invalid receipt payload.');

  checkSession();
  const { success, message } = await runConfiguredReceiptPrint({
    plainText: formatReceiptString(order, receipt, receiptSurroundings()),
    renderedPayload: templatePayload(rendered, 'escpos'),
    escOptions: { openDrawer: false },
    source: 'settings-test-receipt-print',
    isTestPrint: true,
  });
  checkSession();
  if (!success) throw new Error(message);
}

/** Prints a sample of everything that the revision can print, on the station's own printer. */
export async function printTemplateTest(context: PrintTemplateContext): Promise<void> {
  if (isLocalDemoActive()) throw new Error('Simulated printing cannot verify a protected template.');
  const session = getActiveCashierSession();
  if (session.stationId !== context.setup.stationId)
    throw new Error('Select this setup’s station on this device before testing.');
  if (!context.revision.profileHash) {
    throw new Error('This server must provide a printer profile fingerprint before tests can be approved.');
  }
  function checkSession(): void {
    if (getActiveCashierSession() !== session) throw new Error('Session changed. Repeat the test.');
  }
  await (context.setup.kind === 'LABEL' ? testLabels : testReceipt)(context, checkSession);
}

/** Where a branded label has its logo, which an uploaded one must take the place of. */
export async function getDraftLogoSlot(context: PrintTemplateContext): Promise<LogoSlot | null> {
  const { label } = context.revision.snapshot;
  if (!label) return null;
  const content = { ...TEST_LABEL, name: 'Logo placement preview', productCannabisModel: {} };
  return getLegacyTemplateLogoSlot(
    context,
    buildCannabisLabelJob(content, label.labelSize),
    await defaultLabelPrinter(),
  );
}
