/*
 * Checks when a discount or a price change needs approval, by crossing policies with roles. The
 * price cases vary one field at a time from a cashier's change of 5 to 5.01.
 */
import { expect, test } from 'vitest';
import { discountAuthorizationRequired, managerPriceApprovalRequired } from '.';

const strict = { userPrivileges: { discountsWithoutManagerPin: false, priceUpdatesWithoutManagerPin: false } };

test.each([
  [{ features: { discountAuthorization: true } }, 'OWNER', true],
  [strict, 'CASHIER', true],
  [strict, null, true],
  [strict, 'ROLE_STORE_MANAGER', false],
  [{}, 'CASHIER', false],
  [null, 'CASHIER', false],
])('a discount under %j by %s', (policy, role, required) => {
  expect(discountAuthorizationRequired(policy, role)).toBe(required);
});

// Clearing counts as a change from 5 to 0. "5.00005" differs by 0.00005, below the 0.0001 that
// makes a change, and "five" is no finite number.
test.each([
  ['a change by a cashier', {}, true],
  ['clearing a price', { nextPrice: null }, true],
  ['a change by a manager', { role: 'manager' }, false],
  ['a policy that says nothing', { policy: {} }, false],
  ['a first price', { previousPrice: null }, false],
  ['the same price', { nextPrice: '5.00005' }, false],
  ['no number', { nextPrice: 'five' }, false],
])('price approval for %s', (_, fields, required) => {
  const change = { previousPrice: 5, nextPrice: 5.01, role: 'cashier', policy: strict, ...fields };
  expect(managerPriceApprovalRequired(change)).toBe(required);
});
