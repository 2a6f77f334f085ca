import { brivelApi, productPriceTierId } from '@brivel/api';
import { connectivityStore, isLocalDemoActive } from '@brivel/core';
import {
  asRecord,
  isFiniteNumber,
  numberOr,
  positiveIdOf,
  textOf,
  trimmedText,
  withoutAbsent,
} from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { rldCartProfileMatchesPrice } from '@brivel/regulator';
import { keptOptions } from '../offline-catalog/complete-detail';
import { loadProductPriceTierForRecord } from '../price-tiers/product-tier';
import { isProductDetail, productCannabisRecord, productMenuId } from '../product/product-facts';

export interface RldCartOverrides {
  readonly name?: string | null;
  readonly basePrice?: number | null;
}

const NOT_LOADED =
  'RLD setup needs a loaded store, menu, category, and inventory item. Reopen the product from the current menu.';
const OFFLINE = 'This product can’t be added without a connection. Reconnect, then try again.';
const NO_NAME = 'Enter a product name before adding it to the cart.';
const NO_PRICE = 'Enter a fixed product price before adding this RLD item to the cart.';
const TIER_CHANGED =
  'This product’s price tier changed during RLD setup. Reopen the product to review its pricing before adding it to the cart.';
const NO_PROFILE =
  'RLD setup was saved, but its purchase-limit details are not available yet. Reopen the product and try again.';
const NO_TIER = 'The assigned price tier could not be loaded. Check the tier in Menu > Manage and try again.';

/** Whether the product carries the state's profile of its own batch, with a price for each market that it sells in. */
export function hasAuthoritativeProfile(product: ProductDetail): boolean {
  const model = asRecord(productCannabisRecord(product));
  const profile = asRecord(model.complianceProfile);
  if (!textOf(profile.metadataVersion).startsWith('RLD:')) return false;
  if (textOf(profile.providerInventoryId) !== textOf(model.rldInventoryId)) return false;

  const hasAdultPrice = numberOr(profile.adultUnitPrice, 0) > 0;
  const hasMedicalPrice = numberOr(profile.medicalUnitPrice, 0) > 0;
  if (profile.inventoryMarket === 'ADULT_USE') return hasAdultPrice;
  if (profile.inventoryMarket === 'MEDICAL') return hasMedicalPrice;
  return profile.inventoryMarket === 'DUAL' && hasAdultPrice && hasMedicalPrice;
}

async function reloadWithProfile(productId: number): Promise<ProductDetail> {
  const detail = await brivelApi.catalog.fetchProductDetailForPos(productId);
  if (isProductDetail(detail) && productCannabisRecord(detail)?.complianceProfile) return detail;
  const fresh = await brivelApi.catalog.fetchProductByIdFresh(productId);
  if (!isProductDetail(fresh)) throw new Error(NO_PROFILE);
  return fresh;
}

/** Has the service hold a profile at the price that will be charged, and gives the record to put on the ticket. */
export async function finalizeRldProductForCart(
  product: ProductDetail,
  storeId: number | null | undefined,
  overrides: RldCartOverrides = {},
): Promise<ProductDetail> {
  const model = productCannabisRecord(product);
  const inventoryId = positiveIdOf(model?.rldInventoryId);
  const menuId = positiveIdOf(productMenuId(product));
  const store = positiveIdOf(storeId);
  if (!inventoryId || !menuId || !store || !positiveIdOf(product.categoryModel?.id)) throw new Error(NOT_LOADED);
  if (!trimmedText(overrides.name ?? product.name)) throw new Error(NO_NAME);
  const price = Number(overrides.basePrice ?? product.basePrice);
  if (!isFiniteNumber(price) || price <= 0) throw new Error(NO_PRICE);
  // The calls below would fail too, but only after their retries, and in the network's words.
  if (!connectivityStore.isConnected() && !isLocalDemoActive()) throw new Error(OFFLINE);

  if (!rldCartProfileMatchesPrice(model, price)) {
    await brivelApi.cannabisCompliance.prepareRldInventoryForSale(store, inventoryId);
  }

  const reloaded = await reloadWithProfile(product.id);
  const tierId = productPriceTierId(product);
  if (tierId !== null && productPriceTierId(reloaded) !== tierId) throw new Error(TIER_CHANGED);

  const productCannabisModel = productCannabisRecord(reloaded);
  // The cashier has just chosen from them.
  const options = keptOptions(reloaded, product);
  const merged = withoutAbsent({ ...product, ...reloaded, ...options, menuId, productCannabisModel });
  if (!rldCartProfileMatchesPrice(productCannabisModel, Number(merged.basePrice)) || !hasAuthoritativeProfile(merged)) {
    throw new Error(NO_PROFILE);
  }
  if (tierId === null) return merged;

  const { tier } = await loadProductPriceTierForRecord(merged);
  if (!tier) throw new Error(NO_TIER);
  return { ...merged, priceTierModelList: [tier] };
}
