/** The licence activities that a location has declared. */
export type RldLicenseProfile = {
  declaredLicenseTypes?: string[];
  capabilities?: string[];
  licenseNumber?: string | null;
  jurisdiction?: string;
  verificationSource?: string | null;
  verifiedAt?: number | null;
  verificationStatus?: string;
};

/**
 * How far a store has come in connecting to the state's system. Times are epoch milliseconds.
 * Every member may be missing: the app makes up a short status of its own when the service can't be read.
 */
export type RldTransitionStatus = {
  storeId?: number | null;
  phase?: string;
  setupStatus?: string;
  effectiveProvider?: string;
  rldMode?: string;
  setupAvailable?: boolean;
  promptRequired?: boolean;
  biotrackAllowed?: boolean;
  biotrackAllowedUntil?: number | null;
  setupStartsAt?: number | null;
  canSelfConfigure?: boolean;
  rldEnvironment?: string | null;
  rldOrganizationId?: number | null;
  rldLocationId?: number | null;
  /** The only form of the token that the device ever holds. */
  maskedToken?: string | null;
  tokenExpiresAt?: number | null;
  connectionCheckedAt?: number | null;
  licenseProfile?: RldLicenseProfile | null;
  inventoryAvailability?: string | null;
  catalogMigrationStatus?: string | null;
  rldInventoryCount?: number;
  matchedInventoryCount?: number;
  ambiguousInventoryCount?: number;
  newInventoryCount?: number;
  biotrackOnlyCount?: number;
  actionRequired?: string | null;
  lastInventoryCheckAt?: number | null;
  nextInventoryCheckAt?: number | null;
  /** Sent back when activating, so that a stale screen cannot activate. */
  transitionVersion?: number;
  catalogMenuId?: number | null;
  checkoutBlocked?: boolean;
  cutoverStatus?: string | null;
};
