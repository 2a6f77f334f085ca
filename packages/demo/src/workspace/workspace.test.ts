import { expect, test } from 'vitest';
import { demoBusiness } from '../testing/demo-business';
import { LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from './pins';

test.each([
  ['01', LOCAL_DEMO_PIN, { valid: true, hasPin: true }],
  ['2', LOCAL_DEMO_STAFF_PIN, { valid: true, hasPin: true }],
  ['2', LOCAL_DEMO_PIN, { valid: false, hasPin: true }],
  ['1', Number(LOCAL_DEMO_PIN), { valid: false, hasPin: true }],
  ['3', LOCAL_DEMO_PIN, { valid: false, hasPin: false }],
])('user %s with the PIN %j', (userId, pin, expected) => {
  expect(demoBusiness('restaurant').ask(`POST user/${userId}/verify-pin`, { pin })).toEqual(expected);
});

test('counts set the balance, other events leave it, and the history lists the newest first', () => {
  const { ask, list } = demoBusiness('restaurant');
  expect(ask('POST cash-drawer/1/events')).toMatchObject({ eventType: 'COUNT', amount: 200 });
  ask('POST cash-drawer/1/events', { eventType: 'PAID_OUT', amount: 15 });
  expect(ask('GET cash-drawer/1/close')).toMatchObject({ status: 'OPEN', currentBalance: 200 });
  expect(ask('POST cash-drawer/1/close', { totalAmount: 185 })).toMatchObject({
    status: 'CLOSED',
    currentBalance: 185,
  });
  expect(ask('POST cash-drawer/5/open', { amount: 0 })).toMatchObject({ id: 1, status: 'OPEN', currentBalance: 0 });
  const history = list('GET cash-drawer/1/history').map((event) => event.eventType);
  expect(history).toEqual(['OPEN', 'CLOSE', 'PAID_OUT', 'COUNT', 'OPEN']);
});

test.each([
  ['PUT account-settings', 'GET account-settings/', true],
  ['PUT store/1', 'GET store/42', true],
  ['PUT station', 'GET station/1', false],
  ['PUT cash-drawer', 'GET cash-drawer/1', false],
])('%s is answered; %s shows it: %s', (write, read, kept) => {
  const { record } = demoBusiness('restaurant');
  expect(record(write, { note: 'edited' })).toMatchObject({ id: 1, note: 'edited' });
  expect('note' in record(read)).toBe(kept);
  expect(demoBusiness('restaurant').record(read)).not.toHaveProperty('note');
});

test('the PIN tells whether an owner consents, and signs nobody in', () => {
  const { ask } = demoBusiness('restaurant');
  expect(ask('POST authenticate', { pin: LOCAL_DEMO_PIN })).toEqual({ userRole: 'OWNER' });
  expect(ask('POST authenticate', { pin: LOCAL_DEMO_STAFF_PIN })).toEqual({ userRole: 'CASHIER' });
  expect(() => ask('POST authenticate', { pin: '000000' })).toThrow('Use the PIN');
});

test('tables are added, and removed by their number', () => {
  const { ask, list } = demoBusiness('restaurant');
  for (const tableNumber of ['Bar 1', 'Bar 2', 7]) ask('POST table', { tableNumber });
  for (const name of ['2', '9', 'Bar%201', '7']) expect(ask(`DELETE table/${name}`)).toEqual({});
  expect(list('GET table').map((table) => table.tableNumber)).toEqual(['1', '3', 'Bar 2']);
});

test.each([
  ['restaurant', ['DINE_IN', 'TO_GO', 'PHONE_PICKUP', 'DELIVERY'], '10:00', []],
  ['cannabis', ['RETAIL', 'PHONE_PICKUP'], '09:00', [1]],
] as const)('the %s has its own order types, hours and rooms', (businessType, kinds, openingHour, rooms) => {
  const { ask, list, ids } = demoBusiness(businessType);
  expect(list('GET store/1/orderTypes/cashier').map((type) => type.kind)).toEqual(kinds);
  expect(list('GET orderTypeSettings/store/1')).toHaveLength(kinds.length);
  expect(ask('GET orderTypeSettings/store/1/orderType/1/effectiveFields')).toEqual([]);
  expect(ask('GET working-days')).toMatchObject(Array(7).fill({ workingHours: [{ openingHour }] }));
  expect(ids('GET room/store/1')).toEqual(rooms);
});
