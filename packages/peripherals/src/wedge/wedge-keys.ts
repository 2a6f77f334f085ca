export interface WedgeKeyEvent {
  /** A character, or a key's name such as "Enter". */
  readonly key?: string;
  /** The physical key's name. */
  readonly code?: string;
  readonly altKey?: boolean;
  readonly ctrlKey?: boolean;
  readonly metaKey?: boolean;
  /** Epoch milliseconds; now, when missing. */
  readonly timeMs?: number;
}

/** What the number pad's 0 to 9 are called while NumLock is off. */
const NUMPAD_NAMES = 'Insert End ArrowDown PageDown ArrowLeft Clear ArrowRight Home ArrowUp PageUp'.split(' ');

/** The digit that the key adds to an Alt code, by which scanners type control characters. */
export function altDigitOf({ key = '', code = '', altKey }: WedgeKeyEvent): string | undefined {
  if (!altKey) return undefined;
  const digit = /^(?:Numpad)?(\d)$/.exec(key)?.[1] ?? /^Numpad(\d)$/.exec(code)?.[1];
  return digit ?? (NUMPAD_NAMES.includes(key) ? String(NUMPAD_NAMES.indexOf(key)) : undefined);
}

/**
 * The character that a key stands for. With Ctrl that is a control character: Ctrl+J is a line feed.
 * No caller in the app.
 */
export function normalizeKeyboardWedgeKey({ key = '', ctrlKey, altKey, metaKey }: WedgeKeyEvent): string {
  if (!key || !ctrlKey || altKey || metaKey) return key;
  // Unshifted, the keys of "^" and "_" report "6" and "-".
  const shifted = key.toUpperCase().replace('6', '^').replace('-', '_');
  return /^[@A-Z[\\\]^_]$/.test(shifted) ? String.fromCharCode(shifted.charCodeAt(0) - 64) : 'Control';
}

/** What a text field has gained. A text that was replaced is new as a whole. */
export function appendedInputText(previous: string, next: string): string {
  return next.startsWith(previous) ? next.slice(previous.length) : next;
}
