/*
 * Compares and merges what the web page and the device each know about the present sign-in.
 * Updates from the page are merged into one session, whose key then tells whether a configuration
 * was meant for it. The device's own scope is matched by a looser rule, because the two sides
 * don't know the same details. The functions hold no state, and their caller keeps the session.
 */
import type { PrinterSessionScope } from '@brivel/core';
import { asRecord, parseJson, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { NativeStarScannerConfig, WebSessionUpdate } from '@brivel/records';

/** An update adds to the session of the same sign-in. Of another tenant or person nothing is kept. */
export function mergeNativeStarScannerSession(
  previous: WebSessionUpdate | null,
  update: WebSessionUpdate,
): WebSessionUpdate {
  // Without a previous session the first comparison fails, as undefined equals no slug. An update
  // that names no sign-in counts as the same one, so a renewed token keeps the store and profile.
  const isSameSignIn =
    previous?.tenantSlug.trim() === update.tenantSlug.trim() &&
    (update.loginIdentity === undefined || update.loginIdentity === previous.loginIdentity);
  return { ...(isSameSignIn && previous), ...withoutAbsent(update) };
}

/**
 * Absent parts become null, so undefined and null give equal keys. The array form keeps the parts
 * apart, and the number 4 differs from the text '4'.
 */
const keyOf = (tenant: unknown, ...rest: unknown[]) =>
  JSON.stringify([trimmedText(tenant), ...rest.map((part) => part ?? null)]);

export function nativeStarScannerSessionKey(session: WebSessionUpdate): string {
  return keyOf(session.tenantSlug, session.loginIdentity, session.selectedStoreId, session.stationId);
}

export function nativeStarScannerConfigMatchesSession(
  config: NativeStarScannerConfig,
  session: WebSessionUpdate | null,
): boolean {
  // A configuration that names no session fits every one, even null.
  if (!config.session) return true;
  const { tenantSlug, loginIdentity, storeId, stationId } = asRecord(config.session);
  return !!session && keyOf(tenantSlug, loginIdentity, storeId, stationId) === nativeStarScannerSessionKey(session);
}

/** Lenient: only what both sides state must be the same. */
export function nativeScopeHasMirroredSession(scope: PrinterSessionScope, session: WebSessionUpdate): boolean {
  const parts = parseJson(scope);
  // A scope that is not a list of four can't be compared and counts as agreeing.
  if (!Array.isArray(parts) || parts.length !== 4) return true;
  const [tenant, profileId, storeId, stationId]: unknown[] = parts;
  // Lenient towards the session only. If it states store 3 and the scope has null there, they
  // disagree, whereas a null station in the scope is let through below.
  const agrees = (stated: number | null | undefined, own: unknown) => stated == null || stated === own;
  return (
    tenant === session.tenantSlug.trim() &&
    agrees(session.profileId, profileId) &&
    agrees(session.selectedStoreId, storeId) &&
    (stationId === null || agrees(session.stationId, stationId))
  );
}
