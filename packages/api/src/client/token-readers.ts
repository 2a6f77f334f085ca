import { asRecord, parseJson } from '@brivel/core/values';

function decodeBase64Url(encoded: string): string {
  const base64 = encoded.replace(/-/g, '+').replace(/_/g, '/');
  const bytes = atob(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='));
  const escapes = Array.from(bytes, (byte) => `%${byte.charCodeAt(0).toString(16).padStart(2, '0')}`);
  return decodeURIComponent(escapes.join(''));
}

/** The token's claims, or null. Nothing is verified: never grant anything on the strength of them. */
export function decodeJwtPayload(token: string): unknown {
  try {
    const payload = token.split('.')[1];
    return payload === undefined ? null : (parseJson(decodeBase64Url(payload)) ?? null);
  } catch {
    // Not base64, or not UTF-8.
    return null;
  }
}

export function readGoogleIdTokenEmail(idToken: string): string | null {
  const { email } = asRecord(decodeJwtPayload(idToken));
  return typeof email === 'string' && email.includes('@') ? email.trim() : null;
}

export function readBrivelTenantSlugFromAccessToken(accessToken: string): string | null {
  const { aud } = asRecord(decodeJwtPayload(accessToken));
  const audience: unknown = Array.isArray(aud) ? aud[0] : aud;
  return (typeof audience === 'string' && audience.trim()) || null;
}
