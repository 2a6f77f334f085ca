/** A key becomes a file's name, so nothing but a hash may pass. */
export function checkPrintCacheKey(key: string): string {
  if (!/^[0-9a-f]{64}$/i.test(key)) throw new Error('Invalid print cache key.');
  return key.toLowerCase();
}
