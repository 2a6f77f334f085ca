import type { KeyValueStorage, Secrets } from '../device.types';
import { createTurns } from '../turns';

/** Storage that is encrypted at rest. */
export type Vault = Pick<KeyValueStorage, 'getItem' | 'setItem' | 'removeItem'>;

export interface PinHasher {
  /** A text that holds a fresh salt and the slow hash. */
  hash(pin: string): Promise<string>;
  matches(pin: string, hashed: string): Promise<boolean>;
}

export function createSecrets(vault: Vault, hasher: PinHasher): Secrets {
  // Hashing takes a while; without turns a PIN would be written after the removal that followed it.
  const inTurn = createTurns();
  // Kept apart, so that no key reads or replaces a PIN's hash as an item.
  const itemKey = (key: string) => `item.${key}`;
  const pinKey = (key: string) => `pin.${key}`;

  return {
    getItem: (key) => inTurn(() => vault.getItem(itemKey(key))),
    setItem: (key, value) => inTurn(() => vault.setItem(itemKey(key), value)),
    removeItem: (key) =>
      inTurn(async () => {
        await vault.removeItem(pinKey(key));
        await vault.removeItem(itemKey(key));
      }),
    saveOfflinePin: (key, pin) => inTurn(async () => vault.setItem(pinKey(key), await hasher.hash(pin))),
    verifyOfflinePin: (key, pin) =>
      inTurn(async () => {
        const hashed = await vault.getItem(pinKey(key));
        return hashed !== null && hasher.matches(pin, hashed);
      }),
  };
}
