import { expect, test } from 'vitest';
import { validateGuestCrmForm } from './form-validation';
import { calculateAge, dateInputToUtcMs, parseBiotrackDate } from './guest-dates';
import { emptyGuestCrmForm, formFromGuest, type GuestCrmForm } from './guest-form';
import { buildGuestCrmPayload } from './guest-payload';
import { isSamePerson } from './same-person';
import { normalizeUsPhone } from './us-phone';

const ana: GuestCrmForm = {
  ...emptyGuestCrmForm(),
  firstName: 'Ana',
  lastName: 'Ruiz',
  mobileNumber: '(575) 555-0100',
  dateOfBirth: '1970-01-20',
  driverLicenseNumber: 'TEST-1',
  driverLicenseExp: '2099-03-01',
};

test.each([
  ['2024-02-29', Date.UTC(2024, 1, 29, 12)],
  [' 2024-2-5 ', Date.UTC(2024, 1, 5, 12)],
  ['2023-02-29', null],
  ['2024-13-01', null],
  ['0099-01-01', null],
  ['02/05/2024', null],
])('the typed date %j is %j', (typed, instant) => expect(dateInputToUtcMs(typed)).toBe(instant));

test.each([
  ['(575) 555-0100', '5755550100'],
  ['+1 575.555.0100', '5755550100'],
  ['+65 9123 4567', null],
  ['555-0100', null],
])('the number %j is looked up as %j', (typed, digits) => expect(normalizeUsPhone(typed)).toBe(digits));

test('an age turns on the birthday, and a card’s date gets its dashes', () => {
  expect(calculateAge('2000-06-15', Date.UTC(2024, 5, 15, 0, 30))).toBe(24);
  expect(calculateAge('2000-06-15', Date.UTC(2024, 5, 14, 0, 30))).toBe(23);
  expect(['20270131000000', '2027-01-31T07:00:00Z'].map(parseBiotrackDate)).toEqual(['2027-01-31', '2027-01-31']);
  expect(['2027013', 20270131].map(parseBiotrackDate)).toEqual([undefined, undefined]);
});

test('a saved guest reads back as typed: a birth date near 1970 is not taken for seconds, and a limit of 0 stays', () => {
  const patient = { customerType: 'Medical', mmjStateIDNumber: 'M-1', mmjStateIDExp: '2030-12-31' } as const;
  const form = { ...ana, ...patient, cardLimit: '0', street2: 'Apt 2', otherInfoId: 4 };
  const payload = buildGuestCrmPayload({ form, isCannabis: true, storeId: 3, guestId: 9 });
  expect(payload).toMatchObject({
    id: 9,
    emailId: null,
    userOtherInfoModel: { id: 4, card_limit: 0, mmjStateIDExpDate: Date.UTC(2030, 11, 31, 12) },
  });
  expect(formFromGuest(payload)).toEqual(form);
});

test('a new guest of a shop has no ids and is never a patient', () => {
  const form = { ...ana, customerType: 'Medical', otherInfoId: 4 } as const;
  const payload = buildGuestCrmPayload({ form, isCannabis: false, storeId: 3 });
  expect(payload).not.toHaveProperty('id');
  expect(payload.userOtherInfoModel).not.toHaveProperty('id');
  expect(payload.userOtherInfoModel.customerType).toBe('Recreational');
});

test('dates that are stored as text are shown, and so not erased by the next save', () => {
  const other = { mmjStateIDExpDate: '2027-01-31T00:00:00-07:00', driverLicenseExpDate: '2031-01-02' };
  const guest: object = { dateOfBirth: '1990-01-15', userOtherInfoModel: other };
  expect(formFromGuest(guest)).toMatchObject({
    dateOfBirth: '1990-01-15',
    driverLicenseExp: '2031-01-02',
    mmjStateIDExp: '2027-01-31',
  });
});

test('an older record fills the form from its older places', () => {
  const other = { driverLicenseNumber: 'OLD-1', driverLicenseExpDate: Date.UTC(2031, 0, 2), customerType: 'medical' };
  expect(formFromGuest({ dateOfBirth: 946_684_800, licenceNumber: '', userOtherInfoModel: other })).toMatchObject({
    dateOfBirth: '2000-01-01',
    driverLicenseNumber: 'OLD-1',
    driverLicenseExp: '2031-01-02',
    customerType: 'Recreational',
  });
});

test.each<[string, Partial<GuestCrmForm>, boolean]>([
  ['a mended name', { firstName: 'Anna' }, true],
  ['another way to write the same', { firstName: ' ANA', mobileNumber: '+1 575 555 0100', dateOfBirth: '' }, true],
  ['a relative with the same phone', { firstName: 'Bo', dateOfBirth: '1999-01-01', driverLicenseNumber: 'T-2' }, false],
  ['a twin with a licence of their own', { firstName: 'Bo', driverLicenseNumber: 'T-2' }, false],
  ['nothing but a name', { mobileNumber: '', dateOfBirth: '', driverLicenseNumber: '' }, false],
])('%s: the same person is %s', (_, changes, isSame) => expect(isSamePerson(ana, { ...ana, ...changes })).toBe(isSame));

const nineteen = `${new Date().getFullYear() - 19}-01-01`;

test.each<[string, Partial<GuestCrmForm>, string | undefined]>([
  ['shop', { lastName: ' ', emailId: 'x' }, 'First and last name are required.'],
  ['shop', { mobileNumber: '555-01' }, 'Enter a valid mobile number.'],
  ['shop', { alternatePhone: '575.555.0100' }, 'Enter a valid alternate phone number.'],
  ['shop', { emailId: 'ana@example' }, 'Enter a valid email address.'],
  ['shop', { dateOfBirth: '' }, 'Date of birth is required.'],
  ['shop', { dateOfBirth: '1990-04-31' }, 'Enter a valid date of birth.'],
  ['shop', { mobileNumber: '' }, 'Mobile number is required.'],
  ['shop', { customerType: 'Medical', cardLimit: '-1' }, undefined],
  ['dispensary', { mobileNumber: '', dateOfBirth: nineteen, driverLicenseNumber: '' }, undefined],
  ['dispensary', { customerType: 'Medical' }, 'Medical State ID is required for medical customers.'],
  ['dispensary', { cardLimit: 'many' }, 'Medical purchase limit must be a valid number.'],
  ['sale', { dateOfBirth: nineteen }, 'Customer must be at least 21 years old.'],
  ['sale', { dateOfBirth: nineteen, customerType: 'Medical', mmjStateIDNumber: 'M-1' }, undefined],
  ['sale', { driverLicenseExp: '2020-01-01' }, 'Driver license is expired.'],
])('for a %s, %j gives %j', (place, typed, message) => {
  const use = { isCannabis: place !== 'shop', storeId: 3, requireOrderEligibility: place === 'sale' };
  expect(validateGuestCrmForm({ form: { ...ana, ...typed }, ...use })).toEqual({ ok: !message, message });
});
