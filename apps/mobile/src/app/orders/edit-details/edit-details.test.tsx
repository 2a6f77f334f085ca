import { failure, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { recordsIn } from '@brivel/core/values';
import { checkoutFieldName } from '@brivel/sale-rules';
import { beforeEach, expect, test } from 'vitest';
import { createDetailsFlow, issueOf } from './details-flow';

const SAVED = {
  'Payment Mode': 'COD',
  loyaltyOfferAssignmentId: '4',
  Table: '2',
  'Store Timezone': 'UTC',
  note: 'Old',
};
const NOTE = [{ id: 1, fieldName: 'Note', fieldType: 'Input Field' }];

async function opened(script: Script = {}, currentTableNumber: number | null = 2) {
  const service = scriptAppService({
    'GET store/1/orderTypes': [
      { id: 1, type: 'Dine In' },
      { id: 2, type: 'Takeout' },
      { id: 3, type: 'Delivery' },
    ],
    'GET checkout-form/orderTypeId/1': NOTE,
    'GET checkout-form/orderTypeId/2': NOTE,
    'GET checkout-form/orderTypeId/3': [{ id: 2, fieldName: ' phone ' }, ...NOTE],
    ...script,
  });
  const told: unknown[] = [];
  const flow = createDetailsFlow(() => ({
    visible: true,
    orderId: 9,
    storeId: 1,
    currentOrderTypeId: 1,
    currentTableNumber,
    existingRows: Object.entries(SAVED).map(([fieldName, fieldValue]) => ({ fieldName, fieldValue })),
    busy: false,
    onClose: () => void told.push('closed'),
    onSaved: () => void told.push('saved'),
    setMessage: (message) => void told.push(message),
  }));
  flow.open(1);
  await settle();
  const savedNames = () =>
    recordsIn(service.requests.find(({ path }) => path.endsWith('checkout-data'))?.body).map(checkoutFieldName);
  return { flow, service, savedNames, told };
}

beforeEach(async () => {
  await signInForTest();
});

test.each([
  ['nothing else changes', 1, '2', ['Payment Mode', 'loyaltyOfferAssignmentId', 'Table', 'Store Timezone']],
  ['no table is chosen', 1, '', ['Payment Mode', 'loyaltyOfferAssignmentId', 'Table', 'Store Timezone']],
  ['another table is chosen', 1, '5', ['Payment Mode', 'loyaltyOfferAssignmentId', 'Store Timezone']],
  ['another order type is chosen', 2, '2', ['loyaltyOfferAssignmentId', 'Store Timezone']],
])('rows that the form doesn’t show, when %s', async (_, orderTypeId, table, kept) => {
  const { flow, service, savedNames } = await opened();
  flow.chooseOrderType(orderTypeId);
  await settle();
  flow.chooseTable(table);
  flow.type('Note', 'New');
  await flow.save();
  expect(savedNames()).toEqual([...kept, 'Note']);
  expect(service.sent().includes('PATCH order/9/orderType/2')).toBe(orderTypeId === 2);
  expect(service.sent().at(-1)).toBe(table ? `PATCH order/9/tableNumber/${table}` : 'PATCH order/9/checkout-data');
});

test.each([
  ['5', 2, []],
  ['Patio 1', 2, [expect.stringMatching(/^Order details updated\. The order keeps table 2: /)]],
  // It may stand among the checkout answers.
  ['Patio 1', null, [expect.stringMatching(/^Order details updated\. The table stays as it is: /)]],
  ['', 2, ['Order details updated. The order keeps table 2 until it gets another.']],
])('whoever chooses table "%s" for an order at table %s is told when that stays', async (table, saved, news) => {
  const { flow, told } = await opened({}, saved);
  flow.chooseTable(table);
  await flow.save();
  expect(told).toEqual(['Order details updated.', 'closed', 'saved', ...news]);
});

test('left to itself, the sheet stays open with what a failed save says, and is told of a saved one', async () => {
  const { flow, told } = await opened({ 'PATCH order/9/checkout-data': inTurn(failure(400, 'Too long.'), {}) });
  told.length = 0;
  await flow.save();
  expect([flow.getState().failure, told]).toEqual(['Too long.', ['Too long.']]);
  await flow.save();
  expect(told.slice(1)).toEqual(['Order details updated.', 'closed', 'saved']);
});

test('a form that could not be loaded wipes nothing', async () => {
  const { flow, savedNames } = await opened({ 'GET checkout-form/orderTypeId/2': failure(404) });
  flow.chooseOrderType(2);
  await settle();
  await flow.save();
  expect(savedNames()).toEqual(Object.keys(SAVED));
});

test('a delivery asks for the contact once, and a changed street needs new coordinates', async () => {
  const { flow, savedNames } = await opened();
  flow.chooseOrderType(3);
  await settle();
  expect(flow.getState().fields.map(checkoutFieldName).slice(0, 3)).toEqual(['Note', 'Customer Name', 'Phone']);
  flow.type('Customer Name', 'Ana');
  flow.type('Phone', '5755550101');
  const place = { street: '1 Main St', city: 'Taos', state: 'NM', postalCode: '87571', country: 'US', address: '' };
  flow.pickAddress({ ...place, latitude: '36.4', longitude: '-105.5' });
  expect(issueOf(flow.getState())).toBeNull();

  flow.type('Delivery Street', '2 Main St');
  expect(issueOf(flow.getState())).toContain('Delivery Latitude');
  await flow.save();
  expect(savedNames()).toEqual([]);

  // The driver still collects the cash when one kind of delivery becomes another.
  flow.pickAddress({ ...place, latitude: '36.4', longitude: '-105.5' });
  await flow.save();
  expect(savedNames()).toContain('Payment Mode');
});
