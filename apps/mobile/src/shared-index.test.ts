/*
 * Checks through the index that a PIN of three digits is refused while four and eight pass, and
 * that a business's capabilities switch sections on.
 */
import { expect, test } from 'vitest';
import { buildAppSections, isValidAdminPin } from './shared-index';

test("of the two PIN rules, the index carries the service's", () => {
  expect(['123', '1234', '12345678'].map(isValidAdminPin)).toEqual([false, true, true]);
});

test.each([
  ['a restaurant', { tables: true, kitchenRouting: true }, ['tables', 'kitchen'], ['Restaurant priority feature.']],
  ['a dispensary', { cannabisCompliance: true }, ['cannabis'], []],
  ['a shop', { retailFastCheckout: true }, ['retail'], []],
])('the sections of %s', (_, capabilities, enabled, notes) => {
  const none = { tables: false, kitchenRouting: false, cannabisCompliance: false, retailFastCheckout: false };
  const sections = buildAppSections({ businessCapabilities: { ...none, ...capabilities } });
  // The list is always whole: catalog, cart and checkout, plus the four that depend on a
  // capability. A missing capability leaves its section in place, disabled.
  expect(sections).toHaveLength(7);
  expect(sections.filter((section) => section.enabled).map(({ id }) => id)).toEqual([
    'catalog',
    'cart',
    'checkout',
    ...enabled,
  ]);
  expect(sections.flatMap(({ note }) => note ?? [])).toEqual(notes);
});
