/*
 * Follows a product's effects and terpenes from stored data to editor texts and back to numbers.
 * Reading drops what it can't show, whereas sending throws on the first error.
 */
import { expect, test } from 'vitest';
import { cannabisProductProfile, cannabisProductProfileError, cannabisProductProfilePayload } from '.';

const terpene = <Value>(name: string, value: Value, unit = '%') => ({ name, value, unit });

test('a stored profile is cleaned for the editor and sent back with numbers', () => {
  // Myrcene at 120% is dropped before its name is taken, so the 120 mg entry is kept and the third
  // one is the duplicate. Limonene goes because its stored amount is a text, while a null amount
  // stays as a blank.
  const profile = cannabisProductProfile({
    effects: ['Happy', 'Calm', 'Happy', 'Hungry'],
    terpenes: [
      null,
      terpene('Myrcene', 120),
      terpene('Myrcene', 120, 'mg'),
      terpene('Myrcene', 1),
      terpene('Limonene', '5'),
      terpene('Linalool', null),
    ],
  });
  expect(profile).toEqual({
    effects: ['Calm', 'Happy'],
    terpenes: [terpene('Myrcene', '120', 'mg'), terpene('Linalool', '')],
  });
  expect(cannabisProductProfilePayload(profile).terpenes).toEqual([
    terpene('Myrcene', 120, 'mg'),
    terpene('Linalool', null),
  ]);
  expect(cannabisProductProfile('broken')).toEqual({ effects: [], terpenes: [] });
});

// 60 and 40 make exactly 100 and pass, one millionth more fails, and milligrams are left out of
// the total. An unknown name shares the message for duplicates.
test.each([
  [terpene('Limonene', ' 40 '), null],
  [terpene('Limonene', '77.250125', 'mg'), null],
  [terpene('Limonene', '40.000001'), 'Terpene percentages cannot total more than 100%.'],
  [terpene('Myrcene', ''), 'Choose each terpene only once.'],
  [terpene('Garlic', ''), 'Choose each terpene only once.'],
  [terpene('Limonene', '', 'oz'), 'Choose a valid terpene unit.'],
])('beside 60 percent of myrcene: %j', (second, error) => {
  expect(cannabisProductProfileError({ effects: [], terpenes: [terpene('Myrcene', '60'), second] })).toBe(error);
});

test('nothing invalid is sent', () => {
  expect(() => cannabisProductProfilePayload({ effects: ['Calm', 'Calm'], terpenes: [] })).toThrow('Choose effects');
  // These fail in turn for a seventh decimal, a sign, no digit before the point, none after it, an
  // exponent, and being one above the largest amount.
  for (const amount of ['7.2501255', '-1', '.5', '5.', '1e3', '1000000000000']) {
    const profile = { effects: [], terpenes: [terpene('Myrcene', amount, 'mg')] };
    expect(() => cannabisProductProfilePayload(profile)).toThrow('up to six decimal places');
  }
});
