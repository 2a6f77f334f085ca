import { expect, test } from 'vitest';
import { medicalGuestIssue, orderGuestPayload, restoreOrderGuest } from './order-guest';

test('an order names its guest, or says that it has none', () => {
  const ana = { id: '15', firstName: 'Ana', lastName: null, email: 'ana@example.com' };
  expect(orderGuestPayload(ana)).toStrictEqual({
    customerId: 15,
    customer: { ...ana, guestSelection: 'SELECTED' },
    customerName: 'Ana',
    emailId: 'ana@example.com',
  });
  expect(orderGuestPayload(ana, true)).toStrictEqual({ customerId: null, customer: { guestSelection: 'ANONYMOUS' } });
  expect(orderGuestPayload({ id: 0, phoneNumber: '505' })).toMatchObject({
    customerId: null,
    customer: { guestSelection: 'NONE' },
    mobileNumber: '505',
  });
});

const card = (mmjStateIDNumber: string, mmjStateIDExpDate?: unknown) => ({
  userOtherInfoModel: { mmjStateIDNumber, mmjStateIDExpDate },
});

const NOW = new Date(2026, 11, 26, 20).getTime();
const EXPIRED = 'Medical license is expired. Update the guest before checkout.';
/** As the guest form stores a day. */
const noonOf = (day: number) => Date.UTC(2026, 11, day, 12);

test.each([
  ['no patient in adult use', null, false, null],
  ['no patient', null, true, 'Select a validated medical patient before checkout.'],
  ['a blank id', card(' '), true, 'Medical State ID is required for medical customers.'],
  ['an expiry a moment ago', card('M1', NOW - 1), true, EXPIRED],
  ['an expiry just now', card('M1', NOW), true, null],
  ['a last day that was yesterday', card('M1', noonOf(25)), true, EXPIRED],
  ['a last day that is today', card('M1', noonOf(26)), true, null],
  ['an expiry in seconds', card('M1', noonOf(27) / 1000), true, null],
  ['no expiry', card('M1', null), true, null],
  ['an unreadable expiry', card('M1', 'soon'), true, null],
])('a medical sale to a guest with %s', (_, guest, medical, issue) => {
  expect(medicalGuestIssue(guest, medical, NOW)).toBe(issue);
});

test("another person's record and card don't pass to the order's guest", () => {
  const restored = restoreOrderGuest({
    customerId: 8,
    customer: { id: 9, firstName: 'Bo', ...card('M9') },
    cannabisSaleMode: ' medical ',
    biotrackSaleContext: { cardId: 'M9' },
  });
  expect(restored).toEqual({
    selectedGuest: { id: 8, userOtherInfoModel: { customerType: 'Medical', mmjStateIDNumber: '' } },
    anonymousGuest: false,
    medical: true,
    label: 'Guest 8',
  });
});

test.each([
  [
    'an old order keeps its patient in the sale context',
    {
      biotrackSaleContext: JSON.stringify({
        customerModel: { id: 4, lastName: 'Diaz' },
        medicalGuest: true,
        cardId: 'M4',
      }),
    },
    { medical: true, label: 'Diaz', selectedGuest: { id: 4, userOtherInfoModel: { mmjStateIDNumber: 'M4' } } },
  ],
  [
    'the sale mode outranks the medical flag',
    { customerId: 3, customerName: 'Cy', cannabisSaleMode: 'ADULT_USE', medicalGuest: true, biotrackSaleContext: '{' },
    { medical: false, selectedGuest: { id: 3, firstName: 'Cy' } },
  ],
  [
    "without either, the guest's type decides",
    { guestModel: { userOtherInfoModel: { customerType: 'MEDICAL' } } },
    { medical: true, label: 'Guest' },
  ],
  [
    'an anonymous sale is never medical',
    { customerId: 3, anonymousGuest: true, cannabisSaleMode: 'MEDICAL' },
    { selectedGuest: null, anonymousGuest: true, medical: false, label: 'Anonymous Guest' },
  ],
  [
    'no guest was chosen',
    { customerId: 3, customer: { guestSelection: 'NONE' } },
    { selectedGuest: null, label: null },
  ],
])('%s', (_, order, restored) => expect(restoreOrderGuest(order)).toMatchObject(restored));
