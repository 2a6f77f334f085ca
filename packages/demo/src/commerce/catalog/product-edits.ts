/*
 * Reads and edits single products in place: their tags, their general fields and their cannabis
 * quantities. Each handler first looks up the product and throws if it is unknown, so a bad id
 * changes nothing. Edits to the cannabis record build a new object and assign it, leaving earlier
 * record objects as they were. Package content follows the store's quantity only while the record
 * has no compliance profile.
 */
import { asList, asRecord, numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CannabisRecord } from '@brivel/records';
import type { RouteRequest } from '../../routes';
import { demoMoney, type DemoProduct, demoTenantName, findProduct, type LocalDemoState, priceFields } from '../state';
import { tagsWithIds } from './product-tags';

function requireProduct(state: LocalDemoState, id: string): DemoProduct {
  const product = findProduct(state, id);
  if (!product) throw new Error('Demo product was not found.');
  return product;
}

/** Until the regulator has supplied a profile, what a package holds is what the store entered. */
function withPackageContent(record: CannabisRecord, quantity: number | null): CannabisRecord {
  if (record.complianceProfile) return record;
  return { ...record, rldPackageContentQuantity: quantity, rldPackageContentUnit: record.uom ?? null };
}

/**
 * PUT replaces the whole list; other methods only read it.
 */
export function productTags({ state, method, body }: RouteRequest, id: string) {
  const product = requireProduct(state, id);
  if (method === 'PUT') product.controlledTags = tagsWithIds(asList(body.tagIds).map(Number));
  return product.controlledTags;
}

export function updateProduct({ state, body }: RouteRequest, productId: string): DemoProduct {
  const product = requireProduct(state, productId);
  // Both are taken before the body is copied over the product, because the body may bring its own
  // id and cannabis record.
  const { id, productCannabisModel: recordBefore } = product;

  const tenantName = demoTenantName(state.businessType);
  // The fixed fields come after the body so that they win over it.
  Object.assign(product, body, { id, menuId: 1, tenantName, modifiedDate: device.clock.now() });
  // Runs after the body is copied, so prices derived from the base price replace a price sent
  // beside it.
  if (body.basePrice != null) Object.assign(product, priceFields(demoMoney(body.basePrice)));
  // A null changes nothing: it neither wipes the regulator's facts nor gives a dish a record.
  product.productCannabisModel = recordBefore;
  if (body.productCannabisModel != null) {
    // Fields the body leaves out keep their old values, and the product id comes last so that a
    // body cannot point the record at another product.
    const record: CannabisRecord = { ...recordBefore, ...asRecord(body.productCannabisModel), productId: id };
    // A quantity of 0 or none is stored as null content.
    product.productCannabisModel = withPackageContent(record, numberOr(record.cannabisQuantity, 0) || null);
  }
  return product;
}

function changeQuantities(product: DemoProduct, { body }: RouteRequest): void {
  // A product without a record starts one from its id alone. Only PATCH comes this way, so reading
  // a dish's quantities leaves it without a record.
  let record = product.productCannabisModel ?? { productId: product.id };
  if (body.cannabisQuantity != null) {
    const cannabisQuantity = Number(body.cannabisQuantity);
    record = withPackageContent({ ...record, cannabisQuantity }, cannabisQuantity);
  }
  if (body.availableQuantity != null) {
    // The stock is held both on the product and in its record, and both must change together.
    product.quantity = Number(body.availableQuantity);
    record = { ...record, storeAvailableQuantity: product.quantity };
  }
  product.productCannabisModel = record;
}

export function cannabisQuantities(request: RouteRequest, id: string) {
  const product = requireProduct(request.state, id);
  if (request.method === 'PATCH') changeQuantities(product, request);

  const record = product.productCannabisModel;
  // Null means the quantity is unknown. If either side is unknown, the answer does not report an
  // excess.
  const inStore = record?.storeAvailableQuantity ?? null;
  const atRegulator = record?.rldAvailableQuantity ?? null;
  return {
    productId: product.id,
    cannabisQuantity: record?.cannabisQuantity ?? null,
    availableQuantity: inStore,
    rldAvailableQuantity: atRegulator,
    exceedsRldAvailability: inStore !== null && atRegulator !== null && Number(inStore) > Number(atRegulator),
    updatedAt: device.clock.now(),
  };
}
