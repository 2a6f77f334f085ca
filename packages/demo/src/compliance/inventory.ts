import { normalizeCannabisComplianceProfile } from '@brivel/cannabis';
import { asRecord, isRecord, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { isStockRoom } from '@brivel/sale-rules';
import { DEMO_METADATA_VERSION } from '../commerce/seed/cannabis-catalog';
import { demoMoney, type DemoProduct, type LocalDemoState, priceFields } from '../commerce/state';
import type { RouteRequest } from '../routes';

const INCOMPLETE_PACKAGE = 'Complete the demo package details before purchase-limit validation.';

const recordOf = (product: DemoProduct): CannabisRecord => asRecord(product.productCannabisModel);

function demoInventoryItem(product: DemoProduct, setupStatus: 'READY' | 'PENDING_SETUP') {
  const record = recordOf(product);
  return {
    inventoryId: Number(record.rldInventoryId),
    barCode: textOf(record.rldBarCode),
    productType: textOf(record.rldProductType),
    productName: product.name,
    strainName: record.strain,
    medicalOnly: Boolean(record.rldMedicalOnly),
    availableQuantity: Number(record.rldAvailableQuantity),
    saleUnit: textOf(record.rldSaleUnit),
    quantityMustBeWholeNumber: Boolean(record.rldQuantityMustBeWholeNumber),
    packageContentQuantity: record.rldPackageContentQuantity,
    packageContentUnit: record.rldPackageContentUnit,
    totalThcPercent: record.rldTotalThcPercent,
    totalThcMgPerPackage: record.rldTotalThcMgPerPackage,
    expirationDate: record.rldExpirationDate,
    productId: product.id,
    setupStatus,
    roomType: 'retail',
  };
}

/** Everything that the regulator lists for the store. */
export function demoInventory(state: LocalDemoState) {
  return state.products
    .filter((product) => recordOf(product).rldInventoryId)
    .map((product) => demoInventoryItem(product, 'READY'));
}

export function demoPendingInventory(state: LocalDemoState) {
  return state.products
    .filter((product) => state.pendingInventory.has(product.id))
    .map((product) => demoInventoryItem(product, 'PENDING_SETUP'));
}

function productOfInventory(state: LocalDemoState, inventoryId: unknown): DemoProduct | undefined {
  return state.products.find((product) => recordOf(product).rldInventoryId === Number(inventoryId));
}

function profileOf(product: DemoProduct): UnknownRecord | null {
  const record = recordOf(product);
  if (isRecord(record.complianceProfile)) return record.complianceProfile;
  const derived = normalizeCannabisComplianceProfile({ productCannabisModel: record });
  return derived && { ...derived };
}

/** Stores the profile as the regulator's own, at the product's price. */
function confirmProfile(product: DemoProduct, profile: UnknownRecord, inventoryMarket: unknown): UnknownRecord {
  const record = recordOf(product);
  const complianceProfile = {
    ...profile,
    providerInventoryId: textOf(record.rldInventoryId),
    inventoryMarket,
    metadataVersion: DEMO_METADATA_VERSION,
    adultUnitPrice: product.basePrice,
    medicalUnitPrice: product.basePrice,
  };
  product.productCannabisModel = { ...record, complianceProfile };
  // The register sells a patient nothing that has no medical price, and has no field for one.
  product.medicalPrice ??= product.basePrice;
  return complianceProfile;
}

export function prepareSale({ state }: RouteRequest, inventoryId: string) {
  const product = productOfInventory(state, inventoryId);
  if (!product?.active || !(product.basePrice > 0)) {
    throw new Error('Ask a manager to activate and price this demo product before selling it.');
  }
  const profile = profileOf(product);
  if (!profile) throw new Error(INCOMPLETE_PACKAGE);

  const confirmed = confirmProfile(product, profile, profile.inventoryMarket ?? 'DUAL');
  return { ...confirmed, storeId: 1, productId: product.id, inventoryId: Number(inventoryId), active: true };
}

function profileForSetup(product: DemoProduct, price: number): UnknownRecord {
  if (price <= 0) throw new Error('Enter a product price before completing demo setup.');
  const { manufacturer, cannabisQuantity, uom } = recordOf(product);
  if (!trimmedText(manufacturer) || !(Number(cannabisQuantity) > 0) || !trimmedText(uom)) {
    throw new Error('Enter manufacturer, package quantity and UOM before completing demo setup.');
  }
  const profile = profileOf(product);
  if (!profile) throw new Error(INCOMPLETE_PACKAGE);
  return profile;
}

/** Turns inventory that has arrived into a product of the menu. */
export function completeInventorySetup({ state, body }: RouteRequest) {
  const product = productOfInventory(state, body.inventoryId);
  const category = state.categories.find(({ id }) => id === Number(body.categoryId));
  if (!product || !category || Number(body.menuId) !== 1) throw new Error('Demo inventory setup was not found.');

  const price = demoMoney(body.basePrice ?? product.basePrice);
  const stockRoom = textOf(body.stockRoom ?? product.stockRoom ?? 'SALES');
  if (!isStockRoom(stockRoom)) throw new Error('Choose Sales Floor, Back Stock, or Waste Stock.');
  const profile = body.acceptWithoutPrice === true ? null : profileForSetup(product, price);

  const active = body.active !== false;
  Object.assign(product, priceFields(price), {
    name: textOf(body.productName ?? product.name),
    categoryId: category.id,
    categoryModel: category,
    stockRoom,
    active,
    catalogActive: active,
  });
  state.pendingInventory.delete(product.id);
  if (profile) confirmProfile(product, profile, 'DUAL');

  const { rldInventoryId, rldBarCode } = recordOf(product);
  return {
    inventoryId: rldInventoryId,
    productId: product.id,
    productName: product.name,
    barCode: rldBarCode,
    setupStatus: 'READY',
    roomType: 'retail',
  };
}
