/*
 * Checks how a stored cashier reference is shown, matched to a profile and cut to an initial.
 */
import { expect, test } from 'vitest';
import { cashierIdMatchesProfile, formatStoredCashierLabel, initialFromDisplayName } from './cashier-labels';

test.each([
  [' 42 ', 'Cashier #42', true],
  ['front desk', 'Front desk', true],
  ['Front Desk', 'Front Desk', false],
  ['ana@CASA.test', 'ana@CASA.test', true],
  ['ADMIN', 'Administrator', false],
  ['', 'Unknown', false],
])('the stored cashier %j', (stored, label, matches) => {
  // The trailing space shows that the profile is trimmed too. Letter case is ignored for the
  // e-mail address but not for the user name.
  const profile = { id: 42, userName: 'front desk ', emailId: 'Ana@casa.test' };
  expect([formatStoredCashierLabel(stored), cashierIdMatchesProfile(stored, profile)]).toEqual([label, matches]);
});

test('initials', () => expect([' ñora', '', null].map(initialFromDisplayName)).toEqual(['Ñ', '?', '?']));
