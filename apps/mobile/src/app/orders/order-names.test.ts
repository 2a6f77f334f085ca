import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { checkoutRowsOf } from './order-names';

test('the table that an order was moved from is not shown beside its own', () => {
  const table = { fieldName: 'Table', fieldValue: '1' };
  const name = { fieldName: 'Name', fieldValue: 'Ana' };
  const order = { orderCheckoutDataList: [table, name] };
  expect(checkoutRowsOf(normalizeMobileSavedOrder({ ...order, tableNumber: 3 }))).toEqual([name]);
  expect(checkoutRowsOf(normalizeMobileSavedOrder(order))).toEqual([table, name]);
});
