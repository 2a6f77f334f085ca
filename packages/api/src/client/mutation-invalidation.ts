/*
 * Maps the name of a write to the cache domains whose kept replies it makes stale. The groups are
 * written by shared tags to keep the list short; they are then flattened into one record from name
 * to tags, and getInvalidationTagsForMutation looks names up in it. The record is built once, when
 * the module loads, and all names of a group point to the same array of tags.
 */
import type { CacheDomain } from './cache-rules';

/** A cache domain, or every one of them. */
export type InvalidationTag = CacheDomain | 'all';

/**
 * A name belongs in one group only. When the record is built, a later entry replaces an earlier
 * one and their tags are not merged: listed under ['orders'] and again under ['reports'], a write
 * would drop only reports. A write that touches a new combination of domains therefore needs a
 * group of its own, as 'mergeCashier' has. Names are matched exactly, including case, and are
 * plain strings here, so the type checker won't notice a misspelt one.
 */
const GROUPS: readonly { tags: readonly InvalidationTag[]; mutations: readonly string[] }[] = [
  { tags: ['orders', 'bootstrap'], mutations: ['saveRunningOrder', 'reconcileSavedOrderTax'] },
  { tags: ['orders', 'bootstrap', 'payments'], mutations: ['createCashierCheckout'] },
  { tags: ['orders', 'payments', 'reports'], mutations: ['markCashPaid', 'correctOrderTotal', 'updateTip'] },
  { tags: ['orders', 'payments'], mutations: ['createCardPayment', 'createCardReaderCheckout'] },
  { tags: ['orders', 'infrastructure', 'reports'], mutations: ['reassignTipOwner', 'hideDeletedOrderFromReports'] },
  {
    tags: ['orders'],
    mutations: [
      'updateOrderType',
      'applyOrderDiscount',
      'updateCheckoutData',
      'updateTableNumber',
      'updateGuest',
      'rejectOrder',
      'updateOrderStatus',
      'sendReceipt',
      'sendPaymentLink',
      'removeDiscount',
      'reserveKitchenAutoPrint',
      'requestKitchenPrint',
      'claimKitchenPrintRequest',
    ],
  },
  { tags: ['orders', 'catalog', 'reports', 'payments', 'bootstrap'], mutations: ['voidRldTicket'] },
  { tags: ['orders', 'bootstrap', 'infrastructure'], mutations: ['deleteOrder', 'restoreOrder'] },
  { tags: ['orders', 'bootstrap', 'infrastructure', 'reports'], mutations: ['softDeletePaidCashOrder'] },
  {
    tags: ['orders', 'infrastructure'],
    mutations: [
      'mergeOrders',
      'addItemToOrder',
      'updateItemInOrder',
      'reorderOrderDetails',
      'removeOrderDetailById',
      'markOrderAsPaid',
    ],
  },
  { tags: ['workspace', 'payments', 'reports'], mutations: ['openCashDrawer', 'closeCashDrawer'] },
  {
    tags: ['workspace'],
    mutations: [
      'resolveSecurityAlert',
      'createDrawer',
      'updateDrawer',
      'deleteDrawer',
      'createStation',
      'updateStation',
      'deleteStation',
      'createTable',
      'deleteTable',
      'createCashier',
      'updateCashier',
      'deleteCashier',
      'createEmployee',
      'updateEmployee',
      'deleteEmployee',
      'createOrderType',
      'updateMasterOrderType',
      'deleteOrderType',
      'createStore',
      'updateStore',
      'createRoom',
      'deleteRoom',
      'updateOrderTypeMaster',
    ],
  },
  { tags: ['workspace', 'orders', 'reports', 'payments'], mutations: ['mergeCashier'] },
  {
    tags: ['catalog'],
    mutations: [
      'createCategory',
      'updateCategory',
      'deleteCategory',
      'createProduct',
      'updateProduct',
      'deleteProduct',
      'updateProductStatus',
      'createVariantGroup',
      'updateVariantGroup',
      'deleteVariantGroup',
      'createAddOn',
      'updateAddOn',
      'deleteAddOn',
      'createAddOnGroup',
      'updateAddOnGroup',
      'deleteAddOnGroup',
      'createPriceTier',
      'createMenu',
      'updateMenu',
      'deleteMenu',
      'createInventory',
      'updateInventory',
      'deleteInventory',
      'createVariant',
      'updateVariant',
      'deleteVariant',
      'createBundle',
      'updateBundle',
      'deleteBundle',
    ],
  },
  { tags: ['catalog', 'workspace'], mutations: ['mapMenuWithStore'] },
  {
    tags: ['catalog', 'orders', 'settings', 'bootstrap'],
    mutations: ['correctInventoryPotency', 'correctInventoryReportingHold'],
  },
  {
    tags: ['settings', 'workspace', 'bootstrap'],
    mutations: ['updateAccountSettings', 'updateConfiguration', 'updateCannabisSettings'],
  },
  { tags: ['settings'], mutations: ['saveFoodPrepLabelItem'] },
  { tags: ['legal'], mutations: ['acceptLegalPolicy'] },
  { tags: ['bugs'], mutations: ['createBug', 'logBug', 'updateBug', 'deleteBug', 'upsertActiveFeature'] },
];

/** The cache domains that each named write makes stale. A name that is missing here drops nothing. */
export const MUTATION_INVALIDATION: Readonly<Record<string, readonly InvalidationTag[]>> = Object.fromEntries(
  GROUPS.flatMap(({ tags, mutations }) => mutations.map((name) => [name, tags])),
);

/**
 * 'openCashDrawer' gives workspace, payments and reports; an unlisted name gives an empty list,
 * not undefined, so callers can loop over the result without a check. The test for an own property
 * is needed because the record is an ordinary object: a name such as 'toString' would otherwise
 * find the inherited function instead of tags. The array belongs to the whole group, so changing
 * it would affect the other names in it.
 */
export function getInvalidationTagsForMutation(name: string): readonly InvalidationTag[] {
  return (Object.hasOwn(MUTATION_INVALIDATION, name) ? MUTATION_INVALIDATION[name] : undefined) ?? [];
}
