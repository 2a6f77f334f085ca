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
