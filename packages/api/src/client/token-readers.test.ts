import { expect, test } from 'vitest';
import { decodeJwtPayload, readBrivelTenantSlugFromAccessToken, readGoogleIdTokenEmail } from './token-readers';

const tokenOf = (claims: unknown) => `head.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.signature`;

test('claims of any length and script decode', () => {
  for (const name of ['José ???>>>', 'José ???>>>a', 'José ???>>>ab 🌮']) {
    expect(decodeJwtPayload(tokenOf({ name }))).toEqual({ name });
  }
});

test.each(['no-dots', 'a.!!!.c', 'a..c', `a.${btoa('not json')}.c`])('%s has no claims', (token) => {
  expect(decodeJwtPayload(token)).toBeNull();
});

test.each([
  [{ email: ' a@b.c ', aud: ' cafe ' }, 'a@b.c', 'cafe'],
  [{ email: 'nobody', aud: ['cafe', 'bar'] }, null, 'cafe'],
  [{ email: 5, aud: [' ', 'bar'] }, null, null],
  [{ aud: 7 }, null, null],
])('the e-mail and tenant of %j', (claims, email, tenant) => {
  expect(readGoogleIdTokenEmail(tokenOf(claims))).toBe(email);
  expect(readBrivelTenantSlugFromAccessToken(tokenOf(claims))).toBe(tenant);
});
