import type { CannabisRoomType, RldTransitionStatus } from '@brivel/records';
import type { Id } from '../../paths';
import { ASKED_OFTEN, operations, type RequestBody, type ServiceCalls } from '../support';
import {
  catalogWrite,
  COMPLIANCE_WRITE,
  compliancePath,
  NEEDED_BY_SALE,
  SINGLE_ATTEMPT,
  transitionStatusPath,
  UNCACHED_READ,
} from './compliance-calls';
import type { RldLicenseProfileRequest, RldProductionSetupRequest } from './production-connection';
import type { RldComplianceTypeMappingRequest } from './type-mappings';

export interface CannabisComplianceCapabilities {
  /** "RLD" or "DAV2I" when the store sells through the regulator. Outranks `activeProvider`. */
  readonly effectiveProvider?: string | null;
  readonly activeProvider?: string | null;
  /** "DISABLED" switches live regulator inventory off. */
  readonly rldMode?: string | null;
  readonly rldEnvironment?: string | null;
  readonly rldOrganizationId?: number | null;
  readonly rldLocationConfigId?: number | null;
  readonly rldLocationId?: number | null;
  /** Whether a failed dispense may fall back to a gap sale. */
  readonly gapSalesEnabled?: boolean | null;
  readonly defaultDispenseRoomType?: CannabisRoomType | null;
}

export function storeSetupOperations(api: ServiceCalls) {
  return operations({
    // Connection and cutover
    capabilities: (storeId: Id) =>
      api.get<CannabisComplianceCapabilities>(compliancePath`stores/${storeId}/capabilities`, {
        ...NEEDED_BY_SALE,
        ...ASKED_OFTEN,
      }),
    transitionStatus: (storeId: Id, signal?: AbortSignal) =>
      api.get<RldTransitionStatus>(transitionStatusPath(storeId), { ...UNCACHED_READ, signal }),
    setupProduction: (storeId: Id, body: RldProductionSetupRequest) =>
      api.post<RldTransitionStatus | undefined>(
        compliancePath`admin/stores/${storeId}/rld/production-setup`,
        body,
        SINGLE_ATTEMPT,
      ),
    /** The reply holds the store's regulator credential: never show, log or store it. */
    storedProductionToken: (storeId: Id) =>
      api.post(compliancePath`admin/stores/${storeId}/rld/production/stored-token`, {}, UNCACHED_READ),
    productionReadiness: (storeId: Id, signal?: AbortSignal) =>
      api.get(compliancePath`admin/stores/${storeId}/rld/production/readiness`, { ...UNCACHED_READ, signal }),
    checkProductionConnection: (storeId: Id) =>
      api.post(compliancePath`admin/stores/${storeId}/rld/production/connection-check`, {}, COMPLIANCE_WRITE),
    refreshProductionInventory: (storeId: Id, roomType: CannabisRoomType = 'retail') =>
      api.post(
        compliancePath`admin/stores/${storeId}/rld/production/inventory-refresh?roomType=${roomType}`,
        {},
        COMPLIANCE_WRITE,
      ),
    refreshProductionDeliveryOptions: (storeId: Id) =>
      api.post(compliancePath`admin/stores/${storeId}/rld/production/delivery-options-refresh`, {}, COMPLIANCE_WRITE),
    activateProduction(
      storeId: Id,
      activateNow = false,
      expectedTransitionVersion?: number | null,
      expectedSnapshotId?: Id | null,
    ) {
      const expectsNothing = expectedTransitionVersion == null && expectedSnapshotId == null;
      const body = expectsNothing ? { activateNow } : { activateNow, expectedTransitionVersion, expectedSnapshotId };
      return api.post<RldTransitionStatus | undefined>(
        compliancePath`admin/stores/${storeId}/rld/production/activate`,
        body,
        COMPLIANCE_WRITE,
      );
    },
    controlProductionTransition: (storeId: Id, action: string, reason: string) =>
      api.post(compliancePath`admin/stores/${storeId}/rld/transition-control`, { action, reason }, COMPLIANCE_WRITE),
    transitionHistory: (storeId: Id) =>
      api.get(compliancePath`admin/stores/${storeId}/rld/transition-history`, UNCACHED_READ),
    saveLicenseProfile: (storeId: Id, body: RldLicenseProfileRequest) =>
      api.put(compliancePath`admin/stores/${storeId}/license-profile`, body, COMPLIANCE_WRITE),
    inventoryComplianceReadiness: (storeId: Id) =>
      api.get(compliancePath`admin/stores/${storeId}/inventory-compliance-readiness`, UNCACHED_READ),

    // Matching the catalog to the regulator's products
    catalogReconciliation: (storeId: Id) =>
      api.get(compliancePath`admin/stores/${storeId}/rld/catalog-reconciliation`, UNCACHED_READ),
    stageCatalogReconciliation: (storeId: Id, menuId: Id, deferPricing = false) =>
      api.post(
        compliancePath`admin/stores/${storeId}/rld/catalog-reconciliation/stage`,
        { menuId, deferPricing },
        COMPLIANCE_WRITE,
      ),
    rldTypeCategoryStatus: (storeId: Id, menuId: Id) =>
      api.get(compliancePath`admin/stores/${storeId}/rld/type-categories?menuId=${menuId}`, UNCACHED_READ),
    decideRldTypeCategories: (storeId: Id, body: { menuId: Id; organizeByProductType: boolean }) =>
      api.put(compliancePath`admin/stores/${storeId}/rld/type-categories`, body, catalogWrite('createCategory')),
    organizeRldTypeCategories: (storeId: Id, body: RequestBody) =>
      api.post(
        compliancePath`admin/stores/${storeId}/rld/type-categories/organize`,
        body,
        catalogWrite('createCategory'),
      ),
    rldComplianceTypeMappings: (storeId: Id) =>
      api.get(compliancePath`admin/stores/${storeId}/rld/compliance-type-mappings`, UNCACHED_READ),
    saveRldComplianceTypeMapping: (storeId: Id, body: RldComplianceTypeMappingRequest) =>
      api.put(compliancePath`admin/stores/${storeId}/rld/compliance-type-mappings`, body, COMPLIANCE_WRITE),

    // Administration and delivery
    adminLocations: (environment = 'UAT') =>
      api.get(compliancePath`admin/rld/locations?environment=${environment}`, UNCACHED_READ),
    saveUatLocation: (body: RequestBody) => api.put(compliancePath`admin/rld/uat-locations`, body, COMPLIANCE_WRITE),
    adminStore: (storeId: Id) => api.get(compliancePath`admin/stores/${storeId}`, UNCACHED_READ),
    updateAdminStore: (storeId: Id, body: RequestBody) =>
      api.put(compliancePath`admin/stores/${storeId}`, body, COMPLIANCE_WRITE),
    deliveryResourceMappings: (storeId: Id, environment = 'PRODUCTION') =>
      api.get(
        compliancePath`admin/stores/${storeId}/delivery-resource-mappings?environment=${environment}`,
        UNCACHED_READ,
      ),
    mapDeliveryResource: (storeId: Id, body: RequestBody) =>
      api.put(compliancePath`admin/stores/${storeId}/delivery-resource-mappings`, body, COMPLIANCE_WRITE),
    deliveryOptions: (storeId: Id) => api.get(compliancePath`delivery-options?storeId=${storeId}`, UNCACHED_READ),
  });
}
