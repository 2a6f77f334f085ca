const MAX_BASE64_CHARACTERS = 16_777_216;

/** Padded, without blanks or line breaks. A pattern for the whole text would overflow the stack at this size. */
export function isPrinterBase64(value: unknown): value is string {
  if (typeof value !== 'string' || value.length > MAX_BASE64_CHARACTERS || value.length % 4 !== 0) return false;
  return !/[^A-Za-z0-9+/]/.test(value.slice(0, -2)) && /^(?:[A-Za-z0-9+/][A-Za-z0-9+/=]|==)$/.test(value.slice(-2));
}
