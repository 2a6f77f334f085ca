import type { DeliveryContact } from '@brivel/records';
import { expect, test } from 'vitest';
import { storeSnapshot, ticketWith } from '../testing';
import { deliveryContactFromRows, deliveryContactRows, validatePosDeliveryContact } from './delivery-contact';
import {
  isNativeDeliveryTicket,
  isPosDeliveryOrderType,
  nativeCashOnDelivery,
  nativeCheckoutFieldsIssue,
  nativeDeliveryFields,
  showsCashOnDelivery,
} from './delivery-ticket';

const snapshot = storeSnapshot();
const contact: DeliveryContact = {
  customerName: 'Sam Lee',
  mobileNumber: '+1 575.555.0199',
  line1: '2 Oak St',
  line2: '',
  city: 'Taos',
  state: 'nm',
  postalCode: '87571-1234',
  instructions: '',
  latitude: 0,
  longitude: -105.6,
};

test.each([
  ['Home Delivery', true],
  ['Deliveryman pickup', false],
  [{ kind: 'TO_GO', label: 'Delivery' }, false],
  [{ orderTypeKind: ' delivery ' }, true],
  [{ rawType: '', label: 'Delivery' }, false],
  [null, false],
])('%j is a delivery: %j', (orderType, expected) => expect(isPosDeliveryOrderType(orderType)).toBe(expected));

test('the service mode speaks only without a known order type', () => {
  const isDelivery = (selectedOrderTypeId: number | null) =>
    isNativeDeliveryTicket(snapshot, { serviceMode: 'delivery', selectedOrderTypeId });
  expect([2, 99, null].map(isDelivery)).toEqual([false, true, true]);
});

test('a delivery asks for its contact in place of the store’s field of the same name', () => {
  const field = { fieldType: 'Text', required: false, numOnly: true, defaultValue: '', options: [] };
  const checkoutFields = [' phone ', 'Name'].map((fieldName, id) => ({ ...field, id, fieldName }));
  const ticket = ticketWith({ selectedOrderTypeId: 3, checkoutFields });
  const fields = nativeDeliveryFields(snapshot, ticket);
  expect(fields.slice(0, 3).map(({ id, fieldName }) => `${id} ${fieldName}`)).toEqual([
    '1 Name',
    '-1000 Customer Name',
    '-1001 Phone',
  ]);
  expect(fields).toHaveLength(11);
  expect(nativeCheckoutFieldsIssue(snapshot, ticket)).toBe('Customer Name is required.');
});

test.each<[Partial<DeliveryContact>, string | null]>([
  [{}, null],
  [{ customerName: '', city: 'x'.repeat(121) }, 'Delivery city must contain no more than 120 characters.'],
  [{ mobileNumber: '575555019' }, 'Enter a valid US delivery phone number.'],
  [{ line1: ' ' }, 'Enter the delivery street address.'],
  [{ state: 'N1' }, 'Enter the two-letter delivery state.'],
  [{ postalCode: '87571-123' }, 'Enter a valid delivery ZIP code.'],
  [{ line1: 'x'.repeat(240) }, 'The complete delivery address must contain no more than 255 characters.'],
  [{ longitude: 0 }, 'Enter valid delivery coordinates for the customer’s address.'],
  [{ latitude: 91 }, 'Enter valid delivery coordinates for the customer’s address.'],
  [{ latitude: Number.NaN }, 'Enter valid delivery coordinates for the customer’s address.'],
])('a contact is judged as its rows hold it (%#)', (change, issue) => {
  const rows = deliveryContactRows({ ...contact, ...change });
  expect(validatePosDeliveryContact(deliveryContactFromRows(rows))).toBe(issue);
});

test.each<Record<string, string>>([
  { 'Payment Mode': '' },
  { 'Payment Mode': 'PREPAID', 'payment mode ': 'CASH_ON_DELIVERY' },
])('%j stops a charge but not the screen', (checkoutFieldValues) => {
  const ticket = ticketWith({ selectedOrderTypeId: 3, checkoutFieldValues });
  expect(() => nativeCashOnDelivery(snapshot, ticket)).toThrow('Choose prepaid or cash on delivery.');
  expect(showsCashOnDelivery(snapshot, ticket)).toBe(false);
});
