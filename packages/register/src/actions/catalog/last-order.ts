import { productPriceTierId, serviceClock } from '@brivel/api';
import { isRldCannabisRecord } from '@brivel/cannabis';
import { catalogRepository, productCannabisRecord } from '@brivel/catalog';
import { numberOr, statedNumber, textOf } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import {
  addProductToCart,
  authoritativeProductStockQuantity,
  canMakeProductAvailable,
  productVisibility,
  type CartProduct,
} from '@brivel/sale-rules';
import { menuIdOf, offerTermsOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { LastOrderLine } from '../actions.types';
import { sellableCart, writeCart } from '../cart-writes';
import { whileReading } from '../while-loading';

function cartProductOf(detail: ProductDetail): CartProduct {
  const price = numberOr(detail.basePrice, 0);
  return {
    id: detail.id,
    categoryId: detail.categoryModel?.id ?? 0,
    dineInOnly: detail.dineInOnly,
    allowedOrderTypeIds: detail.allowedOrderTypeIds ?? undefined,
    name: textOf(detail.name),
    price,
    adultUsePrice: price,
    medicalPrice: statedNumber(detail.medicalPrice),
    cannabisClassification: detail.cannabisClassification,
    productCannabisModel: productCannabisRecord(detail),
  };
}

async function findSellable({ snapshotRef, ticketRef }: RestaurantPosActionContext, lines: readonly LastOrderLine[]) {
  const menuId = menuIdOf(snapshotRef.current);
  // A product that can't be read is counted as skipped, and the cashier is told the count.
  const read = async ({ productId }: LastOrderLine) =>
    productId ? catalogRepository.getProductById(productId, menuId).catch(() => null) : null;
  const details = await Promise.all(lines.map(read));

  // As on the shelf: a lunch special stays within its hours, and a dine-in dish at its table.
  const terms = offerTermsOf(snapshotRef.current, ticketRef.current.selectedOrderTypeId);
  const isVisible = productVisibility([], { ...terms, now: serviceClock.now() });
  const isOffered = (detail: ProductDetail) => isVisible(detail) && !canMakeProductAvailable(detail);
  const found: { product: CartProduct; units: number }[] = [];
  let needsRegulatorSetup = false;
  for (const [index, detail] of details.entries()) {
    if (!detail) continue;
    const units = Math.max(1, Math.ceil(numberOr(lines[index]?.quantity, 1)));
    const isInStock = units <= (authoritativeProductStockQuantity(detail) ?? Infinity);
    if (isRldCannabisRecord(productCannabisRecord(detail))) {
      needsRegulatorSetup = true;
    } else if (isInStock && isOffered(detail) && productPriceTierId(detail) === null) {
      // What is priced by weight is left to its own sheet: it costs neither its base price nor the same for each unit.
      found.push({ product: cartProductOf(detail), units });
    }
  }
  return { found, needsRegulatorSetup };
}

function summary(added: number, skipped: number, needsRegulatorSetup: boolean): string {
  const counts = `${added} last-order item${added === 1 ? '' : 's'} added${skipped ? `; ${skipped} skipped` : ''}.`;
  return needsRegulatorSetup ? `${counts} Open each RLD product card to confirm its setup before adding it.` : counts;
}

/** Products alone, without their options and notes. No caller in the app, which reorders the whole order. */
export function addLastOrder(context: RestaurantPosActionContext, lines: readonly LastOrderLine[]): Promise<void> {
  return whileReading(context, async () => {
    const { found, needsRegulatorSetup } = await findSellable(context, lines);

    // Read only now, so that what was rung up during the wait stays.
    let { cart } = context.ticketRef.current;
    for (const { product, units } of found) {
      for (let unit = 0; unit < units; unit++) cart = addProductToCart(cart, product);
    }
    const sellable = sellableCart(context, cart);
    if (!sellable) return context.setStatus('ready');
    if (writeCart(context, sellable)) {
      context.showReady(summary(found.length, lines.length - found.length, needsRegulatorSetup));
    }
  });
}
