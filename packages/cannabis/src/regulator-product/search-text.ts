import { trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { asRldRecord } from './rld-record';

function marketWords(medicalOnly: unknown): string | null {
  if (medicalOnly === true) return 'medical medical only';
  return medicalOnly === false ? 'adult use recreational' : null;
}

function searchableValues(rld: CannabisRecord): unknown[] {
  return [
    rld.rldProductName,
    rld.rldProductType,
    rld.rldBarCode,
    rld.rldInventoryId,
    rld.rldStrainName,
    rld.rldRoomType,
    marketWords(rld.rldMedicalOnly),
    rld.rldAvailableQuantity,
    rld.rldSaleUnit,
    rld.rldPackageContentQuantity,
    rld.rldPackageContentUnit,
    rld.rldServingsPerPackage,
    rld.rldTotalThcPercent,
    rld.rldTotalThcMgPerGram,
    rld.rldTotalThcMgPerMl,
    rld.rldTotalThcMgPerPackage,
    rld.rldDelta9ThcPercent,
    rld.rldDelta9ThcMgPerGram,
    rld.rldDelta9ThcMgPerMl,
    rld.rldDelta9ThcMgPerPackage,
    rld.rldExpirationDate,
  ];
}

/** Everything a search may match of a regulator record, in lower case. */
export function rldProductSearchText(record: unknown, extraTexts: readonly unknown[] = []): string {
  const rld = asRldRecord(record);
  return [...(rld ? searchableValues(rld) : []), ...extraTexts]
    .map((value) => trimmedText(value).toLocaleLowerCase())
    .filter(Boolean)
    .join(' ');
}
