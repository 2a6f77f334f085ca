import { isRecord } from '@brivel/core/values';
import type { PosPolicy } from '@brivel/records';

/** Every new behaviour is off until it is set. */
export const DEFAULT_POS_POLICY: PosPolicy = {
  storeId: null,
  deviceId: null,
  role: 'CASHIER',
  capabilities: { administerPos: false, manageCatalog: false, approveOverrides: false, operateRegister: true },
  features: {
    productTags: false,
    bundlesV2: false,
    inventoryRelease: false,
    customerProfileEnhancements: false,
    discountAuthorization: false,
    inventoryAlerts: false,
    loungeMembership: false,
  },
  userPrivileges: { discountsWithoutManagerPin: true, priceUpdatesWithoutManagerPin: true },
  security: { perSalePin: false, postSaleReauth: false, postSaleReauthDelaySeconds: 30 },
  militaryDiscount: { enabled: false, combinationRule: 'BEST_SINGLE', allowedRatesBps: [], maximumRateBps: 0 },
};

/** Fills what the service left out. No reply at all is no policy: it must not switch every guard off. */
export function completePosPolicy(reply: Partial<PosPolicy> | null | undefined): PosPolicy | null {
  if (!isRecord(reply)) return null;
  const { role, capabilities, features, userPrivileges, security, militaryDiscount } = DEFAULT_POS_POLICY;
  return {
    ...reply,
    role: reply.role ?? role,
    capabilities: { ...capabilities, ...reply.capabilities },
    features: { ...features, ...reply.features },
    userPrivileges: { ...userPrivileges, ...reply.userPrivileges },
    security: { ...security, ...reply.security },
    militaryDiscount: { ...militaryDiscount, ...reply.militaryDiscount },
  };
}
