import { createKeyReader, type KeyPress } from './key-reader';
import { isLicenseText, LICENSE_GAP_MS, mayBecomeLicense } from './license-text';

/** Scanners type a character every few milliseconds, but over a weak radio link hardly faster than a quick person. */
export const MAX_GAP_MS = 100;
const MAX_AVERAGE_GAP_MS = 80;
const MIN_LENGTH = 4;
const MAX_LENGTH = 512;
const MAX_LICENSE_LENGTH = 8192;

/**
 * Finds the scans in a stream of keys: a quick run of characters that Enter or Tab ends, or a licence with all its lines.
 * Answers whether the key is surely a scanner's, and must not also press whatever has the focus.
 */
export function createScanSplitter(onScan: (barcode: string) => void): (press: KeyPress) => boolean {
  const read = createKeyReader();
  let text = '';
  let lastAt = Number.NEGATIVE_INFINITY;
  let quickGaps: number[] = [];
  let hasJustScanned = false;
  let silence: ReturnType<typeof setTimeout> | undefined;

  function finish(): void {
    clearTimeout(silence);
    const typed = text;
    text = '';
    quickGaps = [];
    if (isLicenseText(typed)) {
      if (typed.length <= MAX_LICENSE_LENGTH) onScan(typed.trim());
      return;
    }
    // What follows the last line end was a stray key, or a person's.
    for (const line of typed.split('\n').slice(0, -1)) if (isBarcode(line)) onScan(barcodeOf(line));
  }

  function endLine(): boolean {
    // Some scanners end a line twice, with Tab and Enter or with two Enters.
    if (text === '') return hasJustScanned;
    const isSlow = quickGaps.reduce((sum, gap) => sum + gap, 0) > quickGaps.length * MAX_AVERAGE_GAP_MS;
    if (isSlow && !text.startsWith('@')) text = '';
    if (mayBecomeLicense(text)) {
      add('\n');
      return true;
    }
    hasJustScanned = isBarcode(text);
    text += '\n';
    finish();
    return hasJustScanned;
  }

  function add(character: string): void {
    if (text.length <= MAX_LICENSE_LENGTH) text += character;
    clearTimeout(silence);
    if (mayBecomeLicense(text)) silence = setTimeout(finish, LICENSE_GAP_MS);
  }

  return (press) => {
    const gap = press.timeMs - lastAt;
    lastAt = press.timeMs;
    if (gap > (mayBecomeLicense(text) ? LICENSE_GAP_MS : MAX_GAP_MS)) finish();
    if (gap > MAX_GAP_MS) hasJustScanned = false;
    else if (text) quickGaps.push(gap);

    const character = read(press);
    if (character === '\n' || character === '\r') return endLine();
    if (character === '') return false;
    hasJustScanned = false;
    const isBlankInside = character === ' ' && text.trim() !== '';
    add(character);
    return isBlankInside;
  };
}

const barcodeOf = (line: string) => line.replace(/\p{Cc}/gu, '').trim();
const isBarcode = (line: string) => line.length <= MAX_LENGTH && barcodeOf(line).length >= MIN_LENGTH;
