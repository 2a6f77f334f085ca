import type { ApiClient, ApiRequestOptions } from '../../client';
import { Endpoint, type Id, path } from '../../paths';
import { mutation, NO_BODY, operations, type RequestBody, serviceCalls, staffMutation, withoutReply } from '../support';
import { orderTypeOperations } from './order-types';
import { staffOperations } from './staff';
import type { AccountSettings, DrawerRecord, StationRecord, StoreRecord, TableRecord } from './workspace.types';

export function createWorkspaceDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'workspace' });
  return operations({
    // Stores, tables and rooms
    fetchStores: (options?: ApiRequestOptions) => api.get<StoreRecord[]>(Endpoint.STORE_LIST, options),
    fetchStoreById: (storeId: Id) => api.get<StoreRecord>(Endpoint.STORE_BY_ID(storeId)),
    createStore: (body: RequestBody) => api.post<StoreRecord>(Endpoint.STORE_LIST, body, mutation('createStore')),
    updateStore: (storeId: Id, body: RequestBody) =>
      api.put(Endpoint.STORE_BY_ID(storeId), body, mutation('updateStore')),
    fetchTables: () => api.get<TableRecord[]>(Endpoint.TABLE_LIST),
    createTable: (body: RequestBody) => api.post(Endpoint.TABLE_CREATE, body, mutation('createTable')),
    deleteTable: (tableId: Id) => api.delete(Endpoint.TABLE_DELETE(tableId), mutation('deleteTable')),
    fetchRoomsForStore: (storeId: Id) => api.get(Endpoint.ROOM_BY_STORE(storeId)),
    createRoom: (body: RequestBody) => api.post(Endpoint.ROOM_CREATE, body, mutation('createRoom')),
    deleteRoom: (roomId: Id) => api.delete(Endpoint.ROOM_DELETE(roomId), mutation('deleteRoom')),

    // Stations and drawers
    fetchStations: (storeId: Id) => api.get<StationRecord[]>(Endpoint.STATION_BY_STORE(storeId)),
    fetchStationDevice: (stationId: Id, deviceId: string) => api.get(Endpoint.STATION_DEVICE(stationId, deviceId)),
    patchStationDeviceCode: (stationId: Id, deviceId: string, deviceCode: string) =>
      api.patch(
        Endpoint.STATION_DEVICE_PATCH_CODE(stationId, deviceId, deviceCode),
        NO_BODY,
        mutation('updateStation'),
      ),
    createStation: (body: RequestBody) => api.post<StationRecord>('station', body, mutation('createStation')),
    updateStation: (body: RequestBody) => api.put('station', body, mutation('updateStation')),
    deleteStation: (stationId: Id) => api.delete(path`station/${stationId}`, mutation('deleteStation')),
    assignStationDrawer: (stationId: Id, drawerId: Id) =>
      // Nobody can open the register meanwhile.
      api.patch(Endpoint.STATION_ASSIGN_DRAWER(stationId, drawerId), NO_BODY, staffMutation('updateStation')),
    clearStationDrawer: (stationId: Id) =>
      api.delete(Endpoint.STATION_CLEAR_DRAWER(stationId), mutation('updateStation')),
    fetchDrawers: (storeId: Id) => api.get<DrawerRecord[]>(Endpoint.CASH_DRAWER_BY_STORE(storeId)),
    createDrawer: (body: RequestBody) => api.post(Endpoint.CASH_DRAWER_UPSERT, body, mutation('createDrawer')),
    updateDrawer: (body: RequestBody) => api.put(Endpoint.CASH_DRAWER_UPSERT, body, mutation('updateDrawer')),
    deleteDrawer: (drawerId: Id) => api.delete(Endpoint.CASH_DRAWER_DELETE(drawerId), mutation('deleteDrawer')),

    // The account, and its approval for card processing
    fetchAccountSettings: (options?: ApiRequestOptions) => api.get<AccountSettings>(Endpoint.ACCOUNT_SETTINGS, options),
    updateAccountSettings: (body: RequestBody) =>
      api.put(Endpoint.ACCOUNT_SETTINGS, body, mutation('updateAccountSettings')),
    updateCustomerMenuSettings: (hideCustomerMenu: boolean, requestKey: string) =>
      api.patch('account-settings/customer-menu', { hideCustomerMenu, requestKey }, mutation('updateAccountSettings')),
    submitStripeApprovalRequest: (body: RequestBody) =>
      withoutReply(api.post(Endpoint.STRIPE_APPROVAL_REQUEST, body, mutation('submitStripeApprovalRequest'))),
    fetchStripeApprovalStatus: (tenantSlug: string) =>
      api.get(Endpoint.STRIPE_APPROVAL_STATUS(tenantSlug), { domain: 'settings' }),

    ...orderTypeOperations(api),
    ...staffOperations(api),
  });
}

export type WorkspaceDomain = ReturnType<typeof createWorkspaceDomain>;
