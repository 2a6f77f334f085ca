import { CANNABIS_COMPLIANCE_LINES } from '../compliance-lines';
import type { CannabisLabelContent, CannabisLabelJob } from '../label.types';
import type { FittedLabelLayoutInput, FittedLabelSection } from '../zpl/fitted-layout';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { cannabisDate, cannabisFields, cannabisValue } from './field-texts';
import { fittedWithSymbol, symbolCornerOf } from './symbol-slot';
import { uprightUniversalSymbolSlot } from './universal-symbol';

/** The three stickers without their symbols. */
export function stickerLayouts(content: CannabisLabelContent, width: number, length: number): FittedLabelLayoutInput[] {
  const { product, name, cannabinoids, weight, lot, manufacturer, soldBy, licenseRows, harvest } =
    cannabisFields(content);
  const scale = labelTextScale(content.labelTextSize);
  const rows = (base: number, ...texts: string[]) =>
    texts.map((text) => ({ text, font: scaledFont(base, scale, 11, 24), minimum: 11, gap: 1 }));
  const sticker = (sections: FittedLabelSection[], barcode = '') => ({
    width,
    length,
    x: 10,
    bodyWidth: width - 20,
    sections,
    barcode,
  });
  const warnings = CANNABIS_COMPLIANCE_LINES.map(({ text }) => text);
  const expiry = cannabisDate(product.expirationDate ?? product.rldExpirationDate);

  return [
    sticker(
      [
        ...rows(17, `1/3 ${name}`),
        ...rows(14, `Net Weight: ${weight}`, `Lot: ${lot}`, `Manufacturer: ${manufacturer}`, `Sold By: ${soldBy}`),
        ...licenseRows.map((text) => ({ text, font: 10, minimum: 9, gap: 1 })),
      ],
      cannabisValue(product.rldBarCode ?? product.barcodeId),
    ),
    sticker([
      ...rows(15, '2/3 Potency & dates'),
      ...rows(14, ...cannabinoids, `Harvest: ${harvest}  Exp: ${expiry}`),
      ...rows(13, ...warnings.slice(0, 4)),
    ]),
    sticker([...rows(15, '3/3 Warnings'), ...rows(13, ...warnings.slice(4))]),
  ];
}

/** 2x1 stock can't hold the warnings, so its compliance label is three stickers. */
export function createSmallCannabisLabelSet(job: CannabisLabelJob, width = 406, length = 203): string {
  const corner = symbolCornerOf(job);
  const slot = corner && uprightUniversalSymbolSlot({ corner, width, length, margin: 8 });
  return stickerLayouts(job.content, width, length)
    .map((layout) => fittedWithSymbol(layout, slot))
    .join('\n');
}
