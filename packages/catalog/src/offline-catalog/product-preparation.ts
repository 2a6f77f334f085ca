import { authStore, captureOfflineOwner, connectivityStore, type OfflineOwner } from '@brivel/core';
import type { BootstrapSnapshot, PosProduct } from '@brivel/records';
import { orderContextRepository } from '../order-context/order-context-repository';
import { catalogEdits } from './catalog-edits';
import { type CatalogPlace, placeKey } from './catalog-place';
import { type ReadDetail, readDetail } from './complete-detail';
import { changedProducts } from './product-change';
import { createDetailLog, type DetailLog } from './detail-log';
import { getCachedProductDetailIds, keepDetail, removeCachedProductDetail } from './product-details';
import { createTagReader, isUntagged, type TagReader } from './product-tags';
import { isAt, placeOf, savedStartData } from './saved-start-data';

/** More at once would hold up the taps of a cashier. */
const AT_ONCE = 4;
/** An interrupted preparation goes on from here. */
const SAVE_LOG_EVERY = 500;

export async function fewAtOnce<Item>(items: Iterable<Item>, work: (item: Item) => Promise<void>): Promise<void> {
  const waiting = items[Symbol.iterator]();
  async function workOff(): Promise<void> {
    for (let next = waiting.next(); !next.done; next = waiting.next()) await work(next.value);
  }
  await Promise.all(Array.from({ length: AT_ONCE }, workOff));
}

export type KeptDetail = Pick<ReadDetail, 'detail' | 'mark'>;

interface Preparation {
  readonly snapshot: BootstrapSnapshot;
  readonly place: CatalogPlace;
  readonly owner: OfflineOwner;
  readonly tagReader: TagReader;
  /** False once this menu's preparation has been asked for with other start data. */
  readonly isNewest: () => boolean;
}

const CONNECTION_LOST = 'The connection was lost.';

/** Newer start data is being prepared. Nobody has to be told. */
class OvertakenError extends Error {}

/** The product was read, but not what it refers to: a list of the menu's options, add-ons or tiers. */
class UnfilledError extends Error {}

/** By product id. */
type FailedProducts = Map<number, 'unread' | 'unfilled'>;

const failureOf = (count: number) => new Error(`${count} product option records could not be prepared.`);

function* whileTagsAreTold({ tagReader }: Preparation, products: readonly PosProduct[]): Iterable<PosProduct> {
  for (const product of products) {
    if (tagReader.isSilent()) return;
    yield product;
  }
}

/** The saved start data of this menu, if it can be sold from. */
async function preparedAt(place: CatalogPlace): Promise<BootstrapSnapshot | null> {
  const saved = await savedStartData.loadWithReadiness();
  return saved?.isPrepared && isAt(saved.snapshot, place) ? saved.snapshot : null;
}

/** Keeps on the device what selling the saved products needs: a detail of each, and a form for each order type. */
export function createProductPreparation() {
  const log = createDetailLog();
  const running = new Map<string, { readonly preparation: Preparation; readonly run: Promise<void> }>();

  /** Reads a product's detail again and keeps it. Fails unless all of it could be read; the old one then stays. */
  async function renewDetail(
    place: CatalogPlace,
    productId: number,
    assertWanted: () => void,
    tagReader?: TagReader,
  ): Promise<KeptDetail> {
    const read = await readDetail(productId, place.menuId, tagReader);
    assertWanted();
    if (!read.isWhole) throw new UnfilledError('The menu could not be read.');
    return { detail: await keepDetail(place, productId, read), mark: read.mark };
  }

  async function readForms({ storeContext }: BootstrapSnapshot, owner: OfflineOwner): Promise<void> {
    for (const orderType of storeContext?.orderTypes ?? []) {
      // Reading them is what keeps them on the device. Offline the read would answer "none" and fetch nothing.
      if (!connectivityStore.isConnected()) throw new Error(CONNECTION_LOST);
      await orderContextRepository.getCheckoutFields(orderType.id);
      owner.assertCurrent();
    }
  }

  /** Answers with the products whose details could not be read whole. Fails when the run as a whole can't go on. */
  async function renewAll(
    { place, owner, tagReader, isNewest }: Preparation,
    details: DetailLog,
    outdated: Iterable<PosProduct>,
  ): Promise<FailedProducts> {
    const failed: FailedProducts = new Map();
    let read = 0;
    function assertWanted(): void {
      owner.assertCurrent();
      if (!connectivityStore.isConnected()) throw new Error(CONNECTION_LOST);
      if (!isNewest()) throw new OvertakenError();
    }
    try {
      await fewAtOnce(outdated, async (product) => {
        assertWanted();
        const note = details.beginNote(product);
        try {
          const { detail } = await renewDetail(place, product.id, assertWanted, tagReader);
          note(tagReader.isSilent() && isUntagged(detail));
        } catch (error) {
          assertWanted();
          failed.set(product.id, error instanceof UnfilledError ? 'unfilled' : 'unread');
        }
        if (++read % SAVE_LOG_EVERY === 0) await details.save();
      });
    } finally {
      if (read > 0) await details.save();
    }
    return failed;
  }

  /**
   * One product that can't be read holds nobody else's price back: it stays as it was prepared last. After an edit whose
   * result nobody knows it has no detail, and can't be sold. Neither can one that was never prepared: a first
   * preparation goes without those whose options can't be filled in, unless nothing else is on the menu.
   */
  async function withEarlier({ snapshot, place }: Preparation, failed: FailedProducts): Promise<BootstrapSnapshot> {
    const withDetails = await getCachedProductDetailIds(place.storeId, place.menuId, place.scope);
    // Asked last: an edit of shared options may have outdated it meanwhile.
    const prepared = await preparedAt(place);
    const isFirstPossible = failed.size < snapshot.initialProducts.length && ![...failed.values()].includes('unread');
    if (!prepared && !isFirstPossible) throw failureOf(failed.size);
    const sellable = prepared?.initialProducts.filter(({ id }) => withDetails.has(id)) ?? [];
    const earlier = new Map(sellable.map((product) => [product.id, product]));
    const initialProducts = snapshot.initialProducts.flatMap((product) =>
      failed.has(product.id) ? (earlier.get(product.id) ?? []) : product,
    );
    return { ...snapshot, initialProducts };
  }

  /** The start data holds every edit up to the mark. */
  async function prepareFrom(preparation: Preparation, mark: number): Promise<void> {
    const { snapshot, place, owner } = preparation;
    owner.assertCurrent();
    // As they are by now: a detail that is read after an edit is not that of the product before it.
    const products = () => changedProducts(snapshot.initialProducts, catalogEdits.notedSince(place, mark));
    const details = await log.open(place);
    const isPrepared = (await preparedAt(place)) !== null;
    owner.assertCurrent();
    // Until it can be sold from, it can at least be looked at.
    if (!isPrepared) await savedStartData.save(snapshot, authStore.getState().tenantSlug ?? '');

    const due = details.due(snapshot.initialProducts);
    if (due.length > 0 || !(await savedStartData.isPrepared(snapshot, place.scope))) await readForms(snapshot, owner);
    const failed: FailedProducts = new Map();
    const outdated = () => details.changed(products()).filter(({ id }) => !failed.has(id));
    let prepared: BootstrapSnapshot;
    // An edit may outdate a detail that has just been read.
    do {
      for (const [productId, failure] of await renewAll(preparation, details, outdated()))
        failed.set(productId, failure);
      prepared = failed.size > 0 ? await withEarlier(preparation, failed) : snapshot;
    } while (outdated().length > 0);
    await savedStartData.savePrepared(prepared, place, mark, owner);

    // These still serve, so nothing waits for them, and what fails now is due again the next time.
    await renewAll(preparation, details, details.due(products().filter(({ id }) => !failed.has(id))));
    await renewAll(preparation, details, whileTagsAreTold(preparation, details.withoutTags(products())));
    for (const productId of details.unlisted(snapshot.initialProducts)) {
      await removeCachedProductDetail(place.storeId, place.menuId, productId, place.scope);
      details.forget(productId);
    }
    if (failed.size > 0) throw failureOf(failed.size);
  }

  return {
    log,
    renewDetail,

    /** Reads only what changed, and joins the run that prepares the same start data. */
    prepare(snapshot: BootstrapSnapshot): Promise<void> {
      const owner = captureOfflineOwner();
      const place = placeOf(snapshot, owner.scope);
      if (!snapshot.initialProductsComplete || !place) return Promise.resolve();

      const key = placeKey(place);
      const earlier = running.get(key);
      if (earlier?.preparation.snapshot === snapshot && earlier.preparation.owner.isCurrent()) return earlier.run;
      const mark = catalogEdits.mark();
      const isNewest = () => running.get(key)?.preparation === preparation;
      const preparation: Preparation = { snapshot, place, owner, tagReader: createTagReader(), isNewest };
      // In the next turn, so that it finds itself the newest.
      const run = Promise.resolve()
        .then(() => prepareFrom(preparation, mark))
        .catch((error: unknown) => {
          if (!(error instanceof OvertakenError)) throw error;
        })
        .finally(() => isNewest() && running.delete(key));
      running.set(key, { preparation, run });
      return run;
    },
  };
}

export type ProductPreparation = ReturnType<typeof createProductPreparation>;
