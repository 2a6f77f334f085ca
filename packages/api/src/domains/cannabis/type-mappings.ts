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

/** The read and the write both answer with all of the store's mappings. Null for a reply that holds no list. */
export function readRldComplianceTypeMappings(reply: unknown): RldComplianceTypeMapping[] | null {
  const { mappings } = asRecord(reply);
  if (!Array.isArray(mappings)) return null;
  return recordsIn(mappings).map((entry) => ({
    productType: textOf(entry.productType),
    complianceCategory: textOf(entry.complianceCategory) || null,
    mappingSource: textOf(entry.mappingSource),
    affectedInventoryCount: numberOr(entry.affectedInventoryCount, 0),
  }));
}
