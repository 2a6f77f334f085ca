import type { UserRecord } from '@brivel/api';
import { authStore, type AuthProfile } from '@brivel/core';

export function fullName(user: UserRecord): string {
  return `${user.firstName ?? ''} ${user.lastName ?? ''}`.trim();
}

/** The boot steps run meanwhile, so a store that they chose stays: station and drawer may be that store's by now. */
export function accountProfileOf(user: UserRecord, fallback = { name: '', role: 'Unknown' }): AuthProfile {
  return {
    id: user.id ?? null,
    name: fullName(user) || fallback.name,
    role: user.role || fallback.role,
    storeId: authStore.getState().storeId ?? user.storeId ?? null,
  };
}
