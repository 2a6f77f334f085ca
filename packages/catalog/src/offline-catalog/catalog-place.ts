import { authStore, getActiveOfflineRuntimeScope, type OfflineRuntimeScope } from '@brivel/core';

/** One menu of one store, as one owner has it on this device. */
export interface CatalogPlace {
  readonly storeId: number;
  readonly menuId: number;
  readonly scope: OfflineRuntimeScope;
}

export function placeHere(storeId: number, menuId: number): CatalogPlace {
  return { storeId, menuId, scope: getActiveOfflineRuntimeScope() };
}

export const placeKey = ({ storeId, menuId, scope }: CatalogPlace): string => `${scope.key}:${storeId}:${menuId}`;

/** What the process remembers of a catalog goes with the sign-in, and is read again from storage after the next. */
export function whenSignedOut(forget: () => void): void {
  authStore.subscribe(({ token }) => {
    if (!token) forget();
  });
}
