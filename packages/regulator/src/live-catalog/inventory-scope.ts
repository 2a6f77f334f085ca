import { mobilePlatformAdapter, type CannabisComplianceCapabilities } from '@brivel/api';
import { getLocalDemoSession } from '@brivel/core';

// The stored keys are device-wide, not behind the owner's prefix, so each names its tenant and store itself.

export const INVENTORY_SCOPE_PREFIX = 'brivel:rld-pos-inventory:v2:';

/** What one load learned about a store. */
export interface RldInventoryContext {
  readonly menuId: number;
  readonly capabilities: CannabisComplianceCapabilities;
  /** The session's tenant when the load began. */
  readonly tenantName?: string;
}

export function sessionTenant(): string {
  return mobilePlatformAdapter.getSession().tenantName;
}

/** Every demo session has entries of its own, apart from those of a real business of the same name. */
export function mobileRldCacheTenant(tenantName = sessionTenant()): string {
  const demo = getLocalDemoSession();
  return demo ? `${tenantName}~${demo.sessionId}` : tenantName;
}

/** Changes with the tenant, the store, the menu and every field of the regulator connection. */
export function mobileRldInventoryScope(storeId: number, context: RldInventoryContext): string {
  const { rldMode, rldEnvironment, rldOrganizationId, rldLocationConfigId, rldLocationId } = context.capabilities;
  const connection = [rldMode, rldEnvironment, rldOrganizationId, rldLocationConfigId, rldLocationId];
  const tenant = mobileRldCacheTenant(context.tenantName);
  return INVENTORY_SCOPE_PREFIX + JSON.stringify([tenant, storeId, context.menuId, ...connection]);
}

/** A store's keys under the present session. Take them before the first wait. */
export function storeKeysOf(storeId: number) {
  const tenant = mobileRldCacheTenant();
  const store = JSON.stringify([tenant, storeId]);
  return {
    store,
    activePointer: `brivel:rld-pos-active:v2:${store}`,
    olderFormat: `brivel:rld-daily:v1:${tenant}:${storeId}`,
  };
}

export type StoreKeys = ReturnType<typeof storeKeysOf>;
