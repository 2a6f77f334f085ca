const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** Strict about the alphabet, since a skipped character would shift every later byte; lenient about padding. */
export function decodePrintBase64(base64: string): Uint8Array {
  const text = base64.replace(/\s/g, '');
  let length = text.length;
  while (text[length - 1] === '=') length--;

  const bytes = new Uint8Array(Math.floor((length * 6) / 8));
  let written = 0;
  let pending = 0;
  let pendingBits = 0;
  for (let at = 0; at < length; at++) {
    const value = ALPHABET.indexOf(text.charAt(at));
    if (value < 0) throw new Error('Invalid base64 printer payload.');
    pending = ((pending << 6) | value) & 0xffff;
    pendingBits += 6;
    if (pendingBits >= 8) {
      pendingBits -= 8;
      bytes[written++] = (pending >> pendingBits) & 0xff;
    }
  }
  return bytes;
}
