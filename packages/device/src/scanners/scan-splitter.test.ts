import { expect, test } from 'vitest';
import { createScanSplitter } from './scan-splitter';

/** Texts are typed with `gapMs` between their keys; a number is a pause. */
function scansOf(gapMs: number, ...input: (string | number)[]): string[] {
  const split = createScanSplitter();
  const names: Record<string, string> = { '\n': 'Enter', '\t': 'Tab', '^': 'Shift' };
  const scans: string[] = [];
  let timeMs = 0;
  for (const piece of input) {
    if (typeof piece === 'number') timeMs += piece;
    for (const character of typeof piece === 'string' ? piece : '') {
      const { barcode } = split({ key: names[character] ?? character, timeMs: (timeMs += gapMs) });
      if (barcode) scans.push(barcode);
    }
  }
  return scans;
}

test.each<[string, number, (string | number)[], string[]]>([
  ['scans end at Enter or Tab', 8, ['0123456\n^A^B-12\t'], ['0123456', 'AB-12']],
  ["a person's typing is no scan", 110, ['0123456\n'], []],
  ['a stray key does not join the next scan', 8, ['x', 300, '0123456\n'], ['0123456']],
  ['a late Enter ends nothing', 8, ['0123456', 300, '\n'], []],
  ['three characters are too few', 8, ['123\n'], []],
  ['an endless run is dropped whole', 8, ['7'.repeat(600), '\n'], []],
  ["a licence's lines are not products", 8, ['@\nANSI 6360\n', 200, 'DAQ1234\n', 600, '0123456\n'], ['0123456']],
  ['a licence without its first line ends is no product', 8, ['@ANSI 6360DAQ1234\n', 200, 'DCSDOE\n'], []],
])('%s', (_, gapMs, input, scans) => expect(scansOf(gapMs, ...input)).toEqual(scans));
