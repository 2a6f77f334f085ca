// No caller in the app.
import { asRecord, isFiniteNumber } from '@brivel/core/values';
import { device } from '@brivel/device';
import { decodeJwtPayload } from '../client';

type Token = string | null | undefined;

const REFRESH_WINDOW_MS = 300_000;

/** Seconds since the epoch, or null for a token that names no expiry. */
export function getJwtExp(token: Token): number | null {
  const { exp } = asRecord(token ? decodeJwtPayload(token) : null);
  return isFiniteNumber(exp) ? exp : null;
}

export function shouldRefreshToken(token: Token, refreshWindowMs = REFRESH_WINDOW_MS): boolean {
  const expiry = getJwtExp(token);
  return expiry !== null && device.clock.now() / 1000 > expiry - refreshWindowMs / 1000;
}

export function isTokenExpired(token: Token): boolean {
  return shouldRefreshToken(token, 0);
}

export function redactTokenForLog(token: Token): string {
  if (!token) return '[empty]';
  return token.length <= 12 ? '[redacted-short]' : `${token.slice(0, 8)}...[${token.length - 8} chars]`;
}
