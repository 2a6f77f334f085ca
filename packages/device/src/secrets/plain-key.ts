/** Spells a key in letters, digits, ".", "-" and "_" alone. No two keys get the same spelling. */
export const toPlainKey = (key: string): string =>
  key.replace(/[^A-Za-z0-9.-]/g, (unit) => `_${unit.charCodeAt(0).toString(16).padStart(4, '0')}`);
