import { encoded, path, type Id, type PathValue } from './escape';

export const STORE_SETUP_PATHS = {
  // Stores and their payment accounts
  STORE_LIST: 'store',
  STORE_BY_ID: (storeId: Id) => path`store/${storeId}`,
  STORE_ORDER_TYPES: (storeId: Id) => path`store/${storeId}/orderTypes`,
  STORE_ORDER_TYPES_CASHIER: (storeId: Id) => path`store/${storeId}/orderTypes/cashier`,
  STORE_STRIPE: (storeId: Id) => path`store/stripe/${storeId}`,
  STORE_STRIPE_MAP: (storeId: Id, stripeAccountId: string) =>
    path`payment-gateway/client/stripe/store/map/${storeId}/${encoded(stripeAccountId)}`,
  STORE_STRIPE_UNMAP: (storeId: Id) => path`payment-gateway/client/stripe/store/map/${storeId}`,
  STORE_SQUARE: (storeId: Id) => path`store/square/${storeId}`,
  STORE_NMI: (storeId: Id) => path`store/nmi/${storeId}`,
  STORE_AEROPAY: (storeId: Id) => path`store/aeropay/${storeId}`,
  STORE_SQUARE_MAP: (storeId: Id, squareAccountId: string) => path`store/square/${storeId}/${encoded(squareAccountId)}`,

  // Tables, rooms, stations and cash drawers
  TABLE_LIST: 'table',
  TABLE_CREATE: 'table',
  TABLE_DELETE: (tableId: Id) => path`table/${encoded(tableId)}`,
  ROOM_BY_STORE: (storeId: Id) => path`room/store/${storeId}`,
  ROOM_CREATE: 'room',
  ROOM_DELETE: (roomId: Id) => path`room/${roomId}`,
  STATION_BY_STORE: (storeId: Id) => path`station/store/${storeId}`,
  STATION_ASSIGN_DRAWER: (stationId: Id, drawerId: Id) => path`station/${stationId}/drawer/${drawerId}`,
  STATION_CLEAR_DRAWER: (stationId: Id) => path`station/${stationId}/drawer`,
  STATION_DEVICE: (stationId: Id, deviceId: string) => path`station/${stationId}/device/${encoded(deviceId)}`,
  STATION_DEVICE_PATCH_CODE: (stationId: Id, deviceId: string, deviceCode: string) =>
    path`station/${stationId}/device/${encoded(deviceId)}/code?deviceCode=${encoded(deviceCode)}`,
  CASH_DRAWER_BY_STORE: (storeId: Id) => path`cash-drawer/store/${storeId}`,
  CASH_DRAWER_OPEN: (drawerId: Id) => path`cash-drawer/${drawerId}/open`,
  CASH_DRAWER_CLOSE: (drawerId: Id) => path`cash-drawer/${drawerId}/close`,
  CASH_DRAWER_MID_SHIFT: (drawerId: Id) => path`cash-drawer/${drawerId}/mid-shift`,
  CASH_DRAWER_HISTORY: (drawerId: Id) => path`cash-drawer/${drawerId}/history`,
  CASH_DRAWER_EVENT: (drawerId: Id) => path`cash-drawer/${drawerId}/events`,
  CASH_DRAWER_UPSERT: 'cash-drawer',
  CASH_DRAWER_DELETE: (drawerId: Id) => path`cash-drawer/${drawerId}`,

  // Order types and checkout forms
  ORDER_TYPE_LIST: 'orderTypes/getAll',
  ORDER_TYPE_CREATE: 'orderTypes',
  ORDER_TYPE_MASTER_UPDATE: (orderTypeId: Id) => path`orderTypes/${orderTypeId}`,
  ORDER_TYPE_DELETE: (orderTypeId: Id) => path`orderTypes/${orderTypeId}`,
  ORDER_TYPE_TOGGLE_CASHIER: (first: PathValue, second: PathValue, third: PathValue, fourth: PathValue) =>
    path`clients/${first}/${second}/${third}/${fourth}`,
  ORDER_TYPE_SETTINGS_STORE: (storeId: Id) => path`orderTypeSettings/store/${storeId}`,
  ORDER_TYPE_SETTINGS_EFFECTIVE_FIELDS: (storeId: Id, orderTypeId: Id) =>
    path`orderTypeSettings/store/${storeId}/orderType/${orderTypeId}/effectiveFields`,
  ORDER_TYPE_SETTINGS_MAPPING: (storeId: Id, orderTypeId: Id) =>
    path`orderTypeSettings/store/${storeId}/orderType/${orderTypeId}/mapping`,
  ORDER_TYPE_SETTINGS_TENANT_FIELDS: (orderTypeId: Id) => path`orderTypeSettings/orderType/${orderTypeId}/fields`,
  ORDER_TYPE_SETTINGS_STORE_FIELDS: (storeId: Id, orderTypeId: Id) =>
    path`orderTypeSettings/store/${storeId}/orderType/${orderTypeId}/fields`,
  CHECKOUT_FORM_BY_ORDER_TYPE: (orderTypeId: Id) => path`checkout-form/orderTypeId/${orderTypeId}`,

  // Settings and configuration
  CONFIGURATION_BY_PARAMETER: (parameter: string) => path`configuration/getByParameter/${encoded(parameter)}`,
  TAX_STORE: (storeId: Id) => path`tax/store/${storeId}`,
  CANNABIS_SETTINGS: (storeId: Id) => path`cannabis-settings/getAll/${storeId}`,
  CANNABIS_SETTINGS_UPDATE: 'cannabis-settings',
  KDS_ROUTE_CONFIG: 'kds-route-config',
  ORDER_STATUS_LIST: 'orderStatus/getAll',
  SECURITY_ALERTS_UNRESOLVED: (id: Id) => path`security-alerts/unresolved/${id}`,
  SECURITY_ALERTS_RESOLVE: (alertId: Id) => path`security-alerts/${alertId}/resolve`,
  CLIENTS_LIST: 'clients',

  // Printers and scales
  PRINTER_BY_STATION: (stationId: Id) => path`printer/station/${stationId}`,
  PRINTER_UPSERT: 'printer',
  PRINTER_PATCH_STATUS: (printerId: Id) => path`printer/${printerId}/status`,
  PRINTER_AVAILABILITY: (printerId: Id) => path`printer/${printerId}/availability`,
  PRINTER_FAILURE_REPORT: 'printer/failure-report',
  PRINTER_DELETE: (printerId: Id) => path`printer/${printerId}`,
  SCALE_BY_STATION: (stationId: Id) => path`scale/station/${stationId}`,

  // Delivery drivers and customer messages
  DELIVERY_DRIVER_STORE: (storeId: Id, activeOnly: boolean) =>
    path`delivery-driver/store/${storeId}?activeOnly=${activeOnly}`,
  DELIVERY_DRIVER_CREATE: 'delivery-driver',
  DELIVERY_DRIVER_UPDATE: (driverId: Id) => path`delivery-driver/${driverId}`,
  DELIVERY_DRIVER_DEACTIVATE: (driverId: Id) => path`delivery-driver/${driverId}/deactivate`,
  DELIVERY_ADMIN_OVERVIEW: (storeId: Id) => path`delivery/admin/overview?storeId=${storeId}`,
  DELIVERY_ADMIN_DRIVERS: (storeId: Id, onlineOnly: boolean) =>
    path`delivery/admin/drivers?storeId=${storeId}&onlineOnly=${onlineOnly}`,
  DELIVERY_ADMIN_ASSIGNMENT: (orderId: Id) => path`delivery/admin/orders/${orderId}/assignment`,
  DELIVERY_ADMIN_TIPS: (storeId: Id) => path`delivery/admin/tips?storeId=${storeId}`,
  SMS_SEND_MESSAGE: 'sms/send-message',
  PUSH_CUSTOMER_ORDER_READY: 'push/customer/order-ready',
} as const;
