import { expect, test } from 'vitest';
import { routeCartScan } from './route-cart-scan';

const PRODUCTS = [{ id: 1 }, { id: 2, rldBarcode: 'b7', rldInventoryId: '' }, { id: 3, rldInventoryId: '900' }];

test.each([
  ['  ', { type: 'empty' }],
  ['@\nANSI 636009 https://a.test/coupon?code=X', { type: 'identity' }],
  ['DCSRUIZ\nDAQ123', { type: 'identity' }],
  ['aamva', { type: 'coupon', code: 'AAMVA' }],
  ['NASDAQ10', { type: 'coupon', code: 'NASDAQ10' }],
  [' b7 ', { type: 'product', productId: 2 }],
  ['900', { type: 'product', productId: 3 }],
  ['brivel-coupon:b7', { type: 'coupon', code: 'B7' }],
  ['https://a.test/menu', { type: 'empty' }],
])('%j', (text, route) => expect(routeCartScan(text, PRODUCTS)).toEqual(route));
