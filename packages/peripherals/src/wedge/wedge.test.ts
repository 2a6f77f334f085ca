import { expect, test } from 'vitest';
import { parsePdf417 } from '../licenses/parse-license';
import { licenseText } from '../testing';
import { isScannerBurst } from './scanner-burst';
import { appendedInputText, normalizeKeyboardWedgeKey, type WedgeKeyEvent } from './wedge-keys';
import { createWedgeState, feedKey, flushIfAamva } from './wedge-state';

/** A text is a key, and a number is the gap before the next one. */
function type(...input: (string | number | WedgeKeyEvent)[]) {
  const scans: string[] = [];
  let state = createWedgeState();
  let timeMs = 1000;
  for (const each of input) {
    if (typeof each === 'number') timeMs += each;
    else {
      const step = feedKey(state, { timeMs, ...(typeof each === 'string' ? { key: each } : each) });
      state = step.state;
      if (step.completed) scans.push(step.completed);
    }
  }
  return { scans, state };
}

const keys = (text: string) => text.split('');
const withAlt = (...names: string[]) => names.map((key) => ({ key, altKey: true }));

test.each([
  [
    'a barcode completes once',
    [...keys('12'), 100, 'Shift', 'Tab', 'Backspace', 'Space', 'a', 'Enter', 'Enter'],
    ['12 a'],
    '',
  ],
  ['three characters are no scan', [...keys('123'), 'Enter'], [], ''],
  ['what a person typed before is dropped', ['x', 101, ...keys('1234'), 'NumpadEnter'], ['1234'], ''],
  ['a licence may rest between its lines', ['@', 'Enter', 500, 'Tab', 'ArrowDown', 'A'], [], '@\n\n\nA'],
  ['but not for too long', ['@', 'Enter', 501, 'A'], [], 'A'],
  ['Alt codes', withAlt('0', 'Numpad0', '2', '9', 'Insert', 'Insert', 'PageDown', 'Insert'), [], '\u001d\u001e'],
  ['an Alt code of zeros, and one broken off', [...withAlt(...keys('000003')), 'a', ...withAlt('1', '0')], [], 'a'],
  ['an endless text keeps its end', keys(`x${'1'.repeat(8192)}`), [], '1'.repeat(8192)],
])('%s', (_, input, scans, buffer) => expect(type(...input)).toMatchObject({ scans, state: { buffer } }));

test('a typed licence is held together until the flush, and then given once', () => {
  const typed = keys(licenseText()).flatMap((key): (string | WedgeKeyEvent)[] =>
    key === '\u001e' ? withAlt(...keys('0030')) : [/[\r\n]/.test(key) ? 'Enter' : key],
  );
  const { scans, state } = type(...typed);
  expect(scans).toEqual([]);
  const flushed = flushIfAamva(state);
  expect(parsePdf417(flushed.completed ?? '')).toEqual(parsePdf417(licenseText()));
  expect(flushIfAamva(flushed.state).completed).toBeUndefined();
  expect(flushIfAamva(type(...typed.slice(0, 20)).state).completed).toBeUndefined();
});

test('Ctrl makes control characters, and a field tells only what it gained', () => {
  const withCtrl = ['j', ']', '6', '-', '5', 'Enter'].map((key) => normalizeKeyboardWedgeKey({ key, ctrlKey: true }));
  expect(withCtrl).toEqual(['\n', '\u001d', '\u001e', '\u001f', 'Control', 'Control']);
  expect(normalizeKeyboardWedgeKey({ key: '@', ctrlKey: true, altKey: true })).toBe('@');
  expect([appendedInputText('12', '1234'), appendedInputText('12', '34')]).toEqual(['34', '34']);
});

test.each([
  [[0, 80, 160, 240], true],
  [[0, 10, 20], false],
  [[0, 81, 162, 243], false],
  [[0, 1, 2, 3, 4, 255], false],
  [[0, 10, 5, 20], false],
])('keys at %j ms are a burst: %s', (times, isBurst) => expect(isScannerBurst(times)).toBe(isBurst));
