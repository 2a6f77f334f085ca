import { createLatest, offlineStorage } from '@brivel/core';
import { isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { PosProduct } from '@brivel/records';
import { type CatalogPlace, placeKey, whenSignedOut } from './catalog-place';
import { getCachedProductDetailIds } from './product-details';
import { printOf } from './product-change';
import { catalogKeys } from './stored-catalog';

const DAY_MS = 24 * 60 * 60 * 1000;
/** An option that changed shows in no list of products. */
const RENEWAL_MS = DAY_MS;
/** A product that has left the menu may still be on a ticket, and may come back with the next delivery. */
const KEPT_UNLISTED_MS = 7 * DAY_MS;

/**
 * The version of the product that the detail was read for, and when: epoch milliseconds, 0 once it is due. `lacksTags`
 * where they could not be read with it.
 */
type Entry = readonly [print: string, readAt: number, lacksTags?: boolean];

const isEntry = (value: unknown): value is Entry =>
  Array.isArray(value) && typeof value[0] === 'string' && typeof value[1] === 'number';

/** A clock that was set back must not keep a detail for longer. */
const ageOf = (entry?: Entry): number => Math.abs(device.clock.now() - (entry?.[1] ?? 0));

/** Tells which of a menu's stored details must be read again. */
export function createDetailLog() {
  let held: { readonly key: string; readonly entries: Map<number, Entry> } | null = null;
  whenSignedOut(() => (held = null));
  const edits = createLatest();

  async function read({ storeId, menuId, scope }: CatalogPlace): Promise<Map<number, Entry>> {
    const { detailLog, editPrefix } = catalogKeys(storeId, menuId);
    const stored = await offlineStorage.get(detailLog, scope);
    const kept = new Set(await getCachedProductDetailIds(storeId, menuId, scope));
    // An edit has changed the detail since.
    for (const key of await offlineStorage.getAllKeys(editPrefix, scope))
      kept.delete(Number(key.slice(editPrefix.length)));
    const entries = Object.entries(isRecord(stored) ? stored : {}).flatMap(([id, entry]): [number, Entry][] =>
      // The app may have been killed between the two writes.
      isEntry(entry) && kept.has(Number(id)) ? [[Number(id), entry]] : [],
    );
    return new Map(entries);
  }

  async function open(place: CatalogPlace): Promise<Map<number, Entry>> {
    const key = placeKey(place);
    if (held?.key === key) return held.entries;
    const entries = await read(place);
    // Whoever was first: two logs of one menu would each miss the other's entries.
    if (held?.key !== key) held = { key, entries };
    return held.entries;
  }

  return {
    async open(place: CatalogPlace) {
      const entries = await open(place);
      return {
        /** Products whose details are missing or of another version. */
        changed: (products: readonly PosProduct[]) =>
          products.filter((product) => entries.get(product.id)?.[0] !== printOf(product)),
        due: (products: readonly PosProduct[]) => products.filter(({ id }) => ageOf(entries.get(id)) >= RENEWAL_MS),
        withoutTags: (products: readonly PosProduct[]) => products.filter(({ id }) => entries.get(id)?.[2]),
        /** Products that have long left the menu. */
        unlisted(products: readonly PosProduct[]): number[] {
          const listed = new Set(products.map(({ id }) => id));
          return Array.from(entries).flatMap(([id, entry]) =>
            listed.has(id) || ageOf(entry) < KEPT_UNLISTED_MS ? [] : id,
          );
        },
        /** Taken before a detail is read. An edit meanwhile may have come too late for the reply, which isn't noted then. */
        beginNote(product: PosProduct): (lacksTags: boolean) => void {
          const isUnedited = edits.hold();
          return (lacksTags) => {
            if (isUnedited()) entries.set(product.id, [printOf(product), device.clock.now(), lacksTags]);
          };
        },
        forget(productId: number): void {
          edits.cancel();
          entries.delete(productId);
        },
        clear(): void {
          edits.cancel();
          entries.clear();
        },
        /** Each is due, and still serves. */
        outdate(): void {
          for (const [id, [print]] of entries) entries.set(id, [print, 0]);
        },
        save: () =>
          offlineStorage.set(
            catalogKeys(place.storeId, place.menuId).detailLog,
            Object.fromEntries(entries),
            place.scope,
          ),
      };
    },
  };
}

/** Of one menu. */
export type DetailLog = Awaited<ReturnType<ReturnType<typeof createDetailLog>['open']>>;
