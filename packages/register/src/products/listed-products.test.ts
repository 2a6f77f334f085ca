import type { PosProduct } from '@brivel/records';
import { expect, test } from 'vitest';
import { mergeProducts } from './listed-products';

function product(id: number, name: string, cannabisClassification?: string): PosProduct {
  const prices = { cashPrice: 5, cardPrice: null };
  return {
    id,
    name,
    cannabisClassification,
    ...prices,
    categoryId: 1,
    description: '',
    price: 5,
    adultUsePrice: 5,
    medicalPrice: null,
    pricing: { ...prices, displayMode: 'CASH_ONLY', source: null, surchargeBps: null, disclaimer: '' },
    stockRoom: 'SALES',
    active: true,
    quantity: null,
    catalogActive: true,
    snoozeActiveUntil: null,
    productCannabisModel: null,
    productCannabis: null,
  };
}

test('a product that comes again keeps its place, and stays regulated', () => {
  const shown = [product(1, 'Flower', 'REGULATED'), product(2, 'Lighter')];
  expect(mergeProducts(shown, [product(3, 'Papers'), product(1, 'New flower')])).toEqual([
    product(1, 'New flower', 'REGULATED'),
    product(2, 'Lighter'),
    product(3, 'Papers'),
  ]);
});
