import { device } from '@brivel/device';
import { type CatalogPlace, placeKey, whenSignedOut } from './catalog-place';
import { overlaid, type ProductChange, type ProductChanges } from './product-change';

/** No read of a product takes longer, with all its retries. */
const LONGEST_READ_MS = 300_000;

interface NotedChanges {
  /** Of the edit, or of the beginning of the read that told it. */
  readonly order: number;
  readonly notedIn: number;
  readonly notedAt: number;
  readonly changes: ProductChanges;
  /** The whole menu has been read since. */
  readonly isConfirmed: boolean;
}

/**
 * The edits that a slower read may have missed. Whoever reads products takes the mark before the request, and lays what
 * was edited since over the reply: it may have been on its way already.
 */
function createCatalogEdits() {
  const places = new Map<string, readonly NotedChanges[]>();
  let latest = 0;
  whenSignedOut(() => places.clear());

  const notedOf = (place: CatalogPlace) => places.get(placeKey(place)) ?? [];

  function select(place: CatalogPlace, isWanted: (noted: NotedChanges) => boolean): ProductChanges {
    const merged = new Map<number, ProductChange>();
    for (const { changes } of notedOf(place).filter(isWanted)) {
      for (const [productId, change] of changes) merged.set(productId, overlaid(merged.get(productId) ?? {}, change));
    }
    return merged;
  }

  return {
    mark: (): number => ++latest,

    /**
     * What a read tells is as old as its mark: whatever began later knows better. Answers with the changes as they stand
     * beside that.
     */
    note(place: CatalogPlace, changes: ProductChanges, readMark?: number): ProductChanges {
      const notedIn = ++latest;
      const noted = { order: readMark ?? notedIn, notedIn, notedAt: device.clock.now(), changes, isConfirmed: false };
      places.set(
        placeKey(place),
        [...notedOf(place), noted].sort((one, other) => one.order - other.order),
      );
      const present = select(place, ({ order }) => order >= noted.order);
      return new Map(Array.from(present).filter(([productId]) => changes.has(productId)));
    },

    since: (place: CatalogPlace, mark: number): ProductChanges => select(place, ({ order }) => order > mark),

    /** For products that had everything that was noted up to the mark. */
    notedSince: (place: CatalogPlace, mark: number): ProductChanges => select(place, ({ notedIn }) => notedIn > mark),

    /** For products that were read nobody knows when. */
    unconfirmed: (place: CatalogPlace): ProductChanges => select(place, ({ isConfirmed }) => !isConfirmed),

    /** For a read of the whole menu that was begun at this mark, and so holds these edits itself. */
    confirm(place: CatalogPlace, mark: number): void {
      const isOver = ({ order, notedAt }: NotedChanges) =>
        order <= mark && device.clock.now() - notedAt > LONGEST_READ_MS;
      places.set(
        placeKey(place),
        notedOf(place).flatMap((noted) =>
          isOver(noted) ? [] : { ...noted, isConfirmed: noted.isConfirmed || noted.order <= mark },
        ),
      );
    },
  };
}

export const catalogEdits = createCatalogEdits();
