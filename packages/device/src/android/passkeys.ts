import type { Passkeys } from '../device.types';
import { nativeOperation } from './native-modules';

const MODULE = 'BrivelPasskeys';

/** The module takes options and gives credentials as JSON text, as the system's credential manager does. */
export function loadPasskeys(): Passkeys | null {
  const isSupported = nativeOperation(MODULE, 'isSupported');
  const create = nativeOperation(MODULE, 'create');
  const get = nativeOperation(MODULE, 'get');
  if (!isSupported || !create || !get) return null;
  return {
    isSupported: async () => Boolean(await isSupported()),
    create: async (options) => readCredential(await create(JSON.stringify(options))),
    get: async (options) => readCredential(await get(JSON.stringify(options))),
  };
}

function readCredential(answer: unknown): unknown {
  if (typeof answer !== 'string') throw new Error('The device gave no passkey.');
  return JSON.parse(answer);
}
