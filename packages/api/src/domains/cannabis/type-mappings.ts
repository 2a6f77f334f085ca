import { asRecord, numberOr, recordsIn, textOf } from '@brivel/core/values';

/** Which purchase limit one of the regulator's product types counts against in a store. */
export interface RldComplianceTypeMapping {
  readonly productType: string;
  readonly complianceCategory: string | null;
  /** "ADMIN", "BUILT_IN" or "UNMAPPED". */
  readonly mappingSource: string;
  readonly affectedInventoryCount: number;
}

export interface RldComplianceTypeMappingRequest {
  readonly productType: string;
  readonly complianceCategory: string;
}

/** The read and the write both answer with all of the store's mappings. */
export function readRldComplianceTypeMappings(reply: unknown): RldComplianceTypeMapping[] {
  return recordsIn(asRecord(reply).mappings).map((entry) => ({
    productType: textOf(entry.productType),
    complianceCategory: textOf(entry.complianceCategory) || null,
    mappingSource: textOf(entry.mappingSource),
    affectedInventoryCount: numberOr(entry.affectedInventoryCount, 0),
  }));
}
