import { device } from '@brivel/device';
import { type CatalogPlace, placeKey, whenSignedOut } from './catalog-place';
import type { ProductChange, ProductChanges } from './product-change';

/** No read of a product takes longer, with all its retries. */
const LONGEST_READ_MS = 300_000;

interface NotedEdit {
  readonly order: number;
  readonly notedAt: number;
  readonly change: ProductChange;
  /** The whole menu has been read since. */
  readonly isConfirmed: boolean;
}

/**
 * The edits that a slower read may have missed. Whoever reads products takes the mark before the request, and lays what
 * was edited since over the reply: it may have been on its way already.
 */
function createCatalogEdits() {
  const places = new Map<string, Map<number, NotedEdit>>();
  let latest = 0;
  whenSignedOut(() => places.clear());

  function select(place: CatalogPlace, isWanted: (edit: NotedEdit) => boolean): ProductChanges {
    const wanted = Array.from(places.get(placeKey(place)) ?? []).filter(([, edit]) => isWanted(edit));
    return new Map(wanted.map(([productId, { change }]) => [productId, change]));
  }

  return {
    mark: (): number => latest,

    note(place: CatalogPlace, changes: ProductChanges): void {
      latest++;
      const noted = places.get(placeKey(place)) ?? new Map<number, NotedEdit>();
      places.set(placeKey(place), noted);
      for (const [productId, change] of changes) {
        const merged = { ...noted.get(productId)?.change, ...change };
        noted.set(productId, { order: latest, notedAt: device.clock.now(), change: merged, isConfirmed: false });
      }
    },

    since: (place: CatalogPlace, mark: number): ProductChanges => select(place, ({ order }) => order > mark),

    /** For products that were read nobody knows when. */
    unconfirmed: (place: CatalogPlace): ProductChanges => select(place, ({ isConfirmed }) => !isConfirmed),

    /** For a read of the whole menu that was begun at this mark, and so holds these edits itself. */
    confirm(place: CatalogPlace, mark: number): void {
      const noted = places.get(placeKey(place)) ?? new Map<number, NotedEdit>();
      for (const [productId, edit] of noted) {
        if (edit.order > mark) continue;
        if (device.clock.now() - edit.notedAt > LONGEST_READ_MS) noted.delete(productId);
        else noted.set(productId, { ...edit, isConfirmed: true });
      }
    },
  };
}

export const catalogEdits = createCatalogEdits();
