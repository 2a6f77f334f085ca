import type { Id, OfflineGrant } from '@brivel/api';
import { isFiniteNumber, isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { requireSecureStore } from './secure-store';

const grantKey = (grantId: Id): string => `grant:${grantId}`;

export function isOfflineGrant(value: unknown): value is OfflineGrant {
  if (!isRecord(value)) return false;
  const { grantId, authorizationToken, expiresAt } = value;
  return (
    grantId != null && typeof authorizationToken === 'string' && authorizationToken !== '' && isFiniteNumber(expiresAt)
  );
}

/** By the clock that dates the sales under it: one that says it was taken after the expiry might be refused. */
export const hasExpired = (grant: OfflineGrant): boolean => grant.expiresAt <= device.clock.now();

/** Grants are never removed: a sale is uploaded with the token of its own grant, however old. */
export function storeOfflineGrant(grant: OfflineGrant): Promise<void> {
  return requireSecureStore().setItem(grantKey(grant.grantId), JSON.stringify(grant));
}

/** Whatever its expiry. */
export async function readOfflineGrant(grantId: Id): Promise<OfflineGrant> {
  const grant = parseJson(await requireSecureStore().getItem(grantKey(grantId)));
  if (isOfflineGrant(grant)) return grant;
  throw new Error('Original offline authorization is unavailable. Keep this sale for recovery.');
}
