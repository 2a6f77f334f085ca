/** Scanners type a character every few milliseconds; a quick person needs about a hundred. */
export const MAX_GAP_MS = 60;
/** A scanner rests between the lines of a licence. */
export const LICENSE_GAP_MS = 500;
export const LICENSE_HEADER = /^@[\s\S]{0,32}ANSI /;
const MIN_LENGTH = 4;
const MAX_LENGTH = 512;

export interface KeyPress {
  /** A character, or a key's name such as "Enter". */
  readonly key: string;
  /** When it was pressed, not when it was handled: a busy app gets a person's keys in a burst too. */
  readonly timeMs: number;
  /** Scanners send control characters with these. */
  readonly isCtrl?: boolean;
  readonly isAlt?: boolean;
}

export interface KeyVerdict {
  /** The key ended a scan or a licence's line, and must not also press whatever has the focus. */
  readonly isScannersEnter: boolean;
  readonly barcode?: string;
}

/** Finds the barcodes in a stream of keys: a quick run of characters, ended by Enter or Tab. */
export function createScanSplitter(): (press: KeyPress) => KeyVerdict {
  let text = '';
  let lastAt = Number.NEGATIVE_INFINITY;

  return ({ key, timeMs, isCtrl }) => {
    if (timeMs - lastAt > (text.startsWith('@\n') ? LICENSE_GAP_MS : MAX_GAP_MS)) text = '';
    lastAt = timeMs;
    if (key !== 'Enter' && key !== 'Tab') {
      if (key.length === 1 && !isCtrl && text.length <= MAX_LENGTH) text += key;
      // Some scanners type a licence's first line ends as control characters, not as Enter.
      if (LICENSE_HEADER.test(text)) text = '@\n';
      return { isScannersEnter: false };
    }
    // A licence is no product, and its lines must not be looked up one by one.
    if (text === '@' || text.startsWith('@\n')) {
      text = '@\n';
      return { isScannersEnter: true };
    }
    const barcode = text.trim();
    const isScan = barcode.length >= MIN_LENGTH && text.length <= MAX_LENGTH;
    text = '';
    return isScan ? { isScannersEnter: true, barcode } : { isScannersEnter: false };
  };
}
