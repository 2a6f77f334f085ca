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

test.each([
  [null, false, null],
  [null, true, 'Select a validated medical patient before checkout.'],
  [card(' '), true, 'Medical State ID is required for medical customers.'],
  [card('M1', 999), true, 'Medical license is expired. Update the guest before checkout.'],
  [card('M1', 1000), true, null],
  [card('M1', null), true, null],
  [card('M1', 'soon'), true, null],
])('the issue of %j in a medical sale (%s)', (guest, medical, issue) => {
  expect(medicalGuestIssue(guest, medical, 1000)).toBe(issue);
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
