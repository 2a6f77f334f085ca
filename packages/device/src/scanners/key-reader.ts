export interface KeyPress {
  /** A character, or a key's name such as "Enter". */
  readonly key: string;
  /** When it was pressed, not when it was handled: a busy app gets a person's keys in a burst too. */
  readonly timeMs: number;
  /** Scanners send control characters with these. */
  readonly isCtrl?: boolean;
  readonly isAlt?: boolean;
}

const LINE_ENDS = ['Enter', 'Tab', 'ArrowDown'];
/** Ctrl with these keys stands for "^" and "_", which would need Shift as well. */
const UNSHIFTED: Readonly<Record<string, string>> = { '6': '^', '-': '_' };

function characterOf({ key, isCtrl }: KeyPress): string {
  if (LINE_ENDS.includes(key)) return '\n';
  if (key.length !== 1) return '';
  if (!isCtrl) return key;
  const code = (UNSHIFTED[key] ?? key.toUpperCase()).charCodeAt(0) - 64;
  return code >= 0 && code < 32 ? String.fromCharCode(code) : '';
}

/** Answers the character that a scanner means by each key, or "" while none is complete. */
export function createKeyReader(): (press: KeyPress) => string {
  let altDigits = '';

  /** Alt with four digits is one character, by its code. */
  return (press) => {
    const isDigit = press.isAlt === true && /^\d$/.test(press.key);
    altDigits = isDigit ? altDigits + press.key : '';
    if (!isDigit) return characterOf(press);
    if (altDigits.length < 4) return '';
    const code = Number(altDigits);
    altDigits = '';
    return code > 0 ? String.fromCharCode(code) : '';
  };
}
