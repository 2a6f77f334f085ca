import { checkoutPayloadForTest } from '@brivel/api/testing';
import { buildBootstrapSnapshot, mapPaymentCapabilities } from '@brivel/catalog';
import type { BootstrapSnapshot } from '@brivel/records';
import type { OfflineCashRequest } from '../sales';

/** The complete start data of a store with one order type and the products of these ids. */
export function snapshotForTest({
  businessType = 'restaurant',
  storeId = 3,
  productIds = [1],
} = {}): BootstrapSnapshot {
  const snapshot = buildBootstrapSnapshot({
    basicInfo: { businessType },
    selectedStore: { id: storeId, storeName: 'Main Street', menuId: 1 },
    orderTypes: [{ id: 1, type: 'Pickup', active: true }],
    paymentCapabilities: mapPaymentCapabilities([{ id: 1, title: 'Cash', active: true }]),
    categories: [{ id: 1, name: 'Food' }],
    products: productIds.map((id) => ({ id, name: `Product ${id}`, categoryId: 1, basePrice: 12.5 })),
  });
  return { ...snapshot, initialProductsComplete: true };
}

/** 12.50 paid with a twenty, on the ticket of this key. */
export function cashRequest(clientOrderKey: string, fields: Partial<OfflineCashRequest> = {}): OfflineCashRequest {
  return {
    payload: checkoutPayloadForTest(),
    total: 12.5,
    currencyCode: 'USD',
    cashTendered: 20,
    changeDue: 7.5,
    tipAmount: 0,
    ...fields,
    ticket: { cart: [], latestOrderId: null, ...fields.ticket, clientOrderKey },
  };
}
