import { systemClock } from '../clock';
import { LICENSE_GAP_MS, LICENSE_HEADER, MAX_GAP_MS, type KeyPress } from './scan-splitter';
import type { HidLicenseScanEvent } from './scanners.types';

const MAX_LENGTH = 8192;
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

/** Puts a licence together from its keys. It holds line ends of its own, so only a silence ends it. */
export function createLicenseCollector(onScan: (scan: Omit<HidLicenseScanEvent, 'epoch'>) => void) {
  let text = '';
  let altDigits = '';
  let first = { pressedAt: 0, heardAt: 0 };
  let last = first;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    clearTimeout(timer);
    text = '';
    altDigits = '';
  }

  function finish(): void {
    const barcode = text;
    cancel();
    if (barcode.length > MAX_LENGTH || !LICENSE_HEADER.test(barcode)) return;
    onScan({
      barcode,
      inputDurationMs: last.pressedAt - first.pressedAt,
      eventDurationMs: Math.round(last.heardAt - first.heardAt),
      quietMs: Math.round(systemClock.monotonic() - last.heardAt),
    });
  }

  /** Alt with four digits is one character, by its code. */
  function read(press: KeyPress): string {
    const isDigit = press.isAlt === true && /^\d$/.test(press.key);
    altDigits = isDigit ? altDigits + press.key : '';
    if (!isDigit) return characterOf(press);
    if (altDigits.length < 4) return '';
    const code = Number(altDigits);
    altDigits = '';
    return code > 0 ? String.fromCharCode(code) : '';
  }

  function feed(press: KeyPress): void {
    const now = { pressedAt: press.timeMs, heardAt: systemClock.monotonic() };
    // Until the header is in, the keys may be a person's, typing an e-mail address.
    const mayRest = text.includes('\n') || LICENSE_HEADER.test(text);
    if (now.pressedAt - last.pressedAt > (mayRest ? LICENSE_GAP_MS : MAX_GAP_MS)) finish();
    last = now;

    const character = read(press);
    if (text === '' && character !== '@') return;
    if (text === '') first = now;
    if (text.length <= MAX_LENGTH) text += character;
    clearTimeout(timer);
    timer = setTimeout(finish, LICENSE_GAP_MS);
  }

  return { feed, cancel };
}
