import { withRldCannabisAliases } from '@brivel/cannabis';
import { numberOr, trimmedText, twoDigits } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CannabisRecord } from '@brivel/records';
import type { CannabisLabelPrintSettings } from '../label.types';

/** The trimmed text of a number above 0, else empty: "3.5g" is no amount. */
function amountText(value: unknown): string {
  const text = trimmedText(value);
  return numberOr(text, 0) > 0 ? text : '';
}

const gramsText = (amount: unknown, unit: unknown) =>
  /^(?:g|grams?)$/i.test(trimmedText(unit)) ? amountText(amount) : '';

function hasRegulatorIdentity(record: CannabisRecord): boolean {
  const texts = [record.rldBarCode, record.rldProductType, record.rldProductName, record.rldRoomType];
  return record.rldInventoryId != null || texts.some((text) => trimmedText(text) !== '');
}

export function resolveCannabisLabelWeight(record: CannabisRecord | null | undefined): string {
  if (!record) return '';
  // A regulator record's own quantity is the stock of the whole lot, not what one package holds.
  const measured = hasRegulatorIdentity(record)
    ? gramsText(record.rldPackageContentQuantity, record.rldPackageContentUnit)
    : gramsText(record.cannabisQuantity, record.uom);
  return amountText(record.defaultLabelWeight) || amountText(record.weight) || measured;
}

export function applyCannabisLabelWeightDefault(record: CannabisRecord): CannabisRecord {
  const weight = resolveCannabisLabelWeight(record);
  return weight && !amountText(record.weight) ? { ...record, weight } : record;
}

/** A field that the cashier emptied prints empty. */
export function applyCannabisLabelPrintSettings(
  record: CannabisRecord,
  settings?: CannabisLabelPrintSettings | null,
): CannabisRecord {
  if (!settings) return record;
  return { ...record, weight: trimmedText(settings.weight), manufacturer: trimmedText(settings.manufacturer) };
}

export interface DatedCannabisRecord {
  readonly cannabis: CannabisRecord;
  readonly generatedHarvestDate: boolean;
  readonly generatedExpirationDate: boolean;
}

/** The same day of the month, or the month's last where it has no such day. */
function monthsFrom(date: Date, months: number): string {
  const monthEnd = new Date(date.getFullYear(), date.getMonth() + months + 1, 0);
  const day = Math.min(date.getDate(), monthEnd.getDate());
  return `${monthEnd.getFullYear()}-${twoDigits(monthEnd.getMonth() + 1)}-${twoDigits(day)}`;
}

function withRegulatorValues(record: CannabisRecord): CannabisRecord {
  const barcodeId = trimmedText(record.rldBarCode);
  const expirationDate = typeof record.rldExpirationDate === 'string' ? record.rldExpirationDate.trim() : '';
  const thc = record.rldTotalThcPercent;
  if (!hasRegulatorIdentity(record) && !expirationDate && thc == null) return { ...record };

  // The regulator reports total THC alone; the catalog's other figures would contradict it.
  const { thcA: _thcA, cbd: _cbd, cbdA: _cbdA, ...kept } = record;
  return {
    ...kept,
    ...(barcodeId && { barcodeId }),
    ...(thc != null && { thc }),
    ...(expirationDate && { expirationDate }),
  };
}

/** A missing harvest date becomes a month before the print, and a missing expiry a year after it. */
export function applyCannabisLabelDateDefaults(
  record: CannabisRecord,
  printDate = new Date(device.clock.now()),
): DatedCannabisRecord {
  if (Number.isNaN(printDate.getTime())) throw new Error('A valid label print date is required.');
  const cannabis = withRegulatorValues(record);
  const generatedHarvestDate = trimmedText(cannabis.harvestDate) === '';
  const generatedExpirationDate = trimmedText(cannabis.expirationDate) === '';
  if (generatedHarvestDate) cannabis.harvestDate = monthsFrom(printDate, -1);
  if (generatedExpirationDate) cannabis.expirationDate = monthsFrom(printDate, 12);
  return { cannabis, generatedHarvestDate, generatedExpirationDate };
}

/** A cart line's record as its label prints it: the one order of these steps, for prints and previews alike. */
export function completeCannabisLabelRecord(
  record: CannabisRecord,
  settings?: CannabisLabelPrintSettings | null,
): DatedCannabisRecord {
  const weighed = applyCannabisLabelWeightDefault(withRldCannabisAliases(record));
  return applyCannabisLabelDateDefaults(applyCannabisLabelPrintSettings(weighed, settings));
}
