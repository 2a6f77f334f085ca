import type { CannabisSaleMode } from '@brivel/records';
import type { CannabisClassifiable } from '../profile/classification';
import type { CannabisProfileSource } from '../profile/compliance-profile';

export type CannabisPurchaseLine = CannabisClassifiable &
  CannabisProfileSource & {
    name: string;
    /** In the product's sale units. */
    qty: number;
    adultUseUnitPrice?: number | null;
    medicalUnitPrice?: number | null;
  };

export type CannabisPatientProvider = 'BIOTRACK' | 'DAV2I' | 'UNKNOWN';

/** What the register knows of a medical patient. */
export interface CannabisPatientFacts {
  /** The facts were read while the device was online. */
  online: boolean;
  valid: boolean;
  /** The card's expiry as ISO 8601 text. */
  expiresAt?: string | null;
  /** The balance comes from the state's own system. */
  authoritative: boolean;
  provider: CannabisPatientProvider;
  /** Medical units of the last 90 days. */
  usedUnits?: number | null;
  remainingUnits?: number | null;
  /** A plant limit below the state's. */
  narrowerPlantEntitlement?: number | null;
}

export interface CannabisPurchaseContext {
  mode: CannabisSaleMode;
  /** Deferred: the device sells offline and the service validates later. Online unless given. */
  validationMode?: 'ONLINE' | 'OFFLINE_DEFERRED';
  customerAgeYears: number | null;
  patient?: CannabisPatientFacts | null;
  /** Units that other offline sales on this device have taken from the same balance. */
  localReservedMedicalUnits?: number;
  now?: number;
}

/** An amount for each state limit, in natural units. */
export interface CannabisBucketAmounts {
  adultFlowerGrams: number;
  adultConcentrateGrams: number;
  adultEdibleThcMg: number;
  immaturePlantCount: number;
  medicalUnits: number;
}

export type CannabisViolationCode =
  | 'UNKNOWN_CANNABIS_CLASSIFICATION'
  | 'INVALID_QUANTITY'
  | 'MISSING_COMPLIANCE_METADATA'
  | 'INVALID_COMPLIANCE_METADATA'
  | 'INVENTORY_MARKET_MISMATCH'
  | 'MISSING_MODE_PRICE'
  | 'IMMATURE_PLANT_LIMIT_EXCEEDED'
  | 'AGE_RESTRICTED'
  | 'ADULT_FLOWER_LIMIT_EXCEEDED'
  | 'ADULT_CONCENTRATE_LIMIT_EXCEEDED'
  | 'ADULT_EDIBLE_LIMIT_EXCEEDED'
  | 'MEDICAL_CARD_INVALID'
  | 'MEDICAL_BALANCE_UNAVAILABLE'
  | 'MEDICAL_ALLOTMENT_EXCEEDED';

export interface CannabisPurchaseViolation {
  code: CannabisViolationCode;
  message: string;
  /** Present when one line is at fault. */
  lineNames?: string[];
}

export interface CannabisLimitWarning {
  bucket: keyof CannabisBucketAmounts;
  percentUsed: number;
  message: string;
}

export interface CannabisMedicalBalance {
  authoritative: boolean;
  provider: CannabisPatientProvider;
  /** Medical units left before and after this cart; null when not known. */
  beforeUnits: number | null;
  projectedUnits: number | null;
}

/** Whether a medical cart could be sold as adult use instead. */
export type CannabisAdultFallback = { eligible: true; reason?: undefined } | { eligible: false; reason: string };

export interface CannabisPurchaseEvaluation {
  /** True exactly when there is no violation. */
  allowed: boolean;
  mode: CannabisSaleMode;
  totals: CannabisBucketAmounts;
  limits: CannabisBucketAmounts;
  remaining: CannabisBucketAmounts;
  /** Null in adult use, as is `fallback`. */
  medicalBalance: CannabisMedicalBalance | null;
  warnings: CannabisLimitWarning[];
  violations: CannabisPurchaseViolation[];
  fallback: CannabisAdultFallback | null;
}
