import type { TenantSignupReceipt } from '@brivel/api';
import { isValidEmail } from '@brivel/core';
import type { LoginParams } from '../../common';

export const MIN_CODE_LENGTH = 4;
export const MIN_PASSWORD_LENGTH = 8;
export const SIGNUP_ERROR_LIMIT = 220;

export const comparableEmail = (email: string): string => email.trim().toLowerCase();

/** The key for asking again, as long as the answer can still change. A failed setup may yet be put right. */
export function openStatusToken(receipt: TenantSignupReceipt | null): string | null {
  if (!receipt || receipt.status === 'READY' || receipt.status === 'REJECTED') return null;
  return receipt.statusToken || null;
}

function readySlug(receipt: TenantSignupReceipt | null | undefined): string | null {
  if (receipt?.status !== 'READY' || typeof receipt.domainName !== 'string') return null;
  const slug = receipt.domainName.trim();
  return /^[a-z0-9][a-z0-9_-]{0,62}$/i.test(slug) && !/^(null|undefined)$/i.test(slug) ? slug : null;
}

/** What the login screen opens with after a sign-up. */
export function signupLoginHandoff(email: string, receipt?: TenantSignupReceipt | null): LoginParams {
  const username = comparableEmail(email);
  if (!isValidEmail(username)) return { authMode: 'password' };
  const tenantSlug = readySlug(receipt);
  return tenantSlug ? { username, tenantSlug, authMode: 'password' } : { username, authMode: 'password' };
}
