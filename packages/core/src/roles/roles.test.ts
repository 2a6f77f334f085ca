import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { employeeRoleLabel, isAdminOrManagerRole, isOwnerOrAdminRole, normalizeRole } from './roles';
import { assertCanDeleteOrRemoveOrders, canDeleteOrRemoveOrders, orderingHoursScope } from './staff-permissions';
import {
  canManageBrivelTenants,
  canManagePaymentMethods,
  isDoorDashPilotTenant,
  isRavevureVovedoTenant,
} from './tenant-rights';

test.each([
  [' ROLE_Store-Manager ', 'store_manager', false, true],
  ['Co-Owner', 'co_owner', true, true],
  ['Role Admin', '_admin', false, false],
  [{ role: 4, userRole: 'Super  Admin' }, 'super_admin', true, true],
  [7, '', false, false],
])('the role %j is %j', (role, name, owner, manager) => {
  expect([normalizeRole(role), isOwnerOrAdminRole(role), isAdminOrManagerRole(role)]).toEqual([name, owner, manager]);
});

test('an unknown role is shown as it came, a missing one as a cashier', () => {
  const labels = ['ROLE_ACCOUNTANT', 'constructor', '', undefined].map(employeeRoleLabel);
  expect(labels).toEqual(['Accountant', 'constructor', '', 'Cashier']);
});

test.each([
  [null, 'OWNER', 'CASHIER', true],
  [' ', 'CASHIER', 'OWNER', false],
  ['Admin', 'CASHIER', 'CASHIER', true],
  [5, 'OWNER', 'CASHIER', false],
  ['5', 'CASHIER', 'MANAGER', true],
  [0, 'OWNER', 'OWNER', false],
  ['1e3', 'OWNER', 'OWNER', false],
  ['9007199254740992', 'OWNER', 'OWNER', false],
])(
  'cashier %j under a %s profile, as %s, may delete orders: %s',
  (actingCashierId, profileRole, actingCashierRole, allowed) => {
    const staff = { actingCashierId, profileRole, actingCashierRole };
    expect(canDeleteOrRemoveOrders(staff)).toBe(allowed);
    if (!allowed) expect(() => assertCanDeleteOrRemoveOrders(staff)).toThrow('Only an active manager');
  },
);

test.each([
  ['manager', 'cashier', 'tenant'],
  ['cashier', 'manager', 'active-store'],
  ['store_manager', 'store_manager', 'none'],
])('a %s profile with a %s acting sets ordering hours for: %s', (profileRole, actingCashierRole, scope) => {
  expect(orderingHoursScope({ profileRole, actingCashierRole })).toBe(scope);
});

test('without a configured tenant, a missing tenant has no special right', () => {
  expect(canManagePaymentMethods({ tenantSlug: '' })).toBe(false);
  expect(canManageBrivelTenants({ profileRole: 'OWNER' })).toBe(false);
  expect([isRavevureVovedoTenant(null), isDoorDashPilotTenant('_brivel')]).toEqual([false, false]);
});

test('the configured tenants have theirs', () => {
  Object.assign(testDevice.buildConfig, { OPERATOR_TENANT_SLUG: 'headoffice', DOORDASH_PILOT_TENANT: 'tacoshop' });
  const cashier = { tenantSlug: ' HeadOffice ', profileRole: 'CASHIER' };
  expect([canManagePaymentMethods(cashier), canManageBrivelTenants(cashier)]).toEqual([true, false]);
  expect(canManageBrivelTenants({ ...cashier, cashierId: 'Admin' })).toBe(true);
  expect(canManageBrivelTenants({ tenantSlug: 'head-office', profileRole: 'OWNER' })).toBe(false);
  expect([isRavevureVovedoTenant('Head-Office'), isDoorDashPilotTenant('Taco_Shop_BRIVEL')]).toEqual([true, true]);
});
