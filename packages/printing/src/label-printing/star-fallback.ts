import { asRecord, textOf, trimmedText, withoutAbsent } from '@brivel/core/values';
import { cannabisWeightValue, dateValueOf } from '../labels/cannabis/field-texts';
import type { CannabisLabelContent } from '../labels/label.types';
import type { TcpPrinterConfig } from '../settings/printer.types';
import type { StarCannabisLabel } from '../star/star.types';

export const starTargetKey = ({ host, port }: TcpPrinterConfig): string => JSON.stringify(['star', host, port]);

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
