import { buildSettings } from '@brivel/core';
import { asList, asRecord, isRecord, stringOrNull, type UnknownRecord, withoutAbsent } from '@brivel/core/values';

const numberOrNull = (value: unknown): number | null => (typeof value === 'number' ? value : null);
const lengthOrNull = (value: unknown): number | null =>
  typeof value === 'string' || Array.isArray(value) ? value.length : null;

/** A page takes the relying party from its own address. An app has none, so it is filled in where the service left it out. */
export function prepareNativePasskeyOptions(options: unknown, kind: 'get' | 'create'): UnknownRecord {
  if (!isRecord(options)) throw new Error('The biometric server returned invalid passkey options.');
  // An empty id is refused everywhere. Without any, a browser still has its own address to go by.
  const ownId = buildSettings.PASSKEY_RP_ID || undefined;
  if (kind === 'get') return stringOrNull(options.rpId)?.trim() ? options : withoutAbsent({ ...options, rpId: ownId });

  const party = asRecord(options.rp);
  if (stringOrNull(party.id)?.trim()) return options;
  return { ...options, rp: withoutAbsent({ name: 'Brivel', ...party, id: ownId }) };
}

/** What the device was asked, for a failure report. Of the challenge and the user's id only the lengths are told. */
export function passkeyRequestSummary(options: unknown, expiresAt?: unknown): string | null {
  if (!isRecord(options)) return null;
  const party = asRecord(options.rp);
  const selection = asRecord(options.authenticatorSelection);
  const algorithms = asList(options.pubKeyCredParams).map((parameters) => Number(asRecord(parameters).alg));
  const summary = {
    rpId: stringOrNull(options.rpId) ?? stringOrNull(party.id),
    rpName: stringOrNull(party.name),
    timeout: numberOrNull(options.timeout),
    expiresAt: numberOrNull(expiresAt),
    attestation: stringOrNull(options.attestation),
    authenticatorAttachment: stringOrNull(selection.authenticatorAttachment),
    residentKey: stringOrNull(selection.residentKey),
    userVerification: stringOrNull(selection.userVerification),
    challengeLength: lengthOrNull(options.challenge),
    userIdLength: lengthOrNull(asRecord(options.user).id),
    excludeCredentialCount: asList(options.excludeCredentials).length,
    algorithms: algorithms.filter(Number.isFinite),
  };
  return `request=${JSON.stringify(summary)}`;
}
