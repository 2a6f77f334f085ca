import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** As 64 lower-case hex digits. */
export const sha256OfBytes = (bytes: Uint8Array): string => bytesToHex(sha256(bytes));

/** SHA-256 of the text's UTF-8 bytes, as 64 lower-case hex digits. */
export function sha256Namespace(text: string): string {
  // The encoder would put one and the same mark for every unpaired surrogate, and two owners could share a namespace.
  if (/[\uD800-\uDFFF]/u.test(text)) throw new Error('The text cannot be encoded as UTF-8.');
  return sha256OfBytes(utf8ToBytes(text));
}
