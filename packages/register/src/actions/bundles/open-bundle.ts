/*
 * Reads a bundle with its products and opens the sheet in which it is configured, either new or
 * for a parent line already on the ticket. Both ways go through `loadConfiguration` inside
 * `whileReading`. It ends in one of three ways: a configuration, null after a message was shown,
 * or a thrown error. An edit adds the ticket's names and the parent's line id to what was loaded.
 */
import { catalogRepository } from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import { positiveIdOf } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import type { BundleConfigureState } from '../../state/sheets';
import { menuIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { whileReading } from '../while-loading';

/** Null, with a message, for a bundle that can't be sold. */
async function loadConfiguration(
  context: RestaurantPosActionContext,
  bundleId: number,
): Promise<BundleConfigureState | null> {
  // The reads would fail too, but only after a wait that covers the register.
  if (!connectivityStore.isConnected()) {
    throw new Error('Bundles need the internet. Their products can be added one by one.');
  }
  const bundle = await catalogRepository.getProductBundleById(bundleId);
  if (!bundle) {
    context.showReady('Bundle could not be loaded.');
    return null;
  }
  // One filled list of the three is enough; an empty list counts like an absent one.
  if (!bundle.productRules?.length && !bundle.categoryRules?.length && !bundle.slots?.length) {
    context.showReady('This bundle needs configuration in the admin before it can be sold.');
    return null;
  }
  // The store's menu comes first, and the bundle's own stands in when the store names none.
  const menuId = menuIdOf(context.snapshotRef.current) ?? bundle.menuId;
  if (!menuId) throw new Error('Bundle menu could not be identified.');

  const products = await catalogRepository.getBundleProducts(bundle, menuId);
  // An empty name is replaced too, so that product 12 reads "Product 12" and not a blank.
  const productNames = Object.fromEntries(products.map(({ id, name }) => [id, name || `Product ${id}`]));
  return { bundle, productNames, products };
}

export function openNewBundle(context: RestaurantPosActionContext, bundleId: number): Promise<void> {
  return whileReading(context, async () => {
    const configuration = await loadConfiguration(context, bundleId);
    if (configuration) context.setBundleConfigure(configuration);
  });
}

export async function openBundleOnTicket(context: RestaurantPosActionContext, parent: CartLineItem): Promise<void> {
  // `buildBundleLines` writes the bundle's id into both fields of a parent, so the product id can
  // stand in for an absent bundle id.
  const bundleId = positiveIdOf(parent.bundleId ?? parent.productId);
  if (!bundleId) return context.setMessage('Cannot identify this bundle for editing.');

  await whileReading(context, async () => {
    // Catches what the loading throws, including the lack of a connection or a menu, and shows one
    // message for all of it. A null that came with its own message passes through untouched.
    const configuration = await loadConfiguration(context, bundleId).catch(() => {
      context.showReady('Could not load bundle details for editing.');
      return null;
    });
    if (!configuration) return;

    const productNames = { ...configuration.productNames };
    // Names on the ticket win over those just loaded, so the sheet shows the children as they were
    // sold. The cart is read after the loading and so includes changes made meanwhile.
    for (const { parentLineId, productId, name } of context.ticketRef.current.cart) {
      if (parentLineId === parent.lineId && productId > 0) productNames[productId] = name;
    }
    // The line id makes `buildBundleLines` reuse the parent's id instead of making a new one.
    context.setBundleConfigure({ ...configuration, productNames, editingParentLineId: parent.lineId });
  });
}
