import { cashierApi, sessionRepository, type UserRecord } from '@brivel/api';
import { authStore } from '@brivel/core';
import { signInFailureOf } from './sign-in-failure';

/**
 * Blanks around a password are mostly a keyboard's doing, so they are dropped. But a business's first password is
 * stored as typed, so a refusal is followed by one try with them.
 */
export async function loginWithTypedPassword(identifier: string, typed: string, tenant?: string) {
  const trimmed = typed.trim();
  try {
    return await cashierApi.auth.loginWithPassword(identifier, trimmed, tenant);
  } catch (error) {
    if (signInFailureOf(error) !== 'refused' || trimmed === typed) throw error;
    return cashierApi.auth.loginWithPassword(identifier, typed, tenant);
  }
}

/** The signed-in user's profile; null when the sign-in ended while it was on its way. */
export async function fetchOwnProfile(): Promise<UserRecord | null> {
  const { loginIdentity } = authStore.getState();
  const profile = await sessionRepository.fetchProfile();
  return authStore.getState().loginIdentity === loginIdentity ? profile : null;
}
