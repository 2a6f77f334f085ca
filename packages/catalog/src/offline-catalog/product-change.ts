import { asRecord, isRecord, type UnknownRecord } from '@brivel/core/values';
import type { PosProduct } from '@brivel/records';
import { mapProducts } from '../start-data/products';

/** What an edit made of a product: these of the service's own fields have these values now. */
export type ProductChange = Readonly<UnknownRecord>;

/** By product id. */
export type ProductChanges = ReadonlyMap<number, ProductChange>;

const CANNABIS_RECORDS = ['productCannabisModel', 'productCannabis'] as const;

/** Stock moves with every sale of every register, and each list and each sale brings its own figures. */
function withoutStock(product: UnknownRecord): UnknownRecord {
  const { quantity: _, ...rest } = product;
  for (const name of CANNABIS_RECORDS) {
    if (!isRecord(rest[name])) continue;
    const {
      storeAvailableQuantity: _store,
      rldAvailableQuantity: _rld,
      remainingQuantity: _left,
      ...record
    } = rest[name];
    rest[name] = record;
  }
  return rest;
}

/** Worked out by the service from the base price, and read before it. */
export const DERIVED_PRICES = { cashPrice: undefined, cardPrice: undefined, pricing: undefined };

interface Priced {
  readonly basePrice?: unknown;
}

/** What is newer of a product, over what was known. Prices that the old base price gave go with it. */
export function overlaid<Known extends Priced, Newer extends Priced>(known: Known, newer: Newer) {
  const isRepriced = known.basePrice !== undefined && newer.basePrice != null && newer.basePrice !== known.basePrice;
  return { ...known, ...(isRepriced && DERIVED_PRICES), ...newer };
}

export function changedRecord(record: UnknownRecord, change: ProductChange): UnknownRecord {
  const changed: UnknownRecord = overlaid(record, withoutStock(change));
  for (const name of CANNABIS_RECORDS) {
    // Of the record that the change names only the stock is the product's own. A null wipes no facts.
    if (name in change)
      changed[name] = isRecord(changed[name]) ? { ...asRecord(record[name]), ...changed[name] } : record[name];
  }
  return changed;
}

export function changedRecords<Entry>(
  products: readonly Entry[],
  changes: ProductChanges,
): readonly (Entry | UnknownRecord)[] {
  if (changes.size === 0) return products;
  return products.map((product) => {
    const change = isRecord(product) && changes.get(Number(product.id));
    return change ? changedRecord(product, change) : product;
  });
}

/** The register's product in the fields of the service's, as far as they can be told from it. */
function recordOf(product: PosProduct): UnknownRecord {
  return {
    ...product,
    shortDescription: product.description,
    basePrice: product.price,
    imageLink: product.imageUrl,
    pricing: { ...product.pricing, cashPrice: product.price },
  };
}

/** The very same product when the change shows nowhere on the shelf. */
export function changedProduct(product: PosProduct, change: ProductChange): PosProduct {
  const record = recordOf(product);
  const [before, after] = mapProducts([record, changedRecord(record, change)]);
  const fields = Object.entries(after ?? {}).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(asRecord(before)[name]),
  );
  // Only those: the way back to the service's fields loses some that the others were made of.
  return fields.length > 0 ? { ...product, ...Object.fromEntries(fields) } : product;
}

/** The very same list when none of its products changed. */
export function changedProducts(products: readonly PosProduct[], changes: ProductChanges): readonly PosProduct[] {
  if (changes.size === 0) return products;
  let hasChanged = false;
  const next = products.map((product) => {
    const change = changes.get(product.id);
    const changed = change ? changedProduct(product, change) : product;
    hasChanged ||= changed !== product;
    return changed;
  });
  return hasChanged ? next : products;
}

const prints = new WeakMap<PosProduct, string>();

/** FNV-1a over two halves. Two versions of one product that share it by chance are one in 2 ** 64. */
function shortHash(text: string): string {
  let one = 2166136261;
  let other = 40389;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    one = Math.imul(one ^ code, 16777619);
    other = Math.imul(other ^ code, 2246822519);
  }
  return (one >>> 0).toString(36) + (other >>> 0).toString(36);
}

/** Another one once anything but the product's stock has changed. */
export function printOf(product: PosProduct): string {
  let print = prints.get(product);
  if (print === undefined) {
    print = shortHash(JSON.stringify(withoutStock(product)));
    prints.set(product, print);
  }
  return print;
}
