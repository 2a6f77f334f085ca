import { catalogRepository, catalogSyncService, mapCategories, mapProducts } from '@brivel/catalog';
import { connectivityStore, createExclusive } from '@brivel/core';
import { isRecord } from '@brivel/core/values';
import type { PosCategory } from '@brivel/records';
import {
  discoverMobileRldImports,
  loadMobileRldCatalog,
  mobileRldCatalogCanReplaceVisibleProducts,
  onMobileRldCatalogUpdated,
  shouldRefreshMobileRldInventory,
  type RldLiveCatalog,
} from '@brivel/regulator';
import { isVirtualPosCategory } from '@brivel/sale-rules';
import { isSamePage, shownPagesOf } from '../products/product-loader';
import type { Holdings } from '../state/holdings';
import type { Run } from '../state/reactor';
import { isCannabisStore, menuIdOf, storeIdOf } from '../state/store-facts';
import { replaceCatalog } from './catalog-upkeep';
import { catalogPlace, isAtPlace, mayEditCatalog, type CatalogPlace } from './workspace';

/** Nobody asked for this work. What is shown stays until the next try, and a refresh by hand reports its failure. */
const keepWhatIsShown = () => undefined;

function categoriesOf(catalog: RldLiveCatalog, known: readonly PosCategory[]): PosCategory[] {
  if (catalog.categories?.length) return mapCategories(catalog.categories);
  const named = mapCategories(catalog.products.map((product) => product.categoryModel).filter(isRecord));
  return [...new Map([...known, ...named].map((category) => [category.id, category])).values()];
}

/** Keeps a dispensary's shelves in step with the regulator's inventory while its register is shown. */
export function followRegulatorInventory(register: Holdings): void {
  const { reactor, snapshotRef, ticketRef } = register;
  const renewing = createExclusive();

  function whileShown(condition: () => boolean, work: (run: Run, place: CatalogPlace) => void): void {
    reactor.react(
      () => {
        const { isFocused, snapshot } = register.getState();
        return [isFocused && isCannabisStore(snapshot) && condition(), storeIdOf(snapshot), menuIdOf(snapshot)];
      },
      (run, [applies]) => {
        const place = applies ? catalogPlace(snapshotRef) : null;
        if (place) work(run, place);
      },
    );
  }

  whileShown(
    () => connectivityStore.isConnected() && mayEditCatalog(),
    (_, { storeId, menuId }) => void discoverMobileRldImports(storeId, menuId).catch(keepWhatIsShown),
  );

  whileShown(connectivityStore.isConnected, (run, place) => {
    function apply(catalog: RldLiveCatalog | null): void {
      if (!catalog || !run.isCurrent() || !isAtPlace(snapshotRef, place)) return;
      if (!mobileRldCatalogCanReplaceVisibleProducts(catalog)) return;
      const categories = categoriesOf(catalog, snapshotRef.current?.categories ?? []);
      const products = catalogSyncService.productsWithEdits(place.storeId, place.menuId, catalog);
      replaceCatalog(register, categories, mapProducts(products));
    }
    run.onEnd(onMobileRldCatalogUpdated((update) => isAtPlace(snapshotRef, update) && apply(update.catalog)));
    loadMobileRldCatalog(place.storeId, place.menuId, { background: true }).then(apply, keepWhatIsShown);
  });

  async function renewExpiredInventory(run: Run, place: CatalogPlace): Promise<void> {
    const { storeId, menuId } = place;
    const isWanted = () => run.isCurrent() && isAtPlace(snapshotRef, place);
    if (!(await shouldRefreshMobileRldInventory(storeId)) || !isWanted()) return;
    if (!(await catalogSyncService.syncCatalog(storeId, menuId)).success || !isWanted()) return;

    const ticket = ticketRef.current;
    if (isVirtualPosCategory(ticket.activeCategoryId)) return;
    const products = await catalogRepository.getProducts({ menuId, storeId, ...shownPagesOf(ticket) });
    if (isWanted() && isSamePage(ticket, ticketRef.current)) register.setProducts(products);
  }

  whileShown(
    () => register.getState().status === 'ready',
    (run, place) =>
      run.onForeground(() => {
        const release = connectivityStore.isConnected() ? renewing.take() : null;
        if (release) void renewExpiredInventory(run, place).catch(keepWhatIsShown).finally(release);
      }),
  );
}
