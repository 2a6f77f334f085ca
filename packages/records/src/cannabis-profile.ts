export type CannabisClassification = 'REGULATED' | 'MERCHANDISE' | 'UNKNOWN';

/** Who may buy a package. DUAL stock sells in both modes. */
export type CannabisInventoryMarket = 'MEDICAL' | 'ADULT_USE' | 'DUAL';

/**
 * A product's cannabis facts: regulator identity, package content, potency and stock. The service and the regulator
 * spell and type these fields in several ways, so each reader checks what it takes.
 */
export type CannabisRecord = Record<string, unknown>;

/** What one sale unit of a line uses of each state purchase limit. */
export interface CannabisComplianceProfile {
  /** The regulator's id of the package or lot, or a local substitute. */
  providerInventoryId: string;
  inventoryMarket: CannabisInventoryMarket;
  /** Where these facts come from: "RLD:…" for the state system, "catalog:…" when derived from the catalog. */
  metadataVersion: string;
  adultFlowerGrams: number;
  adultConcentrateGrams: number;
  adultEdibleThcMg: number;
  immaturePlantCount: number;
  medicalFlowerGrams: number;
  medicalDerivedThcMg: number;
  /** Only on a profile that the service supplies. */
  adultUnitPrice?: number | null;
  medicalUnitPrice?: number | null;
}
