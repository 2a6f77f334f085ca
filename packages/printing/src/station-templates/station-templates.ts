import { renderTemplateLabel } from '../templates/rendering/template-label';
import { renderTemplateOrderReceipt } from '../templates/rendering/template-receipt';
import { assertPrinterCompatible } from '../templates/snapshot-rules';
import type { PrintTemplates } from '../templates/template-port';
import { verifyPrintAsset } from '../templates/verification';
import { getNativeLabelTemplateProfile, getNativeReceiptTemplateProfile } from './printer-profiles';
import { resolveNativePrintTemplate } from './resolution';

/** For `printTemplates.install`. */
export const stationTemplates: PrintTemplates = {
  resolveNativePrintTemplate,
  getNativeReceiptTemplateProfile,
  renderTemplateOrderReceipt,
  getNativeLabelTemplateProfile,
  renderTemplateLabel,
  assertPrinterCompatible,
  verifyPrintAsset,
};
