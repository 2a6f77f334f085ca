import { getRandomBytes } from 'expo-crypto';
import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { Secrets } from '../device.types';
import { toPlainKey } from '../secrets/plain-key';
import { createPortablePinHasher } from '../secrets/portable-pin-hasher';
import { createSecrets, type Vault } from '../secrets/secrets';
import { nativeOperation } from './native-modules';

function ownSecureStore(): Secrets | null {
  const [getItem, setItem, removeItem, savePin, verifyPin] = [
    'getItem',
    'setItem',
    'removeItem',
    'saveOfflinePin',
    'verifyOfflinePin',
  ].map((name) => nativeOperation('BrivelOfflineCredentials', name));
  if (!getItem || !setItem || !removeItem || !savePin || !verifyPin) return null;

  return {
    async getItem(key) {
      const value = await getItem(key);
      return typeof value === 'string' ? value : null;
    },
    async setItem(key, value) {
      await setItem(key, value);
    },
    async removeItem(key) {
      await removeItem(key);
    },
    async saveOfflinePin(key, pin) {
      await savePin(key, pin);
    },
    verifyOfflinePin: async (key, pin) => (await verifyPin(key, pin)) === true,
  };
}

const expoVault: Vault = {
  getItem: (key) => getItemAsync(toPlainKey(key)),
  setItem: (key, value) => setItemAsync(toPlainKey(key), value),
  removeItem: (key) => deleteItemAsync(toPlainKey(key)),
};

export const secrets: Secrets = ownSecureStore() ?? createSecrets(expoVault, createPortablePinHasher(getRandomBytes));
