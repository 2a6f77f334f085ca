/*
 * Tables of cases that pin which business type an onboarding account ends up with, and which
 * capability flags a business gets on a given host.
 */
import { expect, test } from 'vitest';
import { resolveBusinessCapabilities, resolveMobileOnboardingBusinessType } from './business-type';

test.each([
  ['Food', 'cannabis', 'restaurant'],
  ['', ' Cannabis ', 'cannabis'],
  ['bakery', 'florist', ''],
])('an account of type %j that picks %j is %j', (existing, selected, type) => {
  expect(resolveMobileOnboardingBusinessType(existing, selected)).toBe(type);
});

test.each([
  [' Retail ', 'mobile', false, ['supported', 'stripePayments', 'offlineCash']],
  ['cannabis', 'mobile', false, ['supported', 'cannabisCompliance', 'offlineCash']],
  ['restaurant', 's700', false, ['supported', 'stripePayments', 'offlineCash']],
  ['restaurant', 'browser', false, ['supported', 'stripePayments']],
  ['retail', 's700', false, []],
  ['cannabis', 'mobile', true, []],
  [null, 'mobile', false, []],
] as const)('%j on %s (reader: %s) has %j', (business, host, onReader, expected) => {
  const capabilities = Object.entries(resolveBusinessCapabilities(business, host, onReader));
  // Keeps only flags that are exactly true, so the businessType string drops out. The names come
  // in the order of the resolver's returned object, so reordering its fields breaks these rows.
  expect(capabilities.filter(([, value]) => value === true).map(([name]) => name)).toEqual(expected);
});
