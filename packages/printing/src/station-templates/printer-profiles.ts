import { getActiveCashierSession } from '@brivel/core';
import { lowerCased, textOf } from '@brivel/core/values';
import { layoutForPrinter } from '@brivel/receipts';
import { hostOf, portOf, zebraCloudTargetOf } from '../label-printing/printer-address';
import { loadLabelSize, loadLabelStockProfile } from '../label-settings';
import {
  applyTenantCannabisLabelDefaults,
  buildCannabisLabelJob,
  buildZplForPrinter,
  isLabelSize,
  type CannabisLabelContent,
  type LabelJob,
  type StoredPrinter,
} from '../labels';
import { labelSizeOf } from '../labels/stock/label-stock';
import { declaredSizeOf } from '../labels/zpl/declared-size';
import {
  loadConfiguredReceiptSettings,
  receiptSettingsForNativeTarget,
  transportConfig,
} from '../receipt-run/receipt-settings';
import type { NativePrinterTarget } from '../settings/printer.types';
import { printersForJob } from '../settings/printers-for-job';
import { loadPrinterPaperConfig } from '../settings/single-printer';
import { assertPrinterCompatible } from '../templates/snapshot-rules';
import type { PrintSnapshot, TemplatePrinterTarget } from '../templates/template.types';
import { chooseTransport, type ByteTarget } from '../transports/transport-choice';

/** Also for a finer printer, whose width and height then count its own dots: captured setups hold this figure. */
const PROFILE_DPI = 203;

const MEASURED_LABEL: CannabisLabelContent = {
  businessType: 'cannabis',
  name: 'TEST ONLY',
  basicInfo: { restaurantName: 'TEST STORE' },
  productCannabisModel: { barcodeId: 'TEST123456' },
};

function labelTarget(printer: StoredPrinter): unknown[] {
  const { connectionType, usbPrinter, vendorId, productId } = printer;
  const address = printer.address || textOf(printer.serialNumber);
  if (connectionType === 'usb')
    return ['usb', Number(usbPrinter?.vendorId ?? vendorId), Number(usbPrinter?.productId ?? productId)];
  if (connectionType === 'bluetooth') return ['bluetooth', lowerCased(address)];
  if (connectionType === 'zebra_sdk') return ['zebra-sdk', address];
  const cloud = zebraCloudTargetOf(printer);
  if (cloud) return ['zebra-cloud', lowerCased(cloud.tenant), [cloud.serialNumber].flat().sort()];
  return ['tcp', lowerCased(hostOf(printer)), portOf(printer)];
}

/** The measures are those of a cannabis label on the job's stock, with all that the builder does for this printer. */
export async function getNativeLabelTemplateProfile(
  job?: LabelJob,
  given?: StoredPrinter | null,
): Promise<TemplatePrinterTarget> {
  const printer = given ?? (await printersForJob('label')).printer;
  if (!printer) throw new Error('Select a label printer before capturing this setup.');
  const size = ((job && labelSizeOf(job)) || (await loadLabelSize()) || '2x3').replace(/\s/g, '');
  if (!isLabelSize(size)) throw new Error('Unsupported label stock.');

  const stockProfile = job?.stockProfile ?? (await loadLabelStockProfile());
  const measured = applyTenantCannabisLabelDefaults(
    { ...buildCannabisLabelJob(MEASURED_LABEL, size), stockProfile },
    getActiveCashierSession().tenantName,
  );
  const { width, length } = declaredSizeOf(buildZplForPrinter(measured, printer));
  if (!width || !length) throw new Error('Cannot determine the working label geometry.');
  return {
    profile: {
      protocol: 'zpl',
      dpi: PROFILE_DPI,
      widthDots: width,
      heightDots: length,
      supportsRaster: true,
      orientation: measured.stockProfile?.orientation ?? 'portrait',
    },
    targetKey: JSON.stringify(labelTarget(printer)),
  };
}

function receiptTarget(target: ByteTarget): unknown[] {
  switch (target.kind) {
    case 'usb':
      return ['usb', target.vendorId, target.productId];
    case 'bluetooth':
      return ['bluetooth', lowerCased(target.address)];
    case 'builtIn':
      return ['builtin', target.provider];
    case 'tcp':
      return ['tcp', lowerCased(target.host), target.port];
  }
}

/** Of the station's receipt printer, or of the network printer that the hosted register names. */
export async function getNativeReceiptTemplateProfile(
  named?: NativePrinterTarget | null,
): Promise<TemplatePrinterTarget> {
  const [saved, paper] = await Promise.all([loadConfiguredReceiptSettings(), loadPrinterPaperConfig()]);
  const settings = { ...saved, ...receiptSettingsForNativeTarget(named) };
  const { rawProtocol } = settings;
  const { target, selection } = chooseTransport(rawProtocol, transportConfig(settings));
  if (!target) throw new Error('Select a receipt printer before capturing this setup.');

  const mode = paper.paperWidthMode;
  const paperWidthMm = mode === '58mm' ? 58 : mode === '80mm' ? 80 : (paper.paperWidthMm ?? 80);
  return {
    profile: {
      protocol: rawProtocol,
      dpi: PROFILE_DPI,
      widthDots: paperWidthMm <= 58 ? 384 : 576,
      heightDots: 8000,
      paperWidthMm,
      paperWidthChars: layoutForPrinter(paper).paperWidthChars,
      supportsRaster: rawProtocol !== 'starline',
    },
    targetKey: JSON.stringify(receiptTarget(target)),
    starSdk: selection.kind === 'star-io10-lan',
  };
}

export const readStationPrinter = (kind: string): Promise<TemplatePrinterTarget> =>
  kind === 'LABEL' ? getNativeLabelTemplateProfile() : getNativeReceiptTemplateProfile();

/** A revision prints only on the printer that it was approved on, reached the same way. */
export function assertCapturedPrinter(
  snapshot: PrintSnapshot,
  printer: TemplatePrinterTarget,
  ifElsewhere: string,
): void {
  assertPrinterCompatible(snapshot, printer.profile);
  if (snapshot.transport?.targetKey !== printer.targetKey) throw new Error(ifElsewhere);
}
