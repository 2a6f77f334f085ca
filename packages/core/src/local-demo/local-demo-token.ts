import { utf8ToBytes } from '@noble/hashes/utils.js';

export const LOCAL_TOKEN_SUFFIX = '.local-only';

const BASE64URL = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_';

function base64urlJson(value: object): string {
  const bits = Array.from(utf8ToBytes(JSON.stringify(value)), (byte) => byte.toString(2).padStart(8, '0')).join('');
  const sextets = bits.match(/.{1,6}/g) ?? [];
  return sextets.map((sextet) => BASE64URL.charAt(parseInt(sextet.padEnd(6, '0'), 2))).join('');
}

interface TokenFacts {
  readonly email: string;
  readonly tenantName: string;
  readonly businessType: string;
  readonly issuedAt: number;
  readonly expiresAt: number;
}

/** Shaped like the service's token so that the app's token readers work, but unsigned and worthless off the device. */
export function createLocalDemoToken(facts: TokenFacts): string {
  const header = { alg: 'NONE', typ: 'JWT', localDemo: true };
  const claims = {
    sub: facts.email,
    aud: `${facts.tenantName}_brivel`,
    roles: ['OWNER', 'ADMIN', 'MANAGER', 'CASHIER'],
    userId: 1,
    profileId: 1,
    storeId: 1,
    businessType: facts.businessType.toUpperCase(),
    demoLocal: true,
    iat: Math.floor(facts.issuedAt / 1000),
    exp: Math.floor(facts.expiresAt / 1000),
  };
  return `${base64urlJson(header)}.${base64urlJson(claims)}${LOCAL_TOKEN_SUFFIX}`;
}
