/*
 * Merges the caller's extra headers with those of the session into one record. It starts from a
 * copy of the extras, and set skips empty values, so a missing session field leaves the caller's
 * header as it was.
 */
import type { ApiSession, HeaderRecord } from './client.types';

/**
 * Zero is a real id and gives "0"; null, NaN and blank text give "", which counts as not given.
 */
function headerText(value: string | number | null | undefined): string {
  if (value == null || (typeof value === 'number' && !Number.isFinite(value))) return '';
  return String(value).trim();
}

/** The caller may name another tenant, cashier, drawer or station, but never outranks the session's token. */
export function buildHeaders(
  method: string,
  session: ApiSession | null | undefined,
  extra: HeaderRecord = {},
): Record<string, string> {
  const headers = { ...extra };
  const set = (name: string, value: string | null | undefined) => {
    if (value) headers[name] = value;
  };
  // For a cashier id of 7 in the session, an extra of " 12 " yields "12", and a blank extra yields
  // "7".
  const setUnlessGiven = (name: string, sessionValue: string | number | null | undefined) =>
    set(name, headerText(extra[name]) || headerText(sessionValue));

  // The first non-empty name wins, and both spellings of the header are then set to it, so they
  // can't disagree.
  const tenant = [extra['tenant-name'], extra['X-Tenant-Name'], session?.tenantName].map(headerText).find(Boolean);

  set('X-Brivel-Client-App', session?.clientApp);
  set('X-Brivel-Client-Platform', session?.clientPlatform);
  set('tenant-name', tenant);
  set('X-Tenant-Name', tenant);
  set('Authorization', session?.bearerToken && `Bearer ${session.bearerToken}`);
  setUnlessGiven('X-Acting-Cashier-Id', session?.cashierId);
  setUnlessGiven('X-Active-Drawer-Id', session?.drawerId);
  setUnlessGiven('X-Active-Station-Id', session?.stationId);
  setUnlessGiven('X-Brivel-App-Version', session?.appVersion);
  setUnlessGiven('X-Brivel-Latest-App-Version', session?.latestAppVersion);
  if (method !== 'GET' && method !== 'HEAD') setUnlessGiven('Content-Type', 'application/json');
  return headers;
}
