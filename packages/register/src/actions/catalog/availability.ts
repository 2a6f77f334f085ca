import { serviceClock } from '@brivel/api';
import { catalogEditRepository } from '@brivel/catalog';
import type { PosProduct } from '@brivel/records';
import { buildSnoozePayload, isAvailableAt, isCatalogInactive, type AvailabilityPreset } from '@brivel/sale-rules';
import { menuIdOf, storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { whileLoading } from '../while-loading';
import { findProduct } from './find-product';

type Place = readonly [storeId: number | null, menuId: number, productId: number];

/** Answers with what went wrong. The service refuses to clear a snooze that isn't there, which is no trouble. */
const clearSnooze = (place: Place): Promise<unknown> =>
  catalogEditRepository.clearProductSnooze(...place).then(
    () => null,
    (failure: unknown) => failure,
  );
const setActive = (place: Place, active: boolean) => catalogEditRepository.updateProductActive(...place, active);

export function createAvailabilityActions(context: RestaurantPosActionContext) {
  async function edit(
    productId: number,
    message: string,
    change: (product: PosProduct, place: Place) => Promise<void>,
  ): Promise<void> {
    const snapshot = context.snapshotRef.current;
    const menuId = menuIdOf(snapshot);
    const product = findProduct(context, productId);
    if (!menuId || !product) return context.setTicketError('Product availability requires a loaded menu.');

    await whileLoading(context, async () => {
      await change(product, [storeIdOf(snapshot), menuId, productId]);
      await context.loadProductsForTicket(context.ticketRef.current);
      // What refused to sell it a moment ago would stand beside "available now".
      if (context.ticketRef.current.checkoutStatus === 'error') context.setTicketError(null);
      context.showReady(message);
    });
  }

  return {
    onApplyProductAvailability: (productId: number, preset: AvailabilityPreset) =>
      edit(productId, 'Product availability updated.', async (product, place) => {
        if (preset === 'INDEFINITE') {
          await clearSnooze(place);
          await setActive(place, false);
        } else {
          // Or the product would stay away when the snooze ends.
          if (isCatalogInactive(product)) await setActive(place, true);
          await catalogEditRepository.applyProductSnooze(...place, buildSnoozePayload(preset));
        }
      }),

    onMakeProductAvailable: (productId: number) =>
      edit(productId, 'Product is available now.', async (listed, place) => {
        const failure = await clearSnooze(place);
        // Another station may have switched it off since this shelf was read.
        const { active, catalogActive, snoozeActiveUntil } = await catalogEditRepository
          .fetchProduct(productId)
          .catch(() => listed);
        if (failure && !isAvailableAt({ snoozeActiveUntil }, serviceClock.now())) throw failure;
        if (active === false || catalogActive === false) await setActive(place, true);
      }),
  };
}
