import { isRecord, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';

/** The value as trimmed text; undefined when nothing is left, so that `??` passes over a blank. */
export function cleanText(value: unknown): string | undefined {
  return trimmedText(value) || undefined;
}

/** The cannabis record when it was imported from the regulator's system, else null. */
export function asRldRecord(record: unknown): CannabisRecord | null {
  if (!isRecord(record)) return null;
  const imported =
    record.rldInventoryId != null ||
    [record.rldBarCode, record.rldProductType, record.rldRoomType].some((value) => cleanText(value));
  return imported ? record : null;
}

export function isRldCannabisRecord(record: unknown): boolean {
  return asRldRecord(record) !== null;
}

/** The unit of the package content: the `uom` of `withRldCannabisAliases`, without the cost of copying the record. */
export function cannabisContentUnit(record: CannabisRecord): string | undefined {
  const rld = asRldRecord(record);
  return cleanText(record.uom) ?? cleanText(rld?.rldPackageContentUnit) ?? cleanText(rld?.rldSaleUnit);
}

/**
 * The record with the regulator's values copied onto the generic fields that the rest of the app reads.
 * Package quantity and unit are the exception: the store may have corrected them, so its own values win.
 */
export function withRldCannabisAliases(record: CannabisRecord): CannabisRecord;
export function withRldCannabisAliases(record: CannabisRecord | null | undefined): CannabisRecord | null | undefined;
export function withRldCannabisAliases(record: CannabisRecord | null | undefined): CannabisRecord | null | undefined {
  const rld = asRldRecord(record);
  if (!rld) return record;

  const { thcA, cbd, cbdA, ...kept } = rld;
  return withoutAbsent({
    ...kept,
    barcodeId: cleanText(rld.rldBarCode) ?? rld.barcodeId,
    type: cleanText(rld.rldProductType) ?? rld.type,
    strain: cleanText(rld.rldStrainName) ?? rld.strain,
    medicalOnly: rld.rldMedicalOnly ?? rld.medicalOnly,
    remainingQuantity: rld.rldAvailableQuantity ?? rld.remainingQuantity,
    cannabisQuantity: rld.cannabisQuantity ?? rld.rldPackageContentQuantity,
    uom: cannabisContentUnit(rld),
    thc: rld.rldTotalThcPercent ?? rld.thc,
    expirationDate: cleanText(rld.rldExpirationDate) ?? rld.expirationDate,
    providerInventoryId: rld.rldInventoryId ?? rld.providerInventoryId,
  });
}

/** No caller in the app. */
export function rldProductBarcode(record: CannabisRecord | null | undefined): string | undefined {
  return cleanText(record?.rldBarCode) ?? cleanText(record?.barcodeId);
}

/** False for a blank, and for the "xx" that stands in a field nobody filled in. */
export function hasRldDisplayValue(value: unknown): boolean {
  return !/^[x\s]*$/i.test(trimmedText(value));
}
