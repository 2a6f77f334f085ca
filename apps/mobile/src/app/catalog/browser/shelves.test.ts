import { expect, test } from 'vitest';
import { arrangeShelves, isHeading, shownProducts, type ShelfArrangement, type ShelfFilters } from './shelves';

const DAY = 86_400_000;
const PRODUCTS = [
  { id: 1, name: 'Zest', rldProductType: 'Flower', rldManufacturer: 'mesa farms', createdDate: 10.5 * DAY },
  { id: 2, name: 'Loose', createdDate: 20.5 * DAY },
  { id: 3, name: 'Gummy', rldProductType: 'Edible', rldManufacturer: 'Acme' },
  { id: 4, name: 'Amber', rldProductType: 'flower', rldManufacturer: 'Mesa  Farms', createdDate: 10.5 * DAY - 1 },
  { id: 5, name: 'Stored', stockRoom: 'BACK_STOCK' },
];

test.each<[string, Partial<ShelfArrangement & ShelfFilters>, string]>([
  ['a shop has one list, also while searching', { isCannabis: false, isSearching: true }, 'Zest Loose Gummy Amber'],
  [
    'by manufacturer, the unnamed last',
    {},
    '[Acme 1] Gummy [Mesa Farms 2] Zest Amber [Manufacturer not specified 1] Loose',
  ],
  ['the unnamed are a filter too', { manufacturerKey: '' }, '[Manufacturer not specified 1] Loose'],
  [
    'a manufacturer keeps only its types',
    { isSearching: true, manufacturerKey: 'mesa farms', alphabetical: true },
    '[Flower 2] [Mesa Farms 2] Amber Zest',
  ],
  [
    'a manufacturer outside the type counts as none',
    { isSearching: true, typeKey: '', manufacturerKey: 'acme' },
    '[Product type not specified 1] [Manufacturer not specified 1] Loose',
  ],
  [
    'without a price, by day and unfiltered',
    { needsPriceView: true, isSearching: true, manufacturerKey: 'acme' },
    '[day 1] Loose [day 2] Zest Amber [day 1] Gummy',
  ],
])('%s', (_, given, expected) => {
  const usual = { isCannabis: true, isSearching: false, needsPriceView: false, alphabetical: false };
  const view = { ...usual, typeKey: null, manufacturerKey: null, ...given };
  const { entries } = arrangeShelves(shownProducts(PRODUCTS, new Set(), view.alphabetical), view, view);
  const words = entries.map((entry) =>
    isHeading(entry) ? `[${entry.kind === 'Added to Brivel' ? 'day' : entry.name} ${entry.count}]` : entry.name,
  );
  expect(words.join(' ')).toBe(expected);
});
