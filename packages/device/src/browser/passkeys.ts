import type { Passkeys } from '../device.types';

/** The browser checks the options itself and says which member is wrong. */
interface OptionReaders {
  parseCreationOptionsFromJSON(options: object): PublicKeyCredentialCreationOptions;
  parseRequestOptionsFromJSON(options: object): PublicKeyCredentialRequestOptions;
}

/** A passkey belongs to a domain name, and of the host's two addresses only "localhost" is one. */
export function loadPasskeys(): Passkeys | null {
  if (location.hostname !== 'localhost' || typeof PublicKeyCredential === 'undefined') return null;
  if (typeof PublicKeyCredential.parseCreationOptionsFromJSON !== 'function') return null;
  const readers: OptionReaders = PublicKeyCredential;
  return {
    isSupported: () => PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable(),
    create: async (options) =>
      asJson(await navigator.credentials.create({ publicKey: readers.parseCreationOptionsFromJSON(options) })),
    get: async (options) =>
      asJson(await navigator.credentials.get({ publicKey: readers.parseRequestOptionsFromJSON(options) })),
  };
}

function asJson(credential: Credential | null): unknown {
  if (!(credential instanceof PublicKeyCredential)) throw new Error('The browser gave no passkey.');
  return credential.toJSON();
}
