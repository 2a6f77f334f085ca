import { isRecord } from '@brivel/core/values';

const CREDENTIAL_KEYS = [
  'saleauthorizationtoken',
  'discountauthorizationtoken',
  'manageroverridetoken',
  'accesstoken',
  'refreshtoken',
  'authorizationtoken',
  'bearertoken',
  'token',
  'clientsecret',
  'secretkey',
  'apikey',
  'authorization',
  'pin',
  'password',
  'stripekey',
] as const;

const credentialKeys: ReadonlySet<string> = new Set(CREDENTIAL_KEYS);

type OrdinaryKey<Key> = Lowercase<Key & string> extends (typeof CREDENTIAL_KEYS)[number] ? never : Key;

export type WithoutCredentials<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { [Key in keyof Value as OrdinaryKey<Key>]: Value[Key] }
    : Value;

/** A copy that may be stored in the clear. Only whole keys match, in any letter case and at any depth. */
export function scrubReceiptCredentials<Value>(value: Value): WithoutCredentials<Value>;
export function scrubReceiptCredentials(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((entry: unknown) => scrubReceiptCredentials(entry));
  if (!isRecord(value)) return value;
  const kept = Object.entries(value).filter(([key]) => !credentialKeys.has(key.toLowerCase()));
  return Object.fromEntries(kept.map(([key, member]) => [key, scrubReceiptCredentials(member)]));
}
