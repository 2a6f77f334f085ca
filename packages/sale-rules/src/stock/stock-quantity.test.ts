import { expect, test } from 'vitest';
import { productStockWarning, type StockedProduct } from '.';

test.each<[StockedProduct, string]>([
  [{ stockRoom: 'BACK_STOCK', productCannabisModel: { remainingQuantity: 5 } }, 'Haze is out of stock.'],
  [{ productCannabisModel: { storeAvailableQuantity: 0, rldAvailableQuantity: 5 } }, 'Haze is out of stock.'],
  [
    { productCannabis: { rldAvailableQuantity: null, remainingQuantity: '2.50' }, quantity: 9 },
    'Haze only has 2.5 remaining.',
  ],
  [{ stockRoom: 'SALES', productCannabisModel: {}, quantity: 9 }, 'Haze only has 9 remaining.'],
  [{ productCannabisModel: {}, quantity: null }, 'Stock availability for Haze could not be confirmed.'],
  [{ quantity: 9 }, 'Stock availability for Haze could not be confirmed.'],
])('the stock of %j', (product, warning) => expect(productStockWarning({ name: 'Haze', ...product })).toBe(warning));
