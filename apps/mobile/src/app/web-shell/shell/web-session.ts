/*
 * Turns the page's session message into the update that the device stores. Names and roles are
 * checked here, and absent members are left out.
 */
import { isFiniteNumber, stringOrAbsent, withoutAbsent } from '@brivel/core/values';
import type { WebSessionUpdate } from '@brivel/records';
import type { PayloadOf } from '../protocol/bridge-request';

/**
 * Keeps null apart from absent: null is passed on as a value, undefined is dropped below.
 */
const textOrNull = (value: unknown) => (value === null ? null : stringOrAbsent(value));

/** These texts go into the stored account, so a member of another kind counts as not sent. */
export function readWebSession(payload: PayloadOf<'WEB_SESSION_UPDATED'>): WebSessionUpdate {
  const { tenantSlug, token, loginIdentity, profileId, selectedStoreId, actingCashierId, stationId, drawerId } =
    payload;
  // A numeric login identity such as 12 is stored as "12".
  return withoutAbsent({
    tenantSlug,
    token,
    loginIdentity: isFiniteNumber(loginIdentity) ? String(loginIdentity) : textOrNull(loginIdentity),
    profileId,
    profileName: textOrNull(payload.profileName),
    profileRole: textOrNull(payload.profileRole),
    businessType: textOrNull(payload.businessType),
    selectedStoreId,
    actingCashierId,
    stationId,
    drawerId,
  });
}
