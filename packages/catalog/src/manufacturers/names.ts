export const MANUFACTURER_ACRONYMS: ReadonlySet<string> = new Set([
  'llc',
  'llp',
  'lp',
  'inc',
  'usa',
  'nm',
  'cbd',
  'thc',
  'rld',
  'uat',
]);

export interface ManufacturerGroup<Product> {
  /** Empty for the products without a manufacturer. */
  readonly key: string;
  readonly name: string;
  readonly products: Product[];
}

const singleSpaced = (name: string): string => name.trim().replace(/\s+/g, ' ');

/** Two names are one manufacturer exactly when their keys are equal. Punctuation and suffixes count. */
export function manufacturerNameKey(name: string): string {
  return singleSpaced(name).toLocaleLowerCase();
}

function formatWord(word: string): string {
  const lower = word.toLocaleLowerCase();
  if (MANUFACTURER_ACRONYMS.has(lower.replace(/[.,]/g, ''))) return word.toLocaleUpperCase();
  // Whoever typed "McCoy" meant it.
  if (/\p{Lu}/u.test(word) && /\p{Ll}/u.test(word)) return word;
  return lower.replace(/(^|[-/])\p{L}/gu, (start) => start.toLocaleUpperCase());
}

export function formatManufacturerName(name: string): string {
  return singleSpaced(name).split(' ').map(formatWord).join(' ');
}

/** Sorted by name, the products without a manufacturer last. A group is named after its first product. */
export function groupProductsByManufacturer<Product>(
  products: readonly Product[],
  manufacturerOf: (product: Product) => string,
): ManufacturerGroup<Product>[] {
  const groups = new Map<string, ManufacturerGroup<Product>>();
  // By the name as it is written: working out a key takes longer than all the rest.
  const groupsByName = new Map<string, ManufacturerGroup<Product>>();

  function groupOf(name: string): ManufacturerGroup<Product> {
    const key = manufacturerNameKey(name);
    const group = groups.get(key) ?? {
      key,
      name: formatManufacturerName(name) || 'Manufacturer not specified',
      products: [],
    };
    groups.set(key, group);
    groupsByName.set(name, group);
    return group;
  }

  for (const product of products) {
    const name = manufacturerOf(product);
    (groupsByName.get(name) ?? groupOf(name)).products.push(product);
  }
  return [...groups.values()].sort((a, b) => Number(!a.key) - Number(!b.key) || a.key.localeCompare(b.key));
}
