import { pbkdf2Async } from '@noble/hashes/pbkdf2.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js';
import type { PinHasher } from './secrets';

// As many as an interpreted engine manages while a cashier waits. Each hash names its own count.
const ROUNDS = 10_000;

const derive = (pin: string, salt: Uint8Array, rounds: number) =>
  pbkdf2Async(sha256, pin, salt, { c: rounds, dkLen: 32 });

function equalInConstantTime(left: Uint8Array, right: Uint8Array): boolean {
  const differences = left.reduce((found, byte, index) => found | (byte ^ (right[index] ?? 0)), 0);
  return differences === 0 && left.length === right.length;
}

/** Hashes PINs where the runtime brings no slow hash of its own. */
export function createPortablePinHasher(randomBytes: (count: number) => Uint8Array): PinHasher {
  return {
    async hash(pin) {
      const salt = randomBytes(16);
      return [ROUNDS, bytesToHex(salt), bytesToHex(await derive(pin, salt, ROUNDS))].join(':');
    },
    async matches(pin, hashed) {
      const [rounds, salt = '', hash = ''] = hashed.split(':');
      return equalInConstantTime(await derive(pin, hexToBytes(salt), Number(rounds)), hexToBytes(hash));
    },
  };
}
