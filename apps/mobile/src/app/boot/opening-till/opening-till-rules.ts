import type { DrawerRecord } from '@brivel/api';
import { numberOr, trimmedText } from '@brivel/core/values';

export type OpeningTillState =
  | { readonly kind: 'ready' }
  | { readonly kind: 'count'; readonly drawer: DrawerRecord }
  | { readonly kind: 'blocked'; readonly message: string };

/** As much of the store's register policy as matters here. */
export interface OpeningTillPolicy {
  readonly security?: { readonly requireOpeningTillCount?: boolean } | null;
}

export function supportsOpeningTill(businessType: unknown): boolean {
  return ['cannabis', 'restaurant'].includes(trimmedText(businessType).toLowerCase());
}

export function requiresOpeningCount(policy: OpeningTillPolicy): boolean {
  return Boolean(policy.security?.requireOpeningTillCount);
}

export function openingTillState(
  policy: OpeningTillPolicy,
  storeId: number | null,
  selectedDrawerId: number | null,
  drawer: DrawerRecord | null,
): OpeningTillState {
  if (!requiresOpeningCount(policy)) return { kind: 'ready' };

  if (!storeId || !selectedDrawerId || drawer?.id !== selectedDrawerId || (drawer.storeId ?? storeId) !== storeId) {
    return { kind: 'blocked', message: 'Select a till for this store in workspace setup before making a sale.' };
  }
  switch (drawer.status?.toUpperCase()) {
    case 'OPEN':
      return { kind: 'ready' };
    case 'CLOSED':
      return { kind: 'count', drawer };
    case 'LOCKED':
      return { kind: 'blocked', message: 'This till is locked. Ask a manager to unlock it before counting.' };
    default:
      return { kind: 'blocked', message: 'The till status could not be verified. Refresh before making a sale.' };
  }
}

/** Dollars with at most two decimals, or null. Nothing is guessed: "1,000" could mean two things. */
export function openingTillAmount(text: string): number | null {
  const amount = text.trim();
  return /^\d+(\.\d{1,2})?$/.test(amount) ? numberOr(amount, null) : null;
}

/** No caller in the app. */
export function tillEventActorLabel(event: {
  readonly cashierName?: string | null;
  readonly cashierId?: number | null;
}): string {
  const name = trimmedText(event.cashierName);
  const idLabel = event.cashierId && event.cashierId > 0 ? `User #${event.cashierId}` : '';
  if (name && idLabel && name !== idLabel) return `${name} (${idLabel})`;
  return name || idLabel || 'Unknown user';
}
