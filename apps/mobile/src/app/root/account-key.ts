import { signInKey, type AuthState } from '@brivel/core';

/**
 * Changes with the sign-in and with its store. The first store is no change: until then no screen has held a store's
 * data, and a slow profile may bring it while a wizard is being filled in.
 */
export function createAccountKey(): (account: AuthState) => string {
  let signIn = '';
  let firstStoreId: number | null = null;
  return (account) => {
    if (signInKey(account) !== signIn) firstStoreId = null;
    signIn = signInKey(account);
    firstStoreId ??= account.storeId;
    return JSON.stringify([signIn, account.storeId === firstStoreId ? 'first' : account.storeId]);
  };
}
