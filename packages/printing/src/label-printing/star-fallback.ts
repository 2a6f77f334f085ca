import { asRecord, textOf, trimmedText, withoutAbsent } from '@brivel/core/values';
import { cannabisWeightValue, dateValueOf } from '../labels/cannabis/field-texts';
import type { CannabisLabelContent } from '../labels/label.types';
import { loadReceiptNetworkModel, loadTcpConfig } from '../settings/single-printer';
import type { StarCannabisLabel } from '../star/star.types';

/** The receipt printer, when it is the one model that can stand in for a label printer. */
export async function loadStarFallback(): Promise<{ readonly host: string; readonly targetKey: string } | null> {
  const [model, tcp] = await Promise.all([loadReceiptNetworkModel(), loadTcpConfig()]);
  if (model !== 'mC-Print3' || !tcp) return null;
  return { host: tcp.host, targetKey: JSON.stringify(['star', tcp.host, tcp.port]) };
}

const optionalText = (value: unknown) => (value == null ? undefined : textOf(value));

export function starCannabisLabelOf({
  name,
  basicInfo,
  productCannabisModel,
}: CannabisLabelContent): StarCannabisLabel {
  const product = asRecord(productCannabisModel);
  const barcodeId = trimmedText(product.barcodeId);
  return withoutAbsent({
    name,
    barcodeId,
    lotNumber: barcodeId || trimmedText(product.lotNumber),
    weight: cannabisWeightValue(product),
    harvestDate: dateValueOf(product.harvestDate),
    expirationDate: dateValueOf(product.expirationDate),
    thc: optionalText(product.thc),
    thcA: optionalText(product.thcA),
    cbd: optionalText(product.cbd),
    cbdA: optionalText(product.cbdA),
    manufacturer: optionalText(product.manufacturer),
    soldBy: optionalText(basicInfo?.restaurantName),
    licenseNumber: optionalText(basicInfo?.licenseNumber),
  });
}
