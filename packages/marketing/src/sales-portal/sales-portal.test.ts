import { expect, test } from 'vitest';
import { commissionTotals, salesmanMetrics } from './figures';
import { validatePairingForm, validateSalesLeadForm, validateSalesSetupForm, validateSalesTaskForm } from './forms';

test.each([
  [validateSalesLeadForm({ companyName: 'Taco', email: 'a@b', phone: '1' }), 'Enter a valid email address.'],
  [validateSalesLeadForm({ companyName: 'Taco', phone: ' ' }), 'Add an email or phone number.'],
  [validateSalesSetupForm({ businessName: ' ', businessType: 'retail' }), 'Business name is required.'],
  [validateSalesTaskForm({ title: 'Call', dueAt: '2026-02-30' }), 'Enter a valid due date.'],
  [validatePairingForm({ tenantName: 'taco', storeId: '3', stationId: '' }), 'Station must be a positive number.'],
])('refusal %#', (verdict, message) => expect(verdict).toEqual({ ok: false, message }));

test('accepted forms come back cleaned', () => {
  const setup = {
    businessName: ' Taco ',
    businessType: 'retail',
    ownerPhone: ' 555 ',
    city: 'Taos',
    zip: '87571',
    website: ' ',
  };
  expect(validateSalesSetupForm(setup)).toStrictEqual({
    ok: true,
    companyName: 'Taco',
    phone: '555',
    notes: 'Guided mobile setup for retail.\nOwner phone: 555\nAddress: Taos, 87571',
  });
  expect(validateSalesTaskForm({ title: ' Call ', dueAt: '2026-05-01' })).toEqual({
    ok: true,
    title: 'Call',
    dueAt: Date.UTC(2026, 4, 1),
  });
});

test("a dashboard's 0 stands, and commissions count by their exact status", () => {
  const tasks = [{ status: 'done' }, {}, { status: 'OPEN' }];
  const figures = salesmanMetrics({
    dashboard: { openLeadCount: 0 },
    leads: [{}],
    opportunities: [{}],
    tasks,
    notifications: [{ read: true }, {}],
  });
  expect(figures.map(({ value }) => value)).toEqual([0, 1, 2, 1, 0]);
  const commissions = ['PENDING', 'pending', 'APPROVED', 'APPROVED'].map((status) => ({
    status,
    commissionAmountCents: 150,
  }));
  expect(commissionTotals(commissions, [{ status: 'PAID', amountCents: 40 }, { amountCents: 9 }])).toEqual({
    pending: 150,
    approved: 300,
    paid: 40,
  });
});
