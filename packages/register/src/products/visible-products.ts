import type { RldInventoryItem } from '@brivel/api';
import { isRldCannabisRecord } from '@brivel/cannabis';
import { productCannabisRecord } from '@brivel/catalog';
import { trimmedText } from '@brivel/core/values';
import type { BootstrapSnapshot, PosProduct } from '@brivel/records';
import {
  consumptionInventoryIds,
  isRldCatalogProductAvailable,
  productBelongsToConsumptionInventory,
} from '@brivel/regulator';
import { canMakeProductAvailable, filterProductsForPos } from '@brivel/sale-rules';
import type { Holdings } from '../state/holdings';
import { currentMinute, MINUTE_MS } from '../state/register-state';
import { areSame, rememberLast } from '../state/remember';
import { isCannabisStore, offerTermsOf } from '../state/store-facts';

function sellableProducts(
  products: readonly PosProduct[],
  snapshot: BootstrapSnapshot | null,
  orderTypeId: number | null,
  minute: number,
  roomInventory: readonly RldInventoryItem[] | null,
): readonly PosProduct[] {
  const options = { ...offerTermsOf(snapshot, orderTypeId), now: minute * MINUTE_MS };
  const roomIds = roomInventory && consumptionInventoryIds(roomInventory);
  const isSoldHere = (product: PosProduct) =>
    (!roomIds || productBelongsToConsumptionInventory(product, roomIds)) && isRldCatalogProductAvailable(product);
  const shown = filterProductsForPos(products, [], options).filter(isSoldHere);
  const linked = new Set(shown.flatMap((product) => product.linkedSpecialProductIds ?? []));
  // A dispensary's products are packages of their own, and a special may be for patients alone.
  if (!snapshot || isCannabisStore(snapshot) || linked.size === 0) return shown;

  // A special that stands on another page, or in a category of its own, takes the place of its products too.
  const tabs = new Set(snapshot.categories.map(({ id }) => id));
  const isOffered = (product: PosProduct) =>
    product.special && linked.has(product.id) && tabs.has(product.categoryId) && !canMakeProductAvailable(product);
  const specials = filterProductsForPos(snapshot.initialProducts.filter(isOffered), [], options).filter(isSoldHere);
  const newestFor = ({ linkedSpecialProductIds: ids }: PosProduct) =>
    specials.filter(({ id }) => ids?.includes(id)).sort((one, other) => other.id - one.id)[0];
  return [...new Set(shown.map((product) => newestFor(product) ?? product))];
}

/** What of these is offered now: for this order type, at this hour, in this room. */
function offeredNow(register: Holdings, products: readonly PosProduct[], filter = sellableProducts) {
  const { snapshot, ticket, clockMinute, ...state } = register.getState();
  const sellsRoomOnly = state.lockedCannabisRoomType === 'consumption' && state.storeGapSalesEnabled !== true;
  const roomInventory = sellsRoomOnly ? state.allowedCannabisInventory : null;
  return filter(products, snapshot, ticket.selectedOrderTypeId, clockMinute, roomInventory);
}

/** The id of the package with this label, if it is offered now, whichever page is open. */
export function findPackage(register: Holdings, label: string): number | undefined {
  const { categories = [], initialProducts = [] } = register.getState().snapshot ?? {};
  const labelled = initialProducts.filter((product) => {
    const record = productCannabisRecord(product);
    const labels = [record?.rldBarCode ?? record?.barcodeId, record?.rldInventoryId].map(trimmedText);
    return labels.includes(label) && isRldCannabisRecord(record);
  });
  // Page by page, as on the shelf: a special on another one may be for patients alone.
  const pages = categories.map(({ id }) => labelled.filter(({ categoryId }) => categoryId === id));
  const offered = pages.flatMap((page) => (page.length > 0 ? offeredNow(register, page) : []));
  return (offered.find(({ special }) => !special) ?? offered[0])?.id;
}

/** Gives the reader of what the loaded page offers now. */
export function createVisibleProducts(register: Holdings): () => readonly PosProduct[] {
  const filter = rememberLast(sellableProducts);
  let visible: readonly PosProduct[] = [];

  register.reactor.whileOpen((run) =>
    run.every(1000, () => {
      const clockMinute = currentMinute();
      if (clockMinute !== register.getState().clockMinute) register.setState({ clockMinute });
    }),
  );

  return () => {
    const sellable = offeredNow(register, register.getState().products, filter);
    // A minute that changes nothing must not draw the shelf again.
    if (!areSame(sellable, visible)) visible = sellable;
    return visible;
  };
}
