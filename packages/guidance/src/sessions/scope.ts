/** Whose progress it is, and where. */
export interface GuidanceScope {
  readonly tenant: string;
  readonly userId: string;
  readonly storeId: number | null;
  readonly stationId: number | null;
  readonly deviceId: string;
  readonly runtime: string;
  readonly channel: string;
}

/**
 * Runtime and channel stay out, so they share one stored progress. Encoding turns a colon in the
 * tenant or device id into %3A, never a separator.
 */
export function guidanceStorageKey({ tenant, userId, storeId, stationId, deviceId }: GuidanceScope): string {
  return [
    'brivel_guidance_v1',
    encodeURIComponent(tenant),
    userId,
    storeId ?? 'prestore',
    stationId ?? 'unassigned',
    encodeURIComponent(deviceId),
  ].join(':');
}
