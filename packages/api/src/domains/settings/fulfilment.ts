import { Endpoint, type Id } from '../../paths';
import { NO_CACHE, operations, type RequestBody, type ServiceCalls } from '../support';

/** How an order gets to its guest: checkout fields, kitchen routes, drivers and notices. */
export function fulfilmentOperations(api: ServiceCalls) {
  return operations({
    fetchCheckoutFields: (orderTypeId: Id) => api.get(Endpoint.CHECKOUT_FORM_BY_ORDER_TYPE(orderTypeId)),
    fetchKdsRoutes: () => api.get(Endpoint.KDS_ROUTE_CONFIG, { domain: 'infrastructure', ...NO_CACHE }),
    fetchAllOrderStatuses: () => api.get(Endpoint.ORDER_STATUS_LIST, { domain: 'infrastructure' }),

    listDeliveryBoysForStore: (storeId: Id) => api.get(Endpoint.USER_DELIVERY_BOYS(storeId)),
    listDeliveryDriversForStore: (storeId: Id, activeOnly: boolean = true) =>
      api.get(Endpoint.DELIVERY_DRIVER_STORE(storeId, activeOnly)),
    createDeliveryDriver: (driver: RequestBody) => api.post(Endpoint.DELIVERY_DRIVER_CREATE, driver),
    updateDeliveryDriver: (id: Id, driver: RequestBody) =>
      api.put(Endpoint.DELIVERY_DRIVER_UPDATE(id), { ...driver, id }),
    deactivateDeliveryDriver: (id: Id) => api.post(Endpoint.DELIVERY_DRIVER_DEACTIVATE(id), {}),

    sendSmsMessage: (message: RequestBody) => api.post(Endpoint.SMS_SEND_MESSAGE, message),
    sendOrderReadyNotification: (notice: RequestBody) =>
      api.post(Endpoint.PUSH_CUSTOMER_ORDER_READY, notice, { domain: 'orders' }),
  });
}
