import { previewCannabisPurchaseCost, type PurchaseCostAmounts } from '@brivel/cannabis';
import { asRecord, isFiniteNumber, numberOr, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  type DemoProduct,
  type DemoPurchaseCostEntry,
  findProduct,
  type LocalDemoState,
  takeId,
} from '../commerce/state';
import type { RouteRequest } from '../routes';

const HISTORY_LENGTH = 50;

function readAmounts(details: UnknownRecord): PurchaseCostAmounts {
  const required = (value: unknown) => (isFiniteNumber(value) ? value : Number.NaN);
  const optional = (value: unknown) => (isFiniteNumber(value) ? value : null);
  return {
    purchaseUnit: textOf(details.purchaseUnit),
    quantity: required(details.quantity),
    unitsPerCase: optional(details.unitsPerCase),
    priceBasis: details.priceBasis === 'TOTAL' ? 'TOTAL' : 'PER_UNIT',
    amount: required(details.amount),
    fees: required(details.fees),
    discount: required(details.discount),
    sellableQuantity: optional(details.sellableQuantity),
    noCharge: Boolean(details.noCharge),
  };
}

function entryOfBatch(state: LocalDemoState, storeId: string, product: DemoProduct): DemoPurchaseCostEntry {
  const { rldInventoryId, providerInventoryId, barcodeId } = asRecord(product.productCannabisModel);
  const saleUnit = product.soldByWeight ? textOf(product.saleUnit) || 'G' : 'EACH';
  const batchKey = JSON.stringify([storeId, product.id, rldInventoryId ?? providerInventoryId, barcodeId, saleUnit]);

  state.cannabisPurchaseCosts ??= new Map();
  const entry = state.cannabisPurchaseCosts.get(batchKey) ?? {
    view: { batchKey, saleUnit, productCostUpdatedAt: product.costUpdatedAt ?? null, current: null, history: [] },
    receipts: new Map<string, string>(),
  };
  state.cannabisPurchaseCosts.set(batchKey, entry);
  return entry;
}

/** Exact on purpose: a request that leaves an expectation out has not seen that there is no cost yet. */
function isBasedOnCurrentCost(body: UnknownRecord, { view }: DemoPurchaseCostEntry, product: DemoProduct): boolean {
  return (
    body.batchKey === view.batchKey &&
    body.expectedRevisionId === (view.current?.id ?? null) &&
    body.expectedProductCostUpdatedAt === (product.costUpdatedAt ?? null)
  );
}

function saveCost({ state, body }: RouteRequest, entry: DemoPurchaseCostEntry, product: DemoProduct): void {
  const requestKey = textOf(body.requestKey);
  const receipt = JSON.stringify(body);
  if (entry.receipts.has(requestKey)) {
    if (entry.receipts.get(requestKey) === receipt) return;
    throw new Error('This purchase request key was already used with different details.');
  }
  if (!requestKey || !isBasedOnCurrentCost(body, entry, product)) {
    throw new Error('Purchase cost changed. Reload the saved cost before trying again.');
  }
  const { saleUnit, history } = entry.view;
  const preview = previewCannabisPurchaseCost(readAmounts(asRecord(body.details)), saleUnit);
  if (!preview) throw new Error('Enter a valid purchase quantity and cost.');

  // The time is also the cost's version, so two saves in one millisecond must differ.
  const savedAt = Math.max(device.clock.now(), numberOr(product.costUpdatedAt, 0) + 1);
  const cost = { ...preview, id: takeId(state), details: body.details, saleUnit, savedAt, actorId: 1 };
  entry.view = {
    ...entry.view,
    productCostUpdatedAt: savedAt,
    current: cost,
    history: [cost, ...history].slice(0, HISTORY_LENGTH),
  };
  entry.receipts.set(requestKey, receipt);
  product.unitCost = Math.round(preview.unitCost * 10_000) / 10_000;
  product.costSource = 'CANNABIS_PURCHASE';
  product.costUpdatedAt = savedAt;
}

/** What the store paid for a product's batch. A POST saves a new cost first. */
export function purchaseCost(request: RouteRequest, storeId: string, productId: string) {
  const { state } = request;
  const product = findProduct(state, productId);
  if (state.businessType !== 'cannabis' || Number(storeId) !== 1 || !product?.productCannabisModel) {
    throw new Error('Cannabis inventory was not found in this demo store.');
  }
  const entry = entryOfBatch(state, storeId, product);
  if (request.method === 'POST') saveCost(request, entry, product);
  return entry.view;
}
