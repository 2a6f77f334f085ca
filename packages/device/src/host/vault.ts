import { createCipheriv, createDecipheriv, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { KeyValueStorage } from '../device.types';
import type { PinHasher, Vault } from '../secrets/secrets';

const CIPHER = 'aes-256-gcm';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

function readOrCreateKey(path: string): Buffer {
  if (!existsSync(path)) {
    // Whole or not at all: half a key would lock every later secret away.
    writeFileSync(`${path}.new`, randomBytes(32), { mode: 0o600, flush: true });
    renameSync(`${path}.new`, path);
  }
  return readFileSync(path);
}

/** Encrypts each value, bound to its name so that it can't be moved under another one. */
export function createVault(storage: KeyValueStorage, keyPath: string): Vault {
  const key = readOrCreateKey(keyPath);

  function seal(name: string, value: string): string {
    const nonce = randomBytes(NONCE_BYTES);
    const cipher = createCipheriv(CIPHER, key, nonce).setAAD(Buffer.from(name, 'utf16le'));
    const secret = Buffer.concat([cipher.update(value, 'utf16le'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), secret]).toString('base64');
  }

  function unseal(name: string, stored: string): string {
    const sealed = Buffer.from(stored, 'base64');
    try {
      const decipher = createDecipheriv(CIPHER, key, sealed.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES })
        .setAAD(Buffer.from(name, 'utf16le'))
        .setAuthTag(sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
      const secret = sealed.subarray(NONCE_BYTES + TAG_BYTES);
      return Buffer.concat([decipher.update(secret), decipher.final()]).toString('utf16le');
    } catch (cause) {
      throw new Error('A stored secret is damaged, or its key was replaced.', { cause });
    }
  }

  return {
    async getItem(name) {
      const stored = await storage.getItem(name);
      return stored === null ? null : unseal(name, stored);
    },
    setItem: (name, value) => storage.setItem(name, seal(name, value)),
    removeItem: (name) => storage.removeItem(name),
  };
}

const derive = (pin: string, salt: Buffer) =>
  new Promise<Buffer>((resolve, reject) =>
    scrypt(pin, salt, 32, (error, hash) => (error ? reject(error) : resolve(hash))),
  );

export const scryptPinHasher: PinHasher = {
  async hash(pin) {
    const salt = randomBytes(16);
    return `${salt.toString('hex')}:${(await derive(pin, salt)).toString('hex')}`;
  },
  async matches(pin, hashed) {
    const [salt = '', hash = ''] = hashed.split(':');
    return timingSafeEqual(await derive(pin, Buffer.from(salt, 'hex')), Buffer.from(hash, 'hex'));
  },
};
