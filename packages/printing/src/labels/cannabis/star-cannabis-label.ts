import { asRecord, textOf, trimmedText } from '@brivel/core/values';
import { CANNABIS_COMPLIANCE_LINES } from '../compliance-lines';
import type { CannabisLabelContent } from '../label.types';
import type { StarLabelDocument } from '../star-label-document';
import { CANNABINOIDS, cannabisDate, cannabisWeightValue } from './field-texts';

const asLines = (lines: readonly string[]) => `${lines.filter(Boolean).join('\n')}\n`;

/**
 * No caller in the app, which builds its Star labels in the `star` folder. Not checked here: without any barcode, the
 * document is refused when it is printed.
 */
export function buildStarLabelDocument(content: CannabisLabelContent): StarLabelDocument {
  const product = asRecord(content.productCannabisModel);
  const cannabinoids = CANNABINOIDS.filter(([, field]) => textOf(product[field])).map(
    ([name, field]) => `${name} ${textOf(product[field])}%`,
  );
  const details = [
    cannabinoids.join('  '),
    `Net Weight: ${cannabisWeightValue(product)}`,
    `Lot: ${textOf(product.barcodeId) || textOf(product.lotNumber)}`,
    `Manufacturer: ${textOf(product.manufacturer)}`,
    `Sold By: ${textOf(content.basicInfo?.restaurantName)}`,
    `License: ${textOf(content.basicInfo?.licenseNumber)}`,
    `Harvest: ${cannabisDate(product.harvestDate)}  Exp: ${cannabisDate(product.expirationDate)}`,
  ];
  return {
    operations: [
      { type: 'align', value: 'center' },
      { type: 'bold', value: true },
      { type: 'text', value: `${content.name}\n` },
      { type: 'bold', value: false },
      { type: 'align', value: 'left' },
      { type: 'text', value: asLines(details) },
      { type: 'feed', lines: 1 },
      { type: 'align', value: 'center' },
      {
        type: 'barcode',
        value: trimmedText(product.rldBarCode) || trimmedText(product.barcodeId),
        height: 12,
        dots: 2,
      },
      { type: 'feed', lines: 1 },
      { type: 'align', value: 'left' },
      { type: 'text', value: asLines(CANNABIS_COMPLIANCE_LINES.map(({ text }) => text)) },
      { type: 'feed', lines: 2 },
      { type: 'cut' },
    ],
  };
}
