import { expect, test } from 'vitest';
import { buildCardPaymentModel, buildCashPaymentModel } from '.';

const draft = { subtotal: 10, total: 12.34, tax: 0.84, tip: 1, exciseTax: 0.5 };

test.each([
  [{ tendered: 20 }, 20, 7.66],
  [{ tendered: 10 }, 12.34, 0],
  [{ tendered: 20, change: -1 }, 20, 0],
  [{ tendered: NaN, change: null }, 12.34, 0],
])('cash %j', (tender, amount, change) => {
  expect(buildCashPaymentModel(draft, tender)).toMatchObject({
    paymentType: 'cash',
    totalAmount: 12.34,
    amount,
    change,
    changes: change,
  });
});

test('a card payment carries the card price and its fees only with a quote, and no empty cashier fields', () => {
  const plain = {
    totalAmount: 12.34,
    amount: 12.34,
    paymentType: 'card',
    tips: 1,
    tipAmount: 1,
    tipSource: 'card',
    tax: 0.84,
    exciseTax: 0.5,
  };
  expect(buildCardPaymentModel(draft, null, { cashierId: ' ', cashierName: ' ' })).toStrictEqual(plain);

  const quote = { total: 12.8, cardPriceTax: 0.87, processingFee: 0.4 };
  expect(buildCardPaymentModel(draft, quote, { cashierId: '12', cashierName: ' Ana ' })).toStrictEqual({
    ...plain,
    totalAmount: 12.8,
    amount: 12.8,
    tax: 0.87,
    processingFee: 0.4,
    capture: false,
    cashierId: 12,
    cashierName: 'Ana',
  });
});
