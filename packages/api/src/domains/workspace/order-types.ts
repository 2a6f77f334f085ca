/*
 * Maps each order type call to its `Endpoint` address and gives every write a mutation name. The
 * lists are typed as `OrderTypeRecord[]`, but their content is not checked here. Checkout fields
 * are kept at two levels, for the business and for a store, with separate addresses for replacing
 * each and one read for the effective fields.
 */
import { Endpoint, type Id, type PathValue } from '../../paths';
import { mutation, NO_BODY, NO_CACHE, type RequestBody, type ServiceCalls } from '../support';
import type { OrderTypeRecord } from './workspace.types';

/** The business's order types, their settings in each store, and their checkout fields. */
export function orderTypeOperations(api: ServiceCalls) {
  return {
    fetchOrderTypes: () => api.get<OrderTypeRecord[]>(Endpoint.ORDER_TYPE_LIST),
    fetchOrderTypesForStore: (storeId: Id) => api.get<OrderTypeRecord[]>(Endpoint.STORE_ORDER_TYPES(storeId)),
    fetchOrderTypesForStoreCashier: (storeId: Id) =>
      api.get<OrderTypeRecord[]>(Endpoint.STORE_ORDER_TYPES_CASHIER(storeId)),
    createOrderType: (body: RequestBody) => api.post(Endpoint.ORDER_TYPE_CREATE, body, mutation('createOrderType')),
    // Uses the mutation name `updateMasterOrderType`, which `toggleStoreCashierOrderType` shares.
    updateOrderType: (orderTypeId: Id, body: RequestBody) =>
      api.put(Endpoint.ORDER_TYPE_MASTER_UPDATE(orderTypeId), body, mutation('updateMasterOrderType')),
    deleteOrderType: (orderTypeId: Id) =>
      api.delete(Endpoint.ORDER_TYPE_DELETE(orderTypeId), mutation('deleteOrderType')),
    // The four values fill the address in the order given, and as they have the same type the
    // compiler cannot notice a swap.
    toggleStoreCashierOrderType: (first: PathValue, second: PathValue, third: PathValue, fourth: PathValue) =>
      api.patch(
        Endpoint.ORDER_TYPE_TOGGLE_CASHIER(first, second, third, fourth),
        NO_BODY,
        mutation('updateMasterOrderType'),
      ),

    // The only read here that passes `NO_CACHE` itself; the others rely on the defaults of `api`.
    fetchOrderTypeSettingsForStore: (storeId: Id) => api.get(Endpoint.ORDER_TYPE_SETTINGS_STORE(storeId), NO_CACHE),
    upsertOrderTypeMapping: (storeId: Id, orderTypeId: Id, body: RequestBody) =>
      api.patch(Endpoint.ORDER_TYPE_SETTINGS_MAPPING(storeId, orderTypeId), body, mutation('upsertOrderTypeMapping')),
    fetchOrderTypeEffectiveFields: (storeId: Id, orderTypeId: Id) =>
      api.get(Endpoint.ORDER_TYPE_SETTINGS_EFFECTIVE_FIELDS(storeId, orderTypeId)),
    // The list is wrapped in an object, and an empty list is sent like any other.
    replaceOrderTypeTenantFields: (orderTypeId: Id, fields: readonly RequestBody[]) =>
      api.put(
        Endpoint.ORDER_TYPE_SETTINGS_TENANT_FIELDS(orderTypeId),
        { fields },
        mutation('replaceOrderTypeTenantFields'),
      ),
    replaceOrderTypeStoreFields: (storeId: Id, orderTypeId: Id, fields: readonly RequestBody[]) =>
      api.put(
        Endpoint.ORDER_TYPE_SETTINGS_STORE_FIELDS(storeId, orderTypeId),
        { fields },
        mutation('replaceOrderTypeStoreFields'),
      ),
    // Deletes at the address that `replaceOrderTypeStoreFields` writes to. Replacing with an empty
    // list is a different request, a PUT with no fields in it.
    clearOrderTypeStoreFields: (storeId: Id, orderTypeId: Id) =>
      api.delete(
        Endpoint.ORDER_TYPE_SETTINGS_STORE_FIELDS(storeId, orderTypeId),
        mutation('clearOrderTypeStoreFields'),
      ),
  };
}
