const YES = ['true', '1', 'yes', 'y', 'on', 'enabled'];
const NO = ['false', '0', 'no', 'n', 'off', 'disabled'];

/** The service's switches are texts, which stores and older versions have written in many words. */
export function readFlag(value: unknown, fallback: boolean): boolean {
  if (typeof value === 'boolean' || typeof value === 'number') return Boolean(value);
  const word = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return YES.includes(word) || (fallback && !NO.includes(word));
}
