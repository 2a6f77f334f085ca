import { asRecord, textOf, trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { formatLabelDate } from '../label-date';
import type { CannabisLabelContent, DateValue } from '../label.types';
import { sanitizeZplText } from '../zpl/fields';

type Product = CannabisRecord | null | undefined;

export const CANNABINOIDS = [
  ['THC', 'thc'],
  ['THCA', 'thcA'],
  ['CBD', 'cbd'],
  ['CBDA', 'cbdA'],
] as const;

export const valueOrBlank = textOf;
export const cannabisValue = sanitizeZplText;

/** Two to a line. */
export function cannabinoidLines(product: Product): string[] {
  const entries = CANNABINOIDS.filter(([, field]) => trimmedText(product?.[field])).map(
    ([name, field]) => `${name}: ${cannabisValue(product?.[field])}%`,
  );
  return [entries.slice(0, 2), entries.slice(2)].map((pair) => pair.join('  ')).filter(Boolean);
}

/** A weight without a unit is in grams. */
export function cannabisWeightValue(product: Product): string {
  const weight = cannabisValue(product?.weight).trim();
  return !weight || /(?:g|oz|lb)s?$/i.test(weight) ? weight : `${weight}g`;
}

export const cannabisLotValue = (product: Product): string =>
  cannabisValue(valueOrBlank(product?.barcodeId) || trimmedText(product?.lotNumber));

/** Empty without a number. */
export function cannabisLicenseText({ basicInfo }: CannabisLabelContent): string {
  const number = trimmedText(basicInfo?.licenseNumber);
  return number && `License: ${cannabisValue(number)}`;
}

/** The service stores a date as milliseconds, the regulator's is a text. */
export function dateValueOf(value: unknown): DateValue | undefined {
  return typeof value === 'string' || typeof value === 'number' || value instanceof Date ? value : undefined;
}

export const cannabisDate = (value: unknown): string => formatLabelDate(dateValueOf(value));

/** What the cannabis layouts print of a content. */
export function cannabisFields(content: CannabisLabelContent) {
  const product = asRecord(content.productCannabisModel);
  const license = cannabisLicenseText(content);
  return {
    product,
    name: cannabisValue(content.name),
    cannabinoids: cannabinoidLines(product),
    weight: cannabisWeightValue(product),
    lot: cannabisLotValue(product),
    manufacturer: cannabisValue(product.manufacturer),
    soldBy: cannabisValue(content.basicInfo?.restaurantName),
    /** One row, or none. */
    licenseRows: license ? [license] : [],
    harvest: cannabisDate(product.harvestDate),
    expiry: cannabisDate(product.expirationDate),
    barcodeId: cannabisValue(product.barcodeId),
    barcodeOrLot: cannabisValue(valueOrBlank(product.barcodeId) || product.lotNumber),
  };
}
