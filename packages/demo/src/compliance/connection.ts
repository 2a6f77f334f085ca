import { device } from '@brivel/device';
import { DAY_MS, YEAR_MS } from '../commerce/state';
import type { RouteRequest } from '../routes';
import { demoInventory, demoPendingInventory } from './inventory';

/** The demo store passes for one that is connected to the regulator's test environment. */
const CONNECTION = {
  storeId: 1,
  effectiveProvider: 'RLD',
  rldMode: 'UAT_LIVE',
  rldEnvironment: 'UAT',
  rldOrganizationId: 99_000,
  rldLocationId: 99_001,
  setupStatus: 'ACTIVE',
  biotrackAllowed: false,
} as const;

export function capabilities() {
  return {
    ...CONNECTION,
    activeProvider: 'RLD',
    rldLocationConfigId: 1,
    rldEnabled: true,
    rldProductionWriteEnabled: false,
    defaultDispenseRoomType: 'retail',
    gapSalesEnabled: false,
  };
}

export function transitionStatus({ state }: RouteRequest) {
  const now = device.clock.now();
  const inventoryCount = demoInventory(state).length;
  const pendingCount = demoPendingInventory(state).length;
  return {
    ...CONNECTION,
    phase: 'PILOT',
    setupAvailable: false,
    promptRequired: false,
    canSelfConfigure: false,
    checkoutBlocked: false,
    setupStartsAt: now - DAY_MS,
    biotrackAllowedUntil: 0,
    maskedToken: 'QUIET-FIELD-ZERO-STAMP-BRICK',
    tokenExpiresAt: now + YEAR_MS,
    connectionCheckedAt: now,
    lastInventoryCheckAt: now,
    licenseProfile: {
      declaredLicenseTypes: ['RETAILER'],
      capabilities: ['RETAIL_DISPENSE'],
      licenseNumber: 'DEMO-RETAIL-0001',
      jurisdiction: 'NM',
      verificationSource: 'DECLARED',
      verifiedAt: now,
      verificationStatus: 'VERIFIED',
    },
    inventoryAvailability: 'AVAILABLE',
    catalogMigrationStatus: 'APPLIED',
    rldInventoryCount: inventoryCount,
    matchedInventoryCount: inventoryCount - pendingCount,
    ambiguousInventoryCount: 0,
    biotrackOnlyCount: 0,
    newInventoryCount: pendingCount,
    actionRequired: null,
    nextInventoryCheckAt: now + DAY_MS,
    transitionVersion: 1,
    catalogMenuId: 1,
    cutoverStatus: 'COMPLETE',
  };
}

/** Nothing new ever arrives, so a sync only reports what is there. */
export function inventorySync({ state }: RouteRequest) {
  const inventoryCount = demoInventory(state).length;
  const pendingSetup = demoPendingInventory(state);
  return {
    storeId: 1,
    menuId: 1,
    categoryId: 1,
    rldLocationId: CONNECTION.rldLocationId,
    inventoryCount,
    createdCount: 0,
    updatedCount: inventoryCount,
    deactivatedCount: 0,
    driverCount: 0,
    vehicleCount: 0,
    pendingSetup,
    newInventoryCount: pendingSetup.length,
    typeCategoryPromptEligible: false,
    typeCategoryDecision: 'DECLINED',
  };
}

export function typeCategories() {
  return {
    storeId: 1,
    menuId: 1,
    promptEligible: false,
    decision: 'DECLINED',
    distinctProductTypes: [],
    missingProductTypes: [],
    organizedAt: device.clock.now(),
  };
}
