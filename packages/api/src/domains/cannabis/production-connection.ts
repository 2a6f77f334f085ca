import { asList, asRecord, isRecord, numberOr, statedNumber, textOf, trimmedText } from '@brivel/core/values';
import type { Id } from '../../paths';
import type { RldInventoryItem } from './inventory.types';

export interface RldProductionSetupRequest {
  /** The regulator's credential: never show, log or store it. */
  readonly accountManagerToken: string;
}

export interface RldLicenseProfileRequest {
  readonly declaredLicenseTypes: readonly string[];
  readonly capabilities: readonly string[];
  readonly licenseNumber: string | null;
  readonly jurisdiction: 'NM';
}

/** The checks that a store must pass before its cutover. */
export interface RldProductionReadiness {
  readonly storeId: number | null;
  readonly environment: string;
  /** "READY" when every check passes. Any other code means blocked. */
  readonly status: string;
  readonly connectionReady: boolean;
  readonly connectionCheckedAt: number | null;
  readonly blockers: readonly string[];
  readonly mappedInventoryCount: number;
  readonly productionInventoryCount: number;
  readonly missingComplianceProfiles: number;
  readonly tokenDaysRemaining: number | null;
}

/** Fails for an empty reply, which would otherwise read as a store without blockers. */
export function readRldProductionReadiness(reply: unknown): RldProductionReadiness {
  if (!isRecord(reply)) throw new Error('Production readiness could not be refreshed.');
  return {
    storeId: statedNumber(reply.storeId),
    environment: textOf(reply.environment),
    status: textOf(reply.status),
    connectionReady: reply.connectionReady === true,
    connectionCheckedAt: statedNumber(reply.connectionCheckedAt),
    blockers: asList(reply.blockers).map(textOf),
    mappedInventoryCount: numberOr(reply.mappedInventoryCount, 0),
    productionInventoryCount: numberOr(reply.productionInventoryCount, 0),
    missingComplianceProfiles: numberOr(reply.missingComplianceProfiles, 0),
    tokenDaysRemaining: statedNumber(reply.tokenDaysRemaining),
  };
}

export interface RldConnectionCheck {
  readonly posApiConnectionStatus: string;
  readonly connected: boolean;
}

export function readRldConnectionCheck(reply: unknown): RldConnectionCheck {
  const { posApiConnectionStatus, connected } = asRecord(reply);
  return { posApiConnectionStatus: textOf(posApiConnectionStatus), connected: connected === true };
}

export interface RldCatalogReconciliation {
  /** Null until a menu has been staged. */
  readonly snapshotId: Id | null;
  /** How many of the regulator's records could be more than one product. */
  readonly ambiguous: number;
}

export function readRldCatalogReconciliation(reply: unknown): RldCatalogReconciliation {
  const { snapshotId, ambiguous } = asRecord(reply);
  return {
    snapshotId: typeof snapshotId === 'number' ? snapshotId : textOf(snapshotId) || null,
    ambiguous: numberOr(ambiguous, 0),
  };
}

/** The inventory records that lack a compliance profile, each once. An empty reply does not say that none does. */
export function readMissingInventoryIds(reply: unknown): number[] {
  if (!isRecord(reply)) throw new Error('Affected products could not be loaded.');
  return [...new Set(asList(reply.missingInventoryIds).flatMap((id) => statedNumber(id) ?? []))];
}

/** What an inventory record says of its package. A text that it doesn't state is empty. */
export interface RldPackageRecord {
  readonly inventoryId: number;
  readonly productName: string;
  readonly productType: string;
  readonly packageContentQuantity: number | null;
  readonly packageContentUnit: string;
  readonly saleUnit: string;
  readonly totalThcMgPerPackage: number | null;
}

export function readRldPackageRecord(item: RldInventoryItem): RldPackageRecord {
  return {
    inventoryId: Number(item.inventoryId),
    productName: trimmedText(item.productName),
    productType: textOf(item.productType),
    packageContentQuantity: statedNumber(item.packageContentQuantity),
    packageContentUnit: textOf(item.packageContentUnit),
    saleUnit: textOf(item.saleUnit),
    totalThcMgPerPackage: statedNumber(item.totalThcMgPerPackage),
  };
}
