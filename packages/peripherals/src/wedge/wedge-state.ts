import { device } from '@brivel/device';
import { looksLikeAamva } from '../licenses/parse-license';
import { altDigitOf, type WedgeKeyEvent } from './wedge-keys';

/** What a scanner that types like a keyboard has sent so far. The caller keeps it, one for each field. */
export interface WedgeState {
  readonly buffer: string;
  /** 0 before the first key. */
  readonly lastKeyAt: number;
  /** The digits of an Alt code that still waits for its fourth. */
  readonly altCode: string;
}

export interface WedgeStep {
  readonly state: WedgeState;
  /** The text of the scan that this step has ended. */
  readonly completed?: string;
}

export interface WedgeOptions {
  /** After a longer pause the keys so far were a person's, and are dropped. */
  readonly quietWindowMs: number;
  readonly minLength: number;
  readonly maxLength: number;
}

export const DEFAULT_WEDGE_OPTIONS: WedgeOptions = { quietWindowMs: 100, minLength: 4, maxLength: 8192 };
/** A scanner rests between the lines of a licence. */
export const AAMVA_WEDGE_QUIET_WINDOW_MS = 500;

const ENTER_KEYS = ['Enter', 'NumpadEnter'];
const LICENSE_LINE_KEYS = [...ENTER_KEYS, 'Tab', 'ArrowDown'];

const isLicenseLike = (buffer: string) => buffer.startsWith('@') || buffer.includes('ANSI ');

export function createWedgeState(): WedgeState {
  return { buffer: '', lastKeyAt: 0, altCode: '' };
}

export function wedgeQuietWindowMs(buffer: string, options = DEFAULT_WEDGE_OPTIONS): number {
  return isLicenseLike(buffer) ? AAMVA_WEDGE_QUIET_WINDOW_MS : options.quietWindowMs;
}

/** Enter completes a barcode. In a licence it only ends a line: that is completed by `flushIfAamva`. */
export function feedKey(state: WedgeState, event: WedgeKeyEvent, options = DEFAULT_WEDGE_OPTIONS): WedgeStep {
  const { key } = event;
  if (!key) return { state };
  const lastKeyAt = event.timeMs ?? device.clock.now();
  const hasPaused = state.lastKeyAt > 0 && lastKeyAt - state.lastKeyAt > wedgeQuietWindowMs(state.buffer, options);
  const { buffer, altCode } = hasPaused ? createWedgeState() : state;
  const append = (text: string): WedgeStep => ({
    state: { buffer: (buffer + text).slice(-options.maxLength), lastKeyAt, altCode: '' },
  });

  const digit = altDigitOf(event);
  if (digit) {
    const digits = altCode + digit;
    if (digits.length < 4) return { state: { buffer, lastKeyAt, altCode: digits } };
    return append(Number(digits) > 0 ? String.fromCodePoint(Number(digits)) : '');
  }
  if (LICENSE_LINE_KEYS.includes(key) && isLicenseLike(buffer)) return append('\n');
  if (ENTER_KEYS.includes(key)) {
    const emptied = { buffer: '', lastKeyAt, altCode: '' };
    return buffer.length >= options.minLength ? { state: emptied, completed: buffer } : { state: emptied };
  }
  if (key === 'Space') return append(' ');
  // Every other named key, Backspace too, types nothing.
  return append(key.length === 1 ? key : '');
}

/** For the caller's timer, once the keys have stopped. */
export function flushIfAamva(state: WedgeState): WedgeStep {
  return looksLikeAamva(state.buffer) ? { state: createWedgeState(), completed: state.buffer } : { state };
}
