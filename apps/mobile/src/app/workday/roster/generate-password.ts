import { device } from '@brivel/device';

const CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

/** 4 × 62. The bytes from here on would favour the first eight characters. */
const FAIR_BYTES = 248;

export function generatePassword(length = 16): string {
  let password = '';
  while (password.length < length) {
    for (const byte of device.randomBytes(length - password.length)) {
      if (byte < FAIR_BYTES) password += CHARACTERS.charAt(byte % CHARACTERS.length);
    }
  }
  return password;
}
