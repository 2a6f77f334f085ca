import { paymentCapability } from '@brivel/payments/testing';
import type { CheckoutFieldView, RestaurantPosViewModel } from '@brivel/register';
import { expect, test } from 'vitest';
import { complianceView, registerView } from '../testing/views';
import { chargeObstacle } from './charge-obstacle';

const field = (fieldName: string, value = ''): CheckoutFieldView => {
  return { id: 1, fieldName, fieldType: 'Text', required: true, numOnly: false, options: [], value };
};
const { session } = registerView();
const tables = [{ id: 5, label: '5', seats: 2, roomId: 0, status: 'open' as const }];
const shop = { session: { ...session, businessType: 'RETAIL' } };

test.each<[string, Partial<RestaurantPosViewModel>, string | null]>([
  ['a shop’s ticket without a table', { ...shop, tables }, 'Choose a table.'],
  ['the same in a restaurant, whose summary asks for it', { tables }, null],
  ['a form that lacks a required field', { tables, checkoutFields: [field('Car', ' ')] }, 'Car is required.'],
  ['no order type', { selectedOrderTypeId: null }, 'Choose an order type.'],
  ['no payment method', { checkoutReady: true, paymentOptions: [] }, 'This station offers no payment method.'],
  ['a store whose tax is unread', { unread: 'terms' }, expect.stringContaining('still being read')],
  ['cash on delivery', { cashOnDelivery: true }, expect.stringContaining('The driver collects the cash.')],
  [
    'a delivery without a recipient',
    { serviceMode: 'delivery', checkoutFields: [field('Delivery Street')] },
    'Enter the delivery customer’s name.',
  ],
  ['a blocked cannabis cart', { cannabisCompliance: complianceView({}, { blockedMessage: 'Over the limit.' }) }, null],
  ['a ticket that may be charged', { ...shop, tables, checkoutReady: true }, null],
  ['an empty ticket', { ...shop, tables, ticketCart: [] }, null],
])('%s', (_, fields, obstacle) => {
  const paymentOptions = [paymentCapability(1, 'Cash', { supportsCash: true })];
  const view = registerView({ checkoutReady: false, selectedOrderTypeId: 1, paymentOptions, ...fields });
  expect(chargeObstacle(view)).toEqual(obstacle);
});
