import { device } from '@brivel/device';
import { expect, test, vi } from 'vitest';
import { generatePassword } from './generate-password';
import { emptyRosterForm, formFromRosterUser, validateRosterForm } from './roster-form';
import { contactHintText, initialsFor, rosterContainsSubmittedUser } from './roster-rules';

const FORM = { ...emptyRosterForm('Cashier'), firstName: ' Ana ', pin: '123456' };

test.each([
  [{ role: ' ', firstName: '' }, 'create', 'Choose a role.'],
  [{ firstName: ' ', pin: '' }, 'create', 'First name is required.'],
  [{ pin: 'abc' }, 'create', 'PIN is required.'],
  [{ pin: '12345' }, 'edit', 'PIN must be a 6-digit number.'],
  [{ mobileNumber: '555-0123 4' }, 'create', 'Please enter a valid 10-digit mobile number.'],
  [{ emailId: 'ana@sol' }, 'create', 'Please enter a valid email address.'],
  [{ emailId: 'a na@sol.test' }, 'create', 'Please enter a valid email address.'],
] as const)('%j is refused in mode %s', (change, mode, message) => {
  expect(validateRosterForm({ ...FORM, ...change }, mode)).toEqual({ ok: false, message });
});

test('an edit without a PIN sends none, and a number only its digits', () => {
  expect(validateRosterForm({ ...FORM, pin: '', mobileNumber: '+1 (575) 555-0123' }, 'edit')).toStrictEqual({
    ok: true,
    payload: { firstName: 'Ana', mobileNumber: '15755550123', userRole: 'Cashier' },
  });
});

test.each([
  [{ userRole: 'SHIFT_LEADER' }, 'Shift Leader'],
  ['ROLE_ADMIN', 'Admin'],
  ['', 'Employee'],
  [undefined, 'Cashier'],
])('the role %j is edited as %s', (userRole, role) => {
  expect(formFromRosterUser({ id: 1, userRole }, 'Employee').role).toBe(role);
});

test('a role that stands under its other name counts too', () => {
  expect(formFromRosterUser({ id: 1, role: 'OWNER' }, 'Employee').role).toBe('Owner');
});

test.each([
  [
    { employeeName: 'ana de luna', firstName: 'Zoe', mobileNumber: '15755550123' },
    ' Cannabis ',
    'AD',
    '(157) 555-50123',
  ],
  [{ employeeName: 'ana de luna', firstName: 'Zoe', mobileNumber: '123' }, 'retail', 'Z', null],
  [{ emailId: ' a@b.c ', mobileNumber: '5755550123' }, null, '', 'a@b.c'],
])('%j in a %s store shows as %s, %s', (fields, type, initials, contact) => {
  const user = { id: 1, ...fields };
  expect([initialsFor(user, type), contactHintText(user)]).toEqual([initials, contact]);
});

test.each([
  [{ firstName: 'ANA', lastName: ' Luna' }, 'restaurant', true],
  [{ firstName: 'Ana', lastName: 'Luna', userRole: 'MANAGER' }, 'restaurant', false],
  [{ firstName: 'Ana', lastName: 'Luna', emailId: 'other@sol.test' }, 'restaurant', false],
  [{ employeeName: 'Ana  Luna' }, 'cannabis', true],
  [{ employeeName: 'Ana  Luna' }, 'restaurant', false],
])('%j in a %s roster is the user who was sent: %s', (fields, type, isSame) => {
  const payload = { firstName: 'Ana', lastName: 'Luna', emailId: 'ana@sol.test', userRole: 'Cashier' };
  expect(rosterContainsSubmittedUser([{ id: 1, userRole: 'CASHIER', ...fields }], payload, type)).toBe(isSame);
});

test('a password throws away the bytes that would favour some characters', () => {
  vi.spyOn(device, 'randomBytes')
    .mockReturnValueOnce(Uint8Array.of(0, 248, 247))
    .mockReturnValueOnce(Uint8Array.of(63));
  expect(generatePassword(3)).toBe('A9B');
  expect(generatePassword()).toMatch(/^[A-Za-z0-9]{16}$/);
});
