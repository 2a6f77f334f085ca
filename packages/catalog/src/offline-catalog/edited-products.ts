import { mobilePlatformAdapter } from '@brivel/api';
import { captureOfflineOwner, isOfflineRuntimeScopeActive } from '@brivel/core';
import { catalogEdits } from './catalog-edits';
import { type CatalogPlace, placeHere, whenSignedOut } from './catalog-place';
import { notifyProductsEdited } from './catalog-updates';
import type { ProductChange, ProductChanges } from './product-change';
import { changeDetail, removeCachedProductDetail } from './product-details';
import { fewAtOnce, type KeptDetail, type ProductPreparation } from './product-preparation';
import { savedStartData } from './saved-start-data';
import { tellNotKept } from './stored-catalog';

/** Edits come in runs, and each shows by itself already. */
const QUIET_AFTER_EDITS_MS = 5000;

/** Without a `change` it isn't known yet what the products have become. */
export interface EditedProducts {
  readonly productIds: readonly number[];
  readonly change?: ProductChange;
}

/** What an edit touched: products, the options that many of them share, or only the menu's lists. */
export type CatalogEdit = EditedProducts | 'options' | 'lists';

/** Shows the changes at once, and holds them against every read that began earlier than they or their own read did. */
function announce(place: CatalogPlace, told: ProductChanges, readMark?: number): void {
  const { storeId, menuId } = place;
  const changes = catalogEdits.note(place, told, readMark);
  const tenantName = mobilePlatformAdapter.getSession().tenantName ?? '';
  notifyProductsEdited({ storeId, menuId, tenantName, changes });
  savedStartData.change(place, changes).catch(tellNotKept);
}

/** Puts the edits that the service has taken into everything that the device has of the products. */
export function createEditedProducts(
  { log, renewDetail }: ProductPreparation,
  readMenu: (place: CatalogPlace) => void,
) {
  let nextPass: ReturnType<typeof setTimeout> | undefined;
  whenSignedOut(() => clearTimeout(nextPass));

  function readMenuOnceQuiet(place: CatalogPlace): void {
    clearTimeout(nextPass);
    nextPass = setTimeout(() => {
      if (isOfflineRuntimeScopeActive(place.scope)) readMenu(place);
    }, QUIET_AFTER_EDITS_MS);
  }

  /** Answers with the products that could not be read; their old details stay. */
  async function renewDetails(
    place: CatalogPlace,
    productIds: Iterable<number>,
    onRead?: (productId: number, read: KeptDetail) => void,
  ): Promise<number[]> {
    const owner = captureOfflineOwner();
    const failed: number[] = [];
    await fewAtOnce(productIds, async (productId) => {
      try {
        owner.assertCurrent();
        const read = await renewDetail(place, productId, owner.assertCurrent);
        onRead?.(productId, read);
      } catch {
        failed.push(productId);
      }
    });
    return failed;
  }

  async function keep(place: CatalogPlace, { productIds, change }: EditedProducts): Promise<void> {
    if (change) {
      const changes = new Map(productIds.map((productId) => [productId, change]));
      announce(place, changes);
      await Promise.all(productIds.map((productId) => changeDetail(place, productId, change)));
    }
    const details = await log.open(place);
    // The next preparation reads them again, whatever becomes of this reading.
    productIds.forEach(details.forget);
    const reading = renewDetails(place, productIds, (productId, { detail, mark }) =>
      announce(place, new Map([[productId, detail]]), mark),
    );
    if (change) return;
    for (const productId of await reading) {
      // Without a connection, no detail is better than selling as before the edit.
      await removeCachedProductDetail(place.storeId, place.menuId, productId, place.scope);
      await savedStartData.unprepare(place);
    }
  }

  return {
    renewDetails,

    /**
     * For an edit that the service has taken. Never fails, and waits for no pass. Where it isn't known what the edit
     * made of its products, they are read again first.
     */
    async takeEdit(storeId: number, menuId: number, edited: CatalogEdit): Promise<void> {
      const place = placeHere(storeId, menuId);
      readMenuOnceQuiet(place);
      try {
        if (edited === 'options') {
          const details = await log.open(place);
          details.clear();
          await Promise.all([details.save(), savedStartData.unprepare(place)]);
        } else if (edited !== 'lists') {
          await keep(place, edited);
        }
      } catch (error) {
        tellNotKept(error);
      }
    },
  };
}
