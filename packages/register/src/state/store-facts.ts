import { isCannabisBusinessType } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { BootstrapSnapshot } from '@brivel/records';

type Snapshot = BootstrapSnapshot | null;

export const storeIdOf = (snapshot: Snapshot): number | null => snapshot?.storeContext?.id ?? null;
export const menuIdOf = (snapshot: Snapshot): number | null => snapshot?.storeContext?.menuId ?? null;
export const timeZoneOf = (snapshot: Snapshot): string => trimmedText(snapshot?.timezone) || 'America/Denver';

export function isCannabisStore(snapshot: Snapshot): boolean {
  return isCannabisBusinessType(snapshot?.storeContext?.businessType ?? snapshot?.businessType);
}
