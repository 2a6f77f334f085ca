import { rldProductName } from '@brivel/cannabis';
import { textOf } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { cannabisDate, cannabisWeightValue } from '../../labels/cannabis/field-texts';
import { CANNABIS_COMPLIANCE_LINES } from '../../labels/compliance-lines';
import { applyCannabisLabelDateDefaults, applyCannabisLabelWeightDefault } from '../../labels/jobs/cannabis-defaults';
import { isCannabisLabelJob } from '../../labels/label-kind';
import type { CannabisLabelContent, LabelJob } from '../../labels/label.types';
import { clearanceDots } from '../../labels/stock/label-stock';
import { createFittedLabelLayout } from '../../labels/template-era/fitted-layouts';
import { graphicField } from '../../labels/zpl/bitmap';
import { beforeEnd, boxField } from '../../labels/zpl/fields';
import { DEFAULT_BLOCK_FONT, MAX_BLOCK_CHARACTERS } from '../snapshot-rules';
import type { PrintSnapshot, PrintTemplateBlock } from '../template.types';
import { resizePrintRaster, type PlacedLogo } from './raster';

/** By the names that blocks bind. */
export type FieldValues = Readonly<Record<string, unknown>>;

/** The largest QR code is 177 modules wide, with four blank ones on either side. */
const QR_MODULES = 185;

// oxlint-disable-next-line no-control-regex
const sanitized = (value: unknown) => textOf(value).replace(/[\u0000-\u001f\u007f^~\\]/g, ' ');

/** A stored date is milliseconds. What is no date stays as it was typed. */
const dateText = (value: unknown) => sanitized(cannabisDate(value) || value);

function labelValues({ name, basicInfo }: CannabisLabelContent, record: CannabisRecord) {
  return {
    productName: sanitized(rldProductName(record, name)),
    barcode: sanitized(record.rldBarCode || record.barcodeId),
    thc: sanitized(record.rldTotalThcPercent ?? record.thc),
    thca: sanitized(record.thcA),
    cbd: sanitized(record.cbd),
    cbda: sanitized(record.cbdA),
    weight: sanitized(record.weight),
    manufacturer: sanitized(record.manufacturer),
    lotNumber: sanitized(record.lotNumber),
    harvestDate: dateText(record.harvestDate),
    expirationDate: dateText(record.rldExpirationDate || record.expirationDate),
    seller: sanitized(basicInfo?.restaurantName),
    retailLicense: sanitized(basicInfo?.licenseNumber),
  };
}

function requiredTexts(values: ReturnType<typeof labelValues>, record: CannabisRecord): string[] {
  return [
    values.productName,
    `THC ${values.thc}% THCA ${values.thca}% CBD ${values.cbd}% CBDA ${values.cbda}%`,
    `Weight ${cannabisWeightValue(record)}`,
    `Manufacturer: ${values.manufacturer}`,
    `Lot: ${values.lotNumber || values.barcode}`,
    `Harvest: ${values.harvestDate} Exp: ${values.expirationDate}`,
    `Seller: ${values.seller}`,
    ...(values.retailLicense ? [`License: ${values.retailLicense}`] : []),
    ...CANNABIS_COMPLIANCE_LINES.map(({ text }) => text),
  ];
}

function blockField({ type, x, y, width, height, field, text, fontSize }: PrintTemplateBlock, values: FieldValues) {
  const value = sanitized(field ? values[field] : text);
  if (type === 'separator') return boxField(x, y, width, 2, 2);
  if (type === 'qr') {
    const magnification = Math.min(8, Math.floor(Math.min(width, height) / QR_MODULES));
    if (magnification < 1 || value.length > MAX_BLOCK_CHARACTERS) {
      throw new Error('QR block must allow the maximum encoded symbol plus quiet zone');
    }
    return `^FO${x + 4 * magnification},${y + 4 * magnification}^BQN,2,${magnification}^FDLA,${value}^FS`;
  }
  if (type === 'barcode') {
    if ((value.length + 3) * 11 + 20 > width) throw new Error('Barcode does not fit its block');
    const bars = Math.max(20, height - 18);
    return `^FO${x},${y}^BY1,2,${bars}^BCN,${bars},N,N,N^FD${value}^FS`;
  }
  const font = fontSize || DEFAULT_BLOCK_FONT;
  const lines = Math.floor(height / (font + 2));
  if (value.length * font > width * lines) throw new Error('Text does not fit its block');
  return `^FO${x},${y}^A0N,${font},${font}^FB${width},${lines},0,L,0^FD${value}^FS`;
}

function logoField({ asset, x, y, width, height }: PlacedLogo): string {
  const raster = resizePrintRaster(asset, width, height);
  return graphicField(x, y, { ...raster, hex: raster.hex.toLowerCase() });
}

/** The decorations on top, and below the lowest of them everything that the law asks for. */
export function structuredLabelZpl(
  snapshot: PrintSnapshot,
  job: LabelJob,
  logo: PlacedLogo | null,
  extra: FieldValues,
) {
  const { profile, label } = snapshot;
  const blocks = snapshot.blocks ?? [];
  if (!isCannabisLabelJob(job)) throw new Error('Structured cannabis labels require cannabis data');
  if (profile.dpi !== 203) throw new Error('Structured labels currently require 203 DPI');
  if (clearanceDots(label?.stockProfile) !== 0) {
    throw new Error('Custom decorations require blank stock; protected preprinted art cannot be overwritten');
  }

  // The weight of the job comes first: it may have been typed for this print, and the product's own differ.
  const weighed = applyCannabisLabelWeightDefault(job.content.productCannabisModel ?? {});
  const { cannabis: record } = applyCannabisLabelDateDefaults(weighed);
  const values = labelValues(job.content, record);
  const decoratedTo = Math.max(0, ...[...blocks, ...(logo ? [logo] : [])].map(({ y, height }) => y + height));
  const required = createFittedLabelLayout({
    width: profile.widthDots,
    length: profile.heightDots,
    y: Math.max(20, decoratedTo + 12),
    bottomMargin: 20,
    sections: requiredTexts(values, record).map((text) => ({ text, font: 20, minimum: 12, gap: 3 })),
    barcode: values.barcode,
  });
  const overlay = blocks.map((block) => blockField(block, { ...extra, ...values })).join('');
  return beforeEnd(required, overlay + (logo ? logoField(logo) : ''));
}
