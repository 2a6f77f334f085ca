export interface DatedProduct {
  readonly createdDate?: number | string | null;
}

export interface AddedDateGroup<Product> {
  /** The day as "2026-03-09", or "unknown". */
  readonly key: string;
  readonly name: string;
  readonly products: Product[];
}

/** Epoch milliseconds of a product's `createdDate`; null when it names no time. */
export function catalogAddedAt(value: number | string | null | undefined): number | null {
  if (value == null) return null;
  const time = typeof value === 'number' || /^\d+$/.test(value) ? Number(value) : Date.parse(value);
  return time > 0 && !Number.isNaN(new Date(time).getTime()) ? time : null;
}

/** Products without a date come last. */
export function newestFirst<Product extends DatedProduct>(products: readonly Product[]) {
  return products
    .map((product) => ({ product, addedAt: catalogAddedAt(product.createdDate) }))
    .sort((a, b) => (b.addedAt ?? 0) - (a.addedAt ?? 0));
}

/** Gives the format for a time zone. Each is made once: making one costs more than a screen of cards. */
function formatByZone(locale: string | undefined, options: Intl.DateTimeFormatOptions) {
  const formats = new Map<string, Intl.DateTimeFormat>();
  function create(timeZone: string): Intl.DateTimeFormat {
    try {
      return new Intl.DateTimeFormat(locale, { ...options, timeZone: timeZone || undefined });
    } catch {
      // A zone that the device doesn't know: its own applies.
      return new Intl.DateTimeFormat(locale, options);
    }
  }
  return (timeZone: string | null | undefined): Intl.DateTimeFormat => {
    const zone = timeZone ?? '';
    const format = formats.get(zone) ?? create(zone);
    formats.set(zone, format);
    return format;
  };
}

const cardFormat = formatByZone(undefined, { dateStyle: 'medium', timeStyle: 'short' });
const headingFormat = formatByZone(undefined, { dateStyle: 'long' });
const keyFormat = formatByZone('en-CA', { year: 'numeric', month: '2-digit', day: '2-digit' });

export function formatCatalogAddedDate(value: DatedProduct['createdDate'], timeZone?: string | null): string | null {
  const addedAt = catalogAddedAt(value);
  return addedAt === null ? null : cardFormat(timeZone).format(addedAt);
}

function dayKey(time: number, timeZone: string | null | undefined): string {
  const parts = keyFormat(timeZone).formatToParts(time);
  return ['year', 'month', 'day'].map((type) => parts.find((part) => part.type === type)?.value).join('-');
}

/** The newest day first, and in each day the newest product. */
export function groupCatalogProductsByAddedDate<Product extends DatedProduct>(
  products: readonly Product[],
  timeZone?: string | null,
): AddedDateGroup<Product>[] {
  const groups = new Map<string, AddedDateGroup<Product>>();
  const nameOf = (addedAt: number | null) =>
    addedAt === null ? 'Date unavailable' : headingFormat(timeZone).format(addedAt);
  for (const { product, addedAt } of newestFirst(products)) {
    const key = addedAt === null ? 'unknown' : dayKey(addedAt, timeZone);
    const group = groups.get(key);
    if (group) group.products.push(product);
    else groups.set(key, { key, name: nameOf(addedAt), products: [product] });
  }
  return [...groups.values()];
}
