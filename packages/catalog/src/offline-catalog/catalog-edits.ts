import { device } from '@brivel/device';
import { type CatalogPlace, placeKey, whenSignedOut } from './catalog-place';
import { overlaid, type ProductChange, type ProductChanges } from './product-change';

/** No catalog that is still shown was read longer ago. */
const KEPT_MS = 24 * 60 * 60 * 1000;

interface NotedChanges {
  /** Of the edit, or of the beginning of the read that told it. */
  readonly order: number;
  readonly notedIn: number;
  readonly changes: ProductChanges;
}

/**
 * The edits that a slower read may have missed. Whoever reads products takes the mark before the request, and lays what
 * was edited since over the reply: it may have been on its way already.
 */
function createCatalogEdits() {
  const places = new Map<string, readonly NotedChanges[]>();
  let latest = 0;
  whenSignedOut(() => places.clear());

  /** On the monotonic clock, like the `readAt` of a live catalog, and later than every earlier one. */
  const mark = (): number => (latest = Math.max(latest + 0.001, device.clock.monotonic()));

  const notedOf = (place: CatalogPlace) => places.get(placeKey(place)) ?? [];

  function select(place: CatalogPlace, isWanted: (noted: NotedChanges) => boolean): ProductChanges {
    const merged = new Map<number, ProductChange>();
    for (const { changes } of notedOf(place).filter(isWanted)) {
      for (const [productId, change] of changes) merged.set(productId, overlaid(merged.get(productId) ?? {}, change));
    }
    return merged;
  }

  return {
    mark,

    /**
     * What a read tells is as old as its mark: whatever began later knows better. Answers with the changes as they stand
     * beside that.
     */
    note(place: CatalogPlace, changes: ProductChanges, readMark?: number): ProductChanges {
      const notedIn = mark();
      const noted = { order: readMark ?? notedIn, notedIn, changes };
      const kept = notedOf(place).filter((earlier) => earlier.notedIn > notedIn - KEPT_MS);
      places.set(
        placeKey(place),
        [...kept, noted].sort((one, other) => one.order - other.order),
      );
      const present = select(place, ({ order }) => order >= noted.order);
      return new Map(Array.from(present).filter(([productId]) => changes.has(productId)));
    },

    since: (place: CatalogPlace, from: number): ProductChanges => select(place, ({ order }) => order > from),

    /** For products that had everything that was noted up to the mark. */
    notedSince: (place: CatalogPlace, from: number): ProductChanges => select(place, ({ notedIn }) => notedIn > from),
  };
}

export const catalogEdits = createCatalogEdits();
