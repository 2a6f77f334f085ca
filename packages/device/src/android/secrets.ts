import { getRandomBytes } from 'expo-crypto';
import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { Secrets } from '../device.types';
import { toPlainKey } from '../secrets/plain-key';
import { createPortablePinHasher } from '../secrets/portable-pin-hasher';
import { createSecrets, type Vault } from '../secrets/secrets';

const vault: Vault = {
  getItem: (key) => getItemAsync(toPlainKey(key)),
  setItem: (key, value) => setItemAsync(toPlainKey(key), value),
  removeItem: (key) => deleteItemAsync(toPlainKey(key)),
};

export const secrets: Secrets = createSecrets(vault, createPortablePinHasher(getRandomBytes));
