/*
 * Stateless calls to the service, grouped in one object: reads on one side, edits by order id on
 * the other. Several replies pass through a normalizer or recordsIn before they are returned, so
 * callers don't handle the raw reply. The edits resolve to nothing, so a caller that wants to show
 * the result has to load the order again. A failed call rejects to the caller, except in
 * fetchTipOwnerCandidates.
 */
import { brivelApi, cashierApi } from '@brivel/api';
import { catalogRepository, normalizeCategories, normalizeProducts } from '@brivel/catalog';
import { recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import type { CheckoutRow } from '@brivel/records';
import type { CheckoutFieldSource, SavedLineUpdate } from '@brivel/sale-rules';
import type { OrderItemPayload } from './order-item-payload';

export interface OrderProductQuery {
  readonly menuId: number;
  /** None or 0 is the whole menu. */
  readonly categoryId?: number | null;
  /**
   * Page size and index fall back to 40 and 0 in fetchProducts, and the search to an empty text.
   */
  readonly pageSize?: number;
  readonly pageIndex?: number;
  readonly search?: string;
}

export interface TipOwnerChange {
  readonly newCashierId: number;
  readonly newCashierName: string | null;
  readonly reason: string | null;
}

/** What the service doesn't state is null. */
export type TipOwnerAuditEntry = Readonly<
  Record<'id' | 'createdDate' | `${'from' | 'to'}Cashier${'Id' | 'Name'}` | 'reason', string | null>
>;

/**
 * Builds the entry field by field, so anything else in the reply is dropped. An empty text becomes
 * null like a missing one, which leaves callers a single case to test.
 */
function readAuditEntry(entry: UnknownRecord): TipOwnerAuditEntry {
  const stated = (name: keyof TipOwnerAuditEntry) => textOf(entry[name]) || null;
  return {
    id: stated('id'),
    createdDate: stated('createdDate'),
    fromCashierId: stated('fromCashierId'),
    fromCashierName: stated('fromCashierName'),
    toCashierId: stated('toCashierId'),
    toCashierName: stated('toCashierName'),
    reason: stated('reason'),
  };
}

/** What the editors of a saved order load, and the edits that they send. */
export const orderManagementRepository = {
  fetchStore: (storeId: number) => cashierApi.stores.getById(storeId),
  fetchCategories: async (menuId: number) => normalizeCategories(await cashierApi.menu.getCategories(menuId), menuId),
  async fetchProducts({ menuId, categoryId, pageSize = 40, pageIndex = 0, search = '' }: OrderProductQuery) {
    // Shared by both requests, so paging and search work alike with and without a category. With
    // categoryId 12 the category call gets these four values plus 12; with null, 0 or a negative
    // id the whole menu is asked.
    const page = { menuId, pageSize, pageIndex, search };
    const reply =
      categoryId && categoryId > 0
        ? cashierApi.menu.getProductsByCategory({ ...page, categoryId })
        : cashierApi.menu.getProducts(page);
    return normalizeProducts(await reply);
  },
  // Goes through the catalog's own repository, not cashierApi, so a saved order gets the same
  // product detail as a new sale. The test beside this file compares the prices of the two.
  fetchProduct: (productId: number) => catalogRepository.getProductById(productId),
  fetchOrderTypes: (storeId: number) => cashierApi.orderTypes.getByStore(storeId),
  fetchCheckoutFields: async (orderTypeId: number): Promise<CheckoutFieldSource[]> =>
    recordsIn(await cashierApi.checkoutForms.getByOrderTypeId(orderTypeId)),
  fetchTables: () => cashierApi.tables.getAll(),

  /** The cashiers, then the employees. A list that can't be read adds nobody: an id can still be typed in. */
  async fetchTipOwnerCandidates(storeId: number): Promise<UnknownRecord[]> {
    const { getCashiers, getEmployees } = cashierApi.users;
    // Each promise has its own catch, because Promise.all would otherwise reject as soon as one
    // list failed and lose the other. The results keep the order of the calls, whichever answers
    // first. Somebody who is in both lists comes out twice.
    const lists = await Promise.all([getCashiers(storeId), getEmployees(storeId)].map((list) => list.catch(() => [])));
    return lists.flatMap(recordsIn);
  },
  fetchTipAudit: brivelApi.reports.fetchTipAudit,
  fetchTipOwnerAudit: async (orderId: number) =>
    recordsIn(await brivelApi.orders.fetchTipOwnerAudit(orderId)).map(readAuditEntry),

  // The key is handed on as given and none is made here, so a caller that repeats a request has to
  // pass the same key itself.
  async addItemToOrder(orderId: number, item: OrderItemPayload, idempotencyKey?: string): Promise<void> {
    await brivelApi.orders.addItemToOrder(orderId, item, idempotencyKey);
  },
  async updateItemInOrder(orderId: number, item: SavedLineUpdate, idempotencyKey?: string): Promise<void> {
    await brivelApi.orders.updateItemInOrder(orderId, item, idempotencyKey);
  },
  async updateOrderType(orderId: number, orderTypeId: number): Promise<void> {
    await brivelApi.orders.updateOrderType(orderId, orderTypeId);
  },
  /** The rows replace all that the order holds. */
  async updateCheckoutData(orderId: number, rows?: readonly CheckoutRow[]): Promise<void> {
    await brivelApi.orders.updateCheckoutData(orderId, rows);
  },
  async updateTableNumber(orderId: number, tableNumber: number): Promise<void> {
    await brivelApi.orders.updateTableNumber(orderId, tableNumber);
  },
  async reassignTipOwner(orderId: number, change: TipOwnerChange): Promise<void> {
    await brivelApi.orders.reassignTipOwner(orderId, change);
  },
};
