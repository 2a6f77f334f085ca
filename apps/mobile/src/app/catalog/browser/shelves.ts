import { formatCannabisProductType } from '@brivel/cannabis';
import { groupCatalogProductsByAddedDate, groupProductsByManufacturer, sortCatalogProducts } from '@brivel/catalog';
import { isSalesStock } from '@brivel/sale-rules';
import type { ProductBrowserItem } from './browser-props';

export interface ProductGroup {
  /** Empty for the products that name no type or no manufacturer. */
  readonly key: string;
  readonly name: string;
  readonly products: readonly ProductBrowserItem[];
}

/** Null is "all"; the empty key is a group like any other. */
export interface ShelfFilters {
  readonly typeKey: string | null;
  readonly manufacturerKey: string | null;
}

export interface ShelfHeading {
  readonly key: string;
  readonly kind: 'Product type' | 'Manufacturer' | 'Added to Brivel';
  readonly name: string;
  readonly count: number;
}

export type ShelfEntry = ShelfHeading | ProductBrowserItem;

export const isHeading = (entry: ShelfEntry): entry is ShelfHeading => !('id' in entry);

export interface ShelfArrangement {
  readonly isCannabis: boolean;
  readonly isSearching: boolean;
  readonly needsPriceView: boolean;
  readonly alphabetical: boolean;
}

export interface Shelves {
  /** Those of the filters that still name a group. */
  readonly filters: ShelfFilters;
  /** Both are empty where there is no such filter. */
  readonly types: readonly ProductGroup[];
  readonly manufacturers: readonly ProductGroup[];
  /** Headings and products, in the order shown. */
  readonly entries: readonly ShelfEntry[];
}

export function shownProducts(
  products: readonly ProductBrowserItem[],
  movedAway: ReadonlySet<number>,
  alphabetical: boolean,
): ProductBrowserItem[] {
  const onTheFloor = products.filter((product) => isSalesStock(product) && !movedAway.has(product.id));
  return sortCatalogProducts(onTheFloor, alphabetical);
}

/** By name, the products without a type last. */
export function groupProductsByProductType(products: readonly ProductBrowserItem[]): ProductGroup[] {
  const groups = new Map<string, ProductGroup & { products: ProductBrowserItem[] }>();
  for (const product of products) {
    const name = formatCannabisProductType(product.rldProductType);
    const key = name?.toLocaleLowerCase() ?? '';
    const group = groups.get(key);
    if (group) group.products.push(product);
    else groups.set(key, { key, name: name || 'Product type not specified', products: [product] });
  }
  return [...groups.values()].sort((a, b) => Number(!a.key) - Number(!b.key) || a.name.localeCompare(b.name));
}

const byManufacturer = (products: readonly ProductBrowserItem[]): ProductGroup[] =>
  groupProductsByManufacturer(products, (product) => product.rldManufacturer ?? '');

export const sizeOf = (groups: readonly ProductGroup[]) =>
  groups.reduce((sum, group) => sum + group.products.length, 0);

const only = (groups: readonly ProductGroup[], key: string | null) =>
  key === null ? groups : groups.filter((group) => group.key === key);

function underHeadings(groups: readonly ProductGroup[], kind: ShelfHeading['kind'], within = ''): ShelfEntry[] {
  return groups.flatMap(({ key, name, products }) => [
    { key: `${within}/${kind}/${key}`, kind, name, count: products.length },
    ...products,
  ]);
}

function typeSection(type: ProductGroup, manufacturerKey: string | null): ShelfEntry[] {
  const groups = only(byManufacturer(type.products), manufacturerKey);
  if (groups.length === 0) return [];
  const heading: ShelfHeading = {
    key: `type/${type.key}`,
    kind: 'Product type',
    name: type.name,
    count: sizeOf(groups),
  };
  return [heading, ...underHeadings(groups, 'Manufacturer', heading.key)];
}

/** A dispensary's products stand by manufacturer, and while it searches by type first. Other stores have one list. */
export function arrangeShelves(
  shown: readonly ProductBrowserItem[],
  { isCannabis, isSearching, needsPriceView, alphabetical }: ShelfArrangement,
  wanted: ShelfFilters,
): Shelves {
  const unfiltered = { filters: { typeKey: null, manufacturerKey: null }, types: [], manufacturers: [] };
  if (needsPriceView) {
    const days = groupCatalogProductsByAddedDate(shown).map((day) => ({
      ...day,
      products: sortCatalogProducts(day.products, alphabetical),
    }));
    const entries = isCannabis ? underHeadings(days, 'Added to Brivel') : days.flatMap((day) => day.products);
    return { ...unfiltered, entries };
  }
  if (!isCannabis) return { ...unfiltered, entries: shown };

  const types = isSearching ? groupProductsByProductType(shown) : [];
  const type = types.find(({ key }) => key === wanted.typeKey);
  const manufacturers = byManufacturer(type?.products ?? shown);
  const typeKey = type?.key ?? null;
  const manufacturerKey = manufacturers.find(({ key }) => key === wanted.manufacturerKey)?.key ?? null;
  const entries = isSearching
    ? only(types, typeKey).flatMap((section) => typeSection(section, manufacturerKey))
    : underHeadings(only(manufacturers, manufacturerKey), 'Manufacturer');
  return { filters: { typeKey, manufacturerKey }, types, manufacturers, entries };
}
