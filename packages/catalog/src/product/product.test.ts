import { expect, test } from 'vitest';
import { formatPackageContent, readReviewedRestaurantMenuMetadata } from '.';

const REVIEWED = { source: 'RESTAURANT_REVIEWED', reviewedAt: 5, allergens: [], dietaryTags: [] };

test('reviewed allergens are tidied', () => {
  const allergens = [' Peanuts ', 'Peanuts', '', 3, 'Milk', 'milk'];
  expect(readReviewedRestaurantMenuMetadata({ ...REVIEWED, allergens })).toEqual({
    ...REVIEWED,
    allergens: ['Peanuts', 'Milk', 'milk'],
  });
});

test.each([{ source: 'GUESSED' }, { reviewedAt: '5' }, { reviewedAt: 0 }, { allergens: null }, { dietaryTags: 'x' }])(
  'a record with %j is not shown as reviewed',
  (change) => expect(readReviewedRestaurantMenuMetadata({ ...REVIEWED, ...change })).toBeNull(),
);

test.each([
  [{ rldPackageContentQuantity: '3.50', rldPackageContentUnit: ' g ', uom: 'oz' }, '3.5 g'],
  [{ cannabisQuantity: 1, uom: 5 }, '1'],
  [{ rldPackageContentQuantity: '', cannabisQuantity: 2 }, '—'],
  [null, '—'],
])('the package of %j', (record, text) => expect(formatPackageContent(record)).toBe(text));
