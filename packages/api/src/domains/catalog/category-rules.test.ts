import { expect, test } from 'vitest';
import { buildCatalogCategoryAdminPayload } from './category-admin';
import { CATEGORY_AVAILABILITY_TIME_OPTIONS } from './category-availability';
import { categoryDayNamesForEveryDay, categoryDayNamesUseOneName } from './category-day-names';
import { categoryDisplayName, populatedCatalogCategories } from './category-display';
import { tenantDateKey } from './tenant-date-key';

test('an edit keeps what it does not name, and a parent of others keeps its place', () => {
  const existing = { id: 4, active: false, sequence: 7, parentCategoryId: null };
  const dayNameOverrides = { MONDAY: ' ', TUESDAY: ' Taco day ', HOLIDAY: 'Feast' };
  const input = { name: ' Tacos ', menuId: 2, parentCategoryId: 9, dayNameOverrides, existing };
  expect(buildCatalogCategoryAdminPayload({ ...input, hasChildren: true })).toEqual({
    ok: true,
    payload: {
      ...existing,
      name: 'Tacos',
      description: '',
      dayNameOverrides: { TUESDAY: 'Taco day' },
      menuId: 2,
      special: false,
    },
  });
  expect(buildCatalogCategoryAdminPayload({ ...input, sequence: 'x' })).toMatchObject({
    payload: { parentCategoryId: 9, sequence: 0 },
  });
  expect(buildCatalogCategoryAdminPayload({ ...input, name: ' ' })).toMatchObject({ ok: false });
});

test('one name means the same on all seven days', () => {
  expect([{}, categoryDayNamesForEveryDay('Tacos'), { MONDAY: 'Tacos' }].map(categoryDayNamesUseOneName)).toEqual([
    true,
    true,
    false,
  ]);
});

test.each([
  [{ id: 7, displayName: 'Today', name: 'Flower' }, 'Today'],
  [{ id: 7, displayName: ' ', name: 'Flower' }, 'Flower'],
  [{ id: 7 }, 'Category 7'],
  [{}, 'Category'],
])('%j is shown as %s', (category, name) => expect(categoryDisplayName(category)).toBe(name));

test('empty categories are dropped, parents of filled ones stay, and a circle of parents ends', () => {
  const categories = [
    { id: 1, activeProductsCount: 0 },
    { id: 2, activeProductsCount: 12, parentCategoryId: 1 },
    { id: 3, activeProductsCount: '0' },
    { id: 4, activeProductsCount: '' },
    { id: 5, activeProductsCount: 0, parentCategoryId: 6 },
    { id: 6, activeProductsCount: 0, parentCategoryId: 5 },
  ];
  const kept = (complete: boolean) => populatedCatalogCategories(categories, [5], complete).map(({ id }) => id);
  expect(kept(false)).toEqual([1, 2, 4, 5, 6]);
  expect(kept(true)).toEqual([5, 6]);
});

test('the time options run through midnight and noon on a twelve-hour clock', () => {
  const picked = [0, 3, 23, 24, 47, 48].map((index) => CATEGORY_AVAILABILITY_TIME_OPTIONS[index]);
  expect(picked).toEqual(['12:00 AM', '01:30 AM', '11:30 AM', '12:00 PM', '11:30 PM', '11:59 PM']);
});

test("the date key is the store's, or the device's for an unknown zone", () => {
  expect(tenantDateKey(' America/Denver ', new Date('2024-03-02T06:30:00Z'))).toBe('2024-03-01');
  expect(tenantDateKey('Nowhere/Land', new Date(2024, 2, 2, 0, 30))).toBe('2024-03-02');
});
