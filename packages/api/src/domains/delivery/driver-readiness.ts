/*
 * Works out whether a chosen driver, vehicle and zone are ready for deliveries, from a setup
 * snapshot that the caller supplies. The checks return every condition with its state, not just
 * the failing ones, so a caller can show the full list. Zone links are read by one function with
 * two modes: lenient for judging readiness, strict for preparing a changed zone. Nothing is
 * fetched or saved here.
 */
import { isFiniteNumber, isPositiveId, parseJson } from '@brivel/core/values';
import type { DriverSetupCheck, DriverSetupSnapshot, DriverSetupZone } from './driver-setup.types';

/** Links that can't be read count as none, or fail in strict mode: saving such a zone would drop them. */
export function driverSetupZoneDrivers(zone: DriverSetupZone, strict = false): readonly number[] {
  // A list wins even when it is empty; the JSON text is consulted only if the list is null or
  // undefined. An empty or missing text stands for an empty list.
  const ids: unknown = zone.driverIds ?? parseJson(zone.driverIdsJson || '[]');
  // One bad entry spoils the whole list, so valid ids beside it aren't returned on their own.
  if (Array.isArray(ids) && ids.every(isPositiveId)) return ids;
  if (strict) throw new Error('Service area driver links are invalid. Review this area in Delivery Boy Map.');
  return [];
}

/** No caller in the app. */
export function driverSetupLinkZone<Zone extends DriverSetupZone>(
  zone: Zone,
  driverUserId: number | null | undefined,
): Zone & { readonly driverIds: readonly number[] } {
  if (!isPositiveId(driverUserId)) throw new Error('Choose a driver account first.');
  // Strict mode matters here, because a lenient read would return an empty list and the new one
  // would replace the old links. The set drops duplicates and keeps the first position of each id.
  // The zone passed in isn't modified.
  return { ...zone, driverIds: [...new Set([...driverSetupZoneDrivers(zone, true), driverUserId])] };
}

/**
 * The limit itself is allowed, so 90 passes and 90.5 doesn't. Null and NaN fail.
 */
const isWithin = (degrees: number | null, limit: number) => isFiniteNumber(degrees) && Math.abs(degrees) <= limit;

/** What must hold before this driver can take deliveries, in the order in which to see to it. No caller in the app. */
export function driverSetupChecks(
  setup: DriverSetupSnapshot,
  driverUserId?: number | null,
  vehicleId?: number | null,
  zoneId?: number | null,
): DriverSetupCheck[] {
  const driver = setup.drivers.find(({ userId }) => userId === driverUserId);
  const vehicle = setup.vehicles.find(({ id }) => id === vehicleId);
  // Zone ids are optional, so without the null check an undefined `zoneId` would match a zone that
  // has no id yet.
  const zone = setup.zones.find(({ id }) => id != null && id === zoneId);

  // The zone check needs three things at once: an enabled zone, a chosen driver and a link between
  // them. It reads the links leniently, so unreadable ones show as not ready instead of throwing.
  const checks: DriverSetupCheck[] = [
    {
      key: 'account',
      label: 'Store driver account',
      ready: driver !== undefined,
      detail: driver?.displayName || 'Choose or create a driver account.',
    },
    {
      key: 'settings',
      label: 'Delivery and live location',
      ready: setup.settings.enabled && setup.settings.liveLocationEnabled,
      detail: 'Enable delivery and live location for this store.',
    },
    {
      key: 'coordinates',
      label: 'Store pickup location',
      ready: isWithin(setup.storeLatitude, 90) && isWithin(setup.storeLongitude, 180),
      detail: 'Set valid store coordinates in Stores.',
    },
    {
      key: 'vehicle',
      label: 'Active vehicle',
      ready: Boolean(vehicle?.active),
      detail: vehicle?.label || 'Choose or create an active vehicle.',
    },
    {
      key: 'zone',
      label: 'Driver service area',
      ready: Boolean(zone?.enabled && driverUserId && driverSetupZoneDrivers(zone).includes(driverUserId)),
      detail: zone?.name || 'Enable an area and add this driver.',
    },
    {
      key: 'availability',
      label: 'Delivery service activation',
      ready: setup.dispatchEnabled,
      detail: setup.dispatchEnabled
        ? 'Delivery availability is activated.'
        : 'Your administrator must activate delivery availability.',
    },
  ];
  // Other stores get no such entry at all, so callers shouldn't count on a fixed number of checks.
  if (setup.cannabisStore) {
    checks.push({
      key: 'compliance',
      label: 'Cannabis delivery approval',
      ready: setup.cannabisReady,
      detail: setup.cannabisReady
        ? 'Regulatory integration is ready.'
        : 'Regulatory integration and approval are pending.',
    });
  }
  return checks;
}

/**
 * As a Map it finds only the codes listed, where a plain object would also answer to inherited
 * names such as "constructor".
 */
const BLOCKER_MESSAGES = new Map([
  ['DAV2I_MANIFEST_API_REQUIRED', 'Approved delivery manifest integration is pending.'],
  ['DAV2I_DELIVERY_COMPLETION_API_REQUIRED', 'Approved delivery completion integration is pending.'],
  ['CCD_COURIER_UAT_REQUIRED', 'Courier acceptance testing and approval are pending.'],
  ['DAV2I_DELIVERY_ADAPTER_REQUIRED', 'Cannabis delivery integration is not configured.'],
  ['BUSINESS_TYPE_NOT_CONFIGURED', 'Choose the store business type in business settings.'],
  ['DAV2I_DELIVERY_LAUNCH_APPROVAL_REQUIRED', 'Cannabis delivery launch approval is pending.'],
]);

/** No caller in the app. */
export function driverSetupBlockerMessage(code: string): string {
  // Unlisted codes get a general sentence, so the raw code isn't shown.
  return BLOCKER_MESSAGES.get(code) ?? 'Your administrator must review this delivery requirement.';
}
