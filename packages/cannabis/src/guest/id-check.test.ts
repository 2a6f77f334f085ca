import type { GuestRecord, LicenseData } from '@brivel/records';
import { expect, test } from 'vitest';
import { formatScannedAddress, guestHasStoredAddress } from './address';
import { ageFromDateOfBirth, dateOnlyFromEpoch, medicalCardExpiresAt } from './dates';
import { evaluateCannabisGuestId, evaluateCannabisId, scannedGuestReviewReason } from './id-check';

const TODAY = new Date(2026, 5, 15, 0, 5);
const noon = (date: string) => Date.parse(`${date}T12:00:00Z`);

const guest: GuestRecord = {
  id: 1,
  firstName: 'Ana  Maria',
  lastName: 'Lopez',
  dateOfBirth: noon('2005-06-15'),
  licenceNumber: 'D123',
  licenceExpiryDate: noon('2026-06-15'),
};
const patient = { userOtherInfoModel: { customerType: 'Medical' } };

test.each<[string, Partial<LicenseData>, Partial<GuestRecord>, string | undefined]>([
  ['21 today, with a licence that ends today', {}, {}, undefined],
  ['21 tomorrow', { dateOfBirth: '2005-06-16' }, {}, 'Customer must be at least 21 years old.'],
  ['a patient of 18', { dateOfBirth: '2008-06-15' }, patient, undefined],
  ['a patient of 17', { dateOfBirth: '2008-06-16' }, patient, 'Customer must be at least 18 years old.'],
  ['born in the future', { dateOfBirth: '2026-06-16' }, {}, 'Date of birth could not be verified.'],
  ['born on a day that does not exist', { dateOfBirth: '1990-02-30' }, {}, 'Date of birth could not be verified.'],
  ["the service's stand-in for no date", {}, { dateOfBirth: -362188800 }, 'Date of birth is required'],
  ['a blank scan is not made up for by the file', { licenseNumber: ' ' }, {}, 'A driver license number is required.'],
  ['the scanned expiry wins', { expirationDate: '2026-06-14' }, {}, 'Driver license is expired.'],
  ['no expiry anywhere', {}, { licenceExpiryDate: null }, 'Driver license expiration date is required.'],
  [
    'a licence kept in the older place',
    {},
    {
      licenceNumber: null,
      licenceExpiryDate: null,
      userOtherInfoModel: { driverLicenseNumber: 'D1', driverLicenseExpDate: noon('2030-01-01') / 1000 },
    },
    undefined,
  ],
])('%s', (_, scanned, changes, reason) => {
  expect(evaluateCannabisId(scanned, { ...guest, ...changes }, TODAY)).toEqual(
    reason ? { eligible: false, reason: expect.stringContaining(reason) } : { eligible: true },
  );
});

test('the options waive the licence, never the age', () => {
  const expired = { ...guest, licenceExpiryDate: noon('2020-01-01') };
  const eligible = (...args: Parameters<typeof evaluateCannabisGuestId>) => evaluateCannabisGuestId(...args).eligible;
  expect(eligible(expired, TODAY, { validateLicense: false })).toBe(true);
  expect(eligible(expired, TODAY, { requireLicense: false })).toBe(false);
  expect(eligible({ ...expired, licenceNumber: '' }, TODAY, { requireLicense: false })).toBe(true);
  expect(eligible({ dateOfBirth: noon('2010-01-01') }, TODAY, { validateLicense: false })).toBe(false);
});

test.each([
  [noon('1990-03-04') / 1000, undefined, '1990-03-04'],
  [String(noon('1960-03-04')), undefined, '1960-03-04'],
  // Small enough to pass for seconds: only the unit tells.
  [noon('1970-01-20'), 'MILLIS', '1970-01-20'],
  [' ', undefined, null],
  [true, undefined, null],
  [8e15, undefined, null],
])('the epoch date %s (%s) is %s', (value, unit, date) => expect(dateOnlyFromEpoch(value, unit)).toBe(date));

test.each([
  ['2004-02-29', new Date(2025, 1, 28), 20],
  ['2004-02-29', new Date(2025, 2, 1), 21],
  ['2005-06-15T23:30:00-11:00', TODAY, 21],
  ['2005-06-15Tnoon', TODAY, null],
  ['2030-01-01', TODAY, null],
  ['2005-06-15', new Date(Number.NaN), null],
])('born %s, on %s: %s', (born, now, age) => expect(ageFromDateOfBirth(born, now)).toBe(age));

const END_OF_JANUARY_15 = new Date(2027, 0, 15, 23, 59, 59).toISOString();
test.each([
  [1_800_000_000, '2027-01-15T08:00:00.000Z'],
  ['1800000000000', '2027-01-15T08:00:00.000Z'],
  ['2027-01-15', END_OF_JANUARY_15],
  ['2027-01-15T12:00:00.000Z', END_OF_JANUARY_15],
  [noon('2027-01-15') / 1000, END_OF_JANUARY_15],
  ['2027-01-15T01:00:00-07:00', '2027-01-15T08:00:00.000Z'],
  ['card 2099', undefined],
  ['', undefined],
])('a card expiry of %s', (stored, iso) => expect(medicalCardExpiresAt(stored)).toBe(iso));

test.each<[Partial<LicenseData>, Partial<GuestRecord>, 'license' | 'identity', RegExp | null]>([
  [{ firstName: ' ANA MARIA', lastName: 'lopez', dateOfBirth: '2005-06-15' }, {}, 'identity', null],
  [{ firstName: 'Ana', lastName: 'Ruiz' }, {}, 'license', /first name/],
  [{ lastName: 'Lopez' }, { lastName: null }, 'license', /last name/],
  [{ dateOfBirth: '2005-06-16' }, {}, 'license', /date of birth/],
  [{ licenseNumber: 'D999' }, {}, 'identity', /^Save the scanned/],
  [{ licenseNumber: 'D999' }, { licenceNumber: null }, 'identity', /^Save the scanned/],
  [{ licenseNumber: 'D999' }, { licenceNumber: '**23' }, 'identity', null],
  [{ licenseNumber: 'D999' }, {}, 'license', null],
])('the review of %o against %o, found by %s', (scanned, changes, matchedBy, reason) => {
  expect(scannedGuestReviewReason(scanned, { ...guest, ...changes }, matchedBy)).toEqual(
    reason && expect.stringMatching(reason),
  );
});

test('addresses', () => {
  const address = { street: ' 1 Main St ', city: 'Taos', state: 'NM', postalCode: '87571' };
  expect(formatScannedAddress({ ...address, country: 'USA' })).toBe('1 Main St, Taos, NM 87571');
  expect(formatScannedAddress({ postalCode: 'K1A', country: 'CAN' })).toBe('K1A, CAN');
  expect(guestHasStoredAddress({ userOtherInfoModel: { city: 'Taos' } })).toBe(true);
  expect(guestHasStoredAddress({ userOtherInfoModel: { street: ' ', country: 'USA' } })).toBe(false);
});
