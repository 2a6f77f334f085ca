import { expect, test } from 'vitest';
import { formatPersonName, normalizePersonNameFields } from './person-name';

test.each([
  ['  anne-marie \t\u00a0 ross ', 'Anne-Marie Ross'],
  ["SMITH-MCKAY o'mcdonald", "Smith-McKay O'McDonald"],
  ['d’angelo', 'D’Angelo'],
  ["a-'b", "A-'B"],
  ["MACDONALD mc mc3 mc'donald tomcat", "Macdonald Mc Mc3 Mc'Donald Tomcat"],
  ['ÉLODIE ßa', 'Élodie SSa'],
  ['\u{10428}\u{10400}', '\u{10400}\u{10428}'],
  ['  ', ''],
])('%j becomes %j', (typed, stored) => expect(formatPersonName(typed)).toBe(stored));

test('a record is copied only when a name changes, and only its texts are touched', () => {
  const tidy = { firstName: 'Ann', lastName: null };
  expect(normalizePersonNameFields(tidy)).toBe(tidy);
  expect(normalizePersonNameFields(null)).toBeNull();
  const typed = Object.freeze({ firstName: 5, lastName: 'ross', city: 'taos' });
  expect(normalizePersonNameFields(typed)).toEqual({ firstName: 5, lastName: 'Ross', city: 'taos' });
});
