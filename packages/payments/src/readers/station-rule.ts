import { bareTenantName, buildSettings } from '@brivel/core';
import { positiveIdOf } from '@brivel/core/values';
import type { PaymentCapability } from '@brivel/records';

/** The one place at which a tenant may use Square card hardware. An id that can't be read allows none. */
export interface SquareHardwareStationRule {
  readonly tenant: string;
  readonly storeId: number | null;
  readonly stationId: number | null;
}

type Tenant = string | null | undefined;
type Id = number | null | undefined;

function configuredRules(): SquareHardwareStationRule[] {
  return buildSettings.SQUARE_HARDWARE_STATIONS.split(',')
    .map((entry) => entry.split(':'))
    .map(([tenant, store, station]) => ({
      tenant: bareTenantName(tenant),
      storeId: positiveIdOf(store),
      stationId: positiveIdOf(station),
    }))
    .filter((rule) => rule.tenant);
}

export function squareHardwareAllowed(tenant: Tenant, storeId: Id, stationId: Id): boolean {
  const rule = configuredRules().find((candidate) => candidate.tenant === bareTenantName(tenant));
  if (!rule) return true;
  return storeId != null && stationId != null && storeId === rule.storeId && stationId === rule.stationId;
}

function needsSquareHardware({ supportsCardPresent, supportsTapToPay, rawLabel, label }: PaymentCapability): boolean {
  return (supportsCardPresent || supportsTapToPay) && `${rawLabel} ${label}`.toLowerCase().includes('square');
}

export function filterStationPaymentCapabilities(
  capabilities: PaymentCapability[],
  tenant: Tenant,
  storeId: Id,
  stationId: Id,
): PaymentCapability[] {
  if (squareHardwareAllowed(tenant, storeId, stationId)) return capabilities;
  return capabilities.filter((capability) => !needsSquareHardware(capability));
}
