/*
 * Sorts a product or ticket line into regulated cannabis, merchandise or unknown. It looks for
 * traces that only cannabis carries, on the record itself and in its attached cannabis records,
 * and weighs them against the stated label. Whatever can't be settled either way comes out as
 * UNKNOWN instead of passing for merchandise.
 */
import { isRecord } from '@brivel/core/values';
import type { CannabisClassification } from '@brivel/records';

/** A catalog product or a line of a ticket, as far as it tells whether it is cannabis. */
export interface CannabisClassifiable {
  /**
   * The fields are `unknown` because their values are examined one by one before they count,
   * whatever type they have.
   */
  id?: unknown;
  productId?: unknown;
  cannabisClassification?: unknown;
  complianceProfile?: unknown;
  exciseTaxable?: unknown;
  cannabisBarcodeId?: unknown;
  cannabisQuantityPerUnit?: unknown;
  cannabisComplianceRoute?: unknown;
  cannabisComplianceQuantity?: unknown;
  productCannabisModel?: unknown;
  productCannabis?: unknown;
}

/** Fields of a cannabis record that only cannabis has a value in. */
const EVIDENCE_KEYS = [
  'barcodeId',
  'barcodeid',
  'barcode_id',
  'barCode',
  'barcode',
  'rldBarCode',
  'rldInventoryId',
  'providerInventoryId',
  'type',
  'productType',
  'rldProductType',
  'strain',
  'lotNumber',
  'inventoryMarket',
  'market',
  'cannabisQuantity',
  'thc',
  'thcA',
  'cbd',
  'cbdA',
  'adultFlowerGrams',
  'adultConcentrateGrams',
  'adultEdibleThcMg',
  'immaturePlantCount',
  'medicalFlowerGrams',
  'medicalDerivedThcMg',
  'adultUnitPrice',
  'medicalUnitPrice',
  'thcMgPerPackageOverride',
  'thcOverrideInventoryId',
  'rldReportingHoldInventoryId',
  'rldReportingHoldReason',
  'metadataVersion',
  'complianceMetadataVersion',
  'rldRoomType',
  'rldProductName',
  'rldStrainName',
  'rldAvailableQuantity',
  'rldPackageContentQuantity',
  'rldPackageContentUnit',
  'rldServingsPerPackage',
  'rldSaleUnit',
  'rldTotalThcPercent',
  'rldTotalThcMgPerPackage',
  'rldTotalThcMgPerGram',
  'rldTotalThcMgPerMl',
  'rldDelta9ThcPercent',
  'rldDelta9ThcMgPerGram',
  'rldDelta9ThcMgPerMl',
  'rldDelta9ThcMgPerPackage',
  'rldExpirationDate',
  'complianceProfile',
  'compliance',
];

/** Flags that tell nothing while they are false. */
const EVIDENCE_FLAGS = ['rldQuantityMustBeWholeNumber', 'rldMedicalOnly', 'medicalOnly'];

/**
 * Zero and false count as present, so a THC value of 0 is still evidence. Strings of nothing but
 * spaces are not.
 */
function isPresent(value: unknown): boolean {
  return typeof value === 'string' ? value.trim() !== '' : value != null;
}

/**
 * Anything that isn't a record holds no evidence. The flags must be exactly `true`; a text such as
 * "true" doesn't count.
 */
function holdsEvidence(facts: unknown): boolean {
  if (!isRecord(facts)) return false;
  return EVIDENCE_KEYS.some((key) => isPresent(facts[key])) || EVIDENCE_FLAGS.some((flag) => facts[flag] === true);
}

/**
 * An attached cannabis record is no evidence by its mere existence. It has to hold a value in one
 * of the listed fields, so an empty object gives false here.
 */
export function hasRegulatedCannabisEvidence(record: CannabisClassifiable): boolean {
  return (
    record.complianceProfile != null ||
    record.exciseTaxable === true ||
    isPresent(record.cannabisBarcodeId) ||
    isPresent(record.cannabisQuantityPerUnit) ||
    isPresent(record.cannabisComplianceRoute) ||
    isPresent(record.cannabisComplianceQuantity) ||
    holdsEvidence(record.productCannabisModel) ||
    holdsEvidence(record.productCannabis)
  );
}

/** Evidence outranks the label, so that calling cannabis "merchandise" can't take it past the state's limits. */
export function cannabisProductClassification(record: CannabisClassifiable): CannabisClassification {
  const label = record.cannabisClassification;
  if (label === 'REGULATED' || hasRegulatedCannabisEvidence(record)) return 'REGULATED';
  if (label === 'MERCHANDISE') return 'MERCHANDISE';
  // A label that is neither of the two known ones is not ignored: the result is UNKNOWN, even for
  // a record without a product.
  if (label != null) return 'UNKNOWN';
  // Reached only without a label. An attached cannabis record then suffices, even an empty one;
  // with the label MERCHANDISE the same empty record would already have been returned as
  // merchandise.
  if (record.productCannabisModel != null || record.productCannabis != null) return 'REGULATED';

  // The test is for the key, not its value. A ticket line `{ id: 5, productId: null }` belongs to
  // no product and is merchandise, while a product `{ id: 5 }` is UNKNOWN. With `??` the line's
  // own id would be taken for a product's.
  const productId = 'productId' in record ? record.productId : record.id;
  return productId == null ? 'MERCHANDISE' : 'UNKNOWN';
}
