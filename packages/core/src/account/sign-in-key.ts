import { authStore, type AuthState } from './auth-store';

/** Equal for one sign-in to one business, also after its token was renewed. */
export function signInKey({ tenantSlug, loginIdentity, token }: AuthState = authStore.getState()): string {
  return JSON.stringify([tenantSlug, loginIdentity ?? token]);
}

/** Equal only for the very same token. */
export function tokenKey({ tenantSlug, token }: AuthState = authStore.getState()): string {
  return JSON.stringify([tenantSlug, token]);
}

/** Take it before the first wait; after each one it tells whether the same person is still signed in. */
export function holdSignIn(): () => boolean {
  const key = signInKey();
  return () => signInKey() === key;
}
