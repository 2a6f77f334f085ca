/** A whole image as the arguments of one call would overflow the stack. */
const CHUNK_BYTES = 4096;

/** Standard base64 with padding: the form in which the printer module and the print queue take bytes. */
export function uint8ToBase64(bytes: ArrayLike<number>): string {
  const all = Uint8Array.from(bytes);
  let binary = '';
  for (let start = 0; start < all.length; start += CHUNK_BYTES) {
    binary += String.fromCharCode(...all.subarray(start, start + CHUNK_BYTES));
  }
  return btoa(binary);
}
