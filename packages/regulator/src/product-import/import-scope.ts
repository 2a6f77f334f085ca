import { mobilePlatformAdapter } from '@brivel/api';
import { authStore } from '@brivel/core';
import type { StoreMenu } from './import.types';

export const importKey = ({ scope, storeId, menuId }: StoreMenu & { readonly scope: string }): string =>
  `${scope}:${storeId}:${menuId}`;

/**
 * Names one signed-in session against one server, and is empty without one. A counter stands for the token, so that
 * no snapshot or screen ever holds it.
 */
export function createImportScope(): () => string {
  let generation = 0;
  let lastToken: string | null = null;

  function getScope(): string {
    const { bearerToken, tenantName } = mobilePlatformAdapter.getSession();
    const token = (authStore.getState().isAuthenticated && bearerToken) || null;
    if (token !== lastToken) generation += 1;
    lastToken = token;
    return token && tenantName ? JSON.stringify([tenantName, generation, mobilePlatformAdapter.getBaseUrl()]) : '';
  }

  // A sign-out and a sign-in between two reads make a new session, even with the same token.
  authStore.subscribe(getScope);
  return getScope;
}
