import { create, get, isSupported } from 'react-native-passkeys';
import type { Passkeys } from '../device.types';
import { isRecord } from '../unknown';

type CreateOptions = Parameters<typeof create>[0];
type GetOptions = Parameters<typeof get>[0];

// The native side checks the rest, and names what it misses.
const canGet = (options: unknown): options is GetOptions => isRecord(options) && typeof options.challenge === 'string';
const canCreate = (options: unknown): options is CreateOptions =>
  isRecord(options) && typeof options.challenge === 'string' && isRecord(options.rp) && isRecord(options.user);

const INCOMPLETE = 'The passkey request is incomplete.';

/** The library adds a function to what it answers, which must not travel on. */
function asJson(credential: object | null): unknown {
  if (!credential) throw new Error('The device gave no passkey.');
  return JSON.parse(JSON.stringify(credential));
}

export const passkeys: Passkeys = {
  isSupported: async () => isSupported(),
  async create(options) {
    if (!canCreate(options)) throw new Error(INCOMPLETE);
    return asJson(await create(options));
  },
  async get(options) {
    if (!canGet(options)) throw new Error(INCOMPLETE);
    return asJson(await get(options));
  },
};
