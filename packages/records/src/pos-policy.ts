/** What the service has resolved for one store and device: the device overrides the store, the store the tenant. */
export type PosPolicy = {
  storeId?: number | null;
  deviceId?: string | null;
  role: string;
  capabilities: {
    administerPos: boolean;
    manageCatalog: boolean;
    approveOverrides: boolean;
    operateRegister: boolean;
  };
  features: {
    productTags: boolean;
    bundlesV2: boolean;
    inventoryRelease: boolean;
    customerProfileEnhancements: boolean;
    discountAuthorization: boolean;
    inventoryAlerts: boolean;
    loungeMembership: boolean;
  };
  userPrivileges: {
    discountsWithoutManagerPin: boolean;
    priceUpdatesWithoutManagerPin: boolean;
  };
  security: {
    perSalePin: boolean;
    postSaleReauth: boolean;
    postSaleReauthDelaySeconds: number;
    requireOpeningTillCount?: boolean;
  };
  militaryDiscount: {
    enabled: boolean;
    combinationRule: string;
    allowedRatesBps: number[];
    maximumRateBps: number;
  };
};

/** The service's answer to a discount that a cashier asks for. Amounts are cents, rates basis points. */
export type DiscountQuote = {
  discountType: string;
  subtotalCents: number;
  appliedRateBps?: number | null;
  discountCents: number;
  requiresManagerOverride: boolean;
  discountFingerprint?: string | null;
  authorizationId?: number | null;
  authorizationToken?: string | null;
  /** Epoch milliseconds. */
  authorizationExpiresAt?: number | null;
  appliedSource?: string | null;
  actorMaxRateBps?: number | null;
  actorMaxFixedCents?: number | null;
  combinationRule?: string | null;
};

export type ManagerOverrideApproval = { id: number; approvalToken?: string | null };
