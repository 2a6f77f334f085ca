import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { KeyPress } from './key-reader';
import { createScanSplitter } from './scan-splitter';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const NAMES: Record<string, string> = { '\n': 'Enter', '\t': 'Tab', '^': 'Shift' };
const altCode = (character: string) => String(character.charCodeAt(0)).padStart(4, '0');

/** Texts are typed with `gapMs` between their keys; a number is a pause. */
function type(gapMs: number, input: readonly (string | number)[], facts: Partial<KeyPress> = {}) {
  const scans: string[] = [];
  const split = createScanSplitter((barcode) => scans.push(barcode));
  /** What would press the button that has the focus. */
  let passed = '';
  for (const piece of input) {
    if (typeof piece === 'number') vi.advanceTimersByTime(piece);
    for (const character of typeof piece === 'string' ? piece : '') {
      vi.advanceTimersByTime(gapMs);
      const isScanners = split({ key: NAMES[character] ?? character, timeMs: Date.now(), ...facts });
      if (!isScanners && /\s/.test(character)) passed += character;
    }
  }
  vi.advanceTimersByTime(500);
  return { scans, passed };
}

const ELEMENTS = 'DCSMIDDLETON\nDADDAVID\nDAG12 HIDDEN HILLS RD\nDBB01151990';

test.each<[string, number, (string | number)[], string[], string?]>([
  ['scans end at Enter or Tab', 8, ['0123456\n^A^B-12\t'], ['0123456', 'AB-12']],
  ['a weak radio link is slow', 75, ['0123456\n'], ['0123456']],
  ['a rest tears no code apart', 8, ['0123', 90, '456\n'], ['0123456']],
  ['a line may end twice', 8, ['0123456\n\n765 4321\t\n'], ['0123456', '765 4321']],
  ["a person's typing is no scan", 95, ['0123 456\n'], [], '\n'],
  ["a person's Enter after a scan is their own", 8, ['0123456\n', 150, '\n'], ['0123456'], '\n'],
  ['a stray key does not join the next scan', 8, ['x', 300, '0123456\n'], ['0123456']],
  ['a late Enter ends nothing', 8, ['0123456', 300, '\n'], [], '\n'],
  ['three characters are too few', 8, ['123\n'], [], '\n'],
  ['an endless run is dropped whole', 8, ['7'.repeat(600), '\n'], [], '\n'],
  ['a code may begin like a licence', 8, ['DADDY10\n', 300, '0123456\n'], ['DADDY10', '0123456']],
  [
    'a licence is one scan',
    8,
    [`@\nANSI 6360\n${ELEMENTS}\n`, 600, '0123456\n'],
    [`@\nANSI 6360\n${ELEMENTS}`, '0123456'],
  ],
  ['so is one that rests', 8, ['@', 90, '\n', 400, 'ANSI 6360\n', 400, ELEMENTS], [`@\nANSI 6360\n${ELEMENTS}`]],
  ['so is one without its first line', 8, [`ANSI 6360\n${ELEMENTS}\n`], [`ANSI 6360\n${ELEMENTS}`]],
  ['so is one without a header', 8, [`${ELEMENTS}\n`], [ELEMENTS]],
  ['so is one that keeps only its first line', 8, [`@\n${ELEMENTS}\n`], [`@\n${ELEMENTS}`]],
  ['so is one that says what it is', 8, [`]L0@\nANSI 6360\n${ELEMENTS}\n`], [`]L0@\nANSI 6360\n${ELEMENTS}`]],
])('%s', (_, gapMs, input, scans, passed = '') => expect(type(gapMs, input)).toEqual({ scans, passed }));

test('Alt with four digits is one character', () => {
  expect(type(5, Array.from('012345\r', altCode), { isAlt: true }).scans).toEqual(['012345']);
});
