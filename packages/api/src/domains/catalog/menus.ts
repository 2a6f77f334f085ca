import type { ApiClient, ApiRequestOptions } from '../../client';
import { Endpoint, type Id } from '../../paths';
import { mutation, NO_BODY, operations, serviceCalls, type RequestBody } from '../support';

export function createCatalogMenuDomain(client: ApiClient, defaults: ApiRequestOptions) {
  const api = serviceCalls(client, defaults);

  return operations({
    fetchMenuList: () => api.get(Endpoint.MENU_LIST),
    fetchMenuById: (menuId: Id) => api.get(Endpoint.MENU_BY_ID(menuId)),
    fetchMenuReport: (menuId: Id) => api.get(Endpoint.MENU_REPORT(menuId)),
    fetchUnits: () => api.get(Endpoint.UNIT_LIST),
    createMenu: (menu: RequestBody) => api.post(Endpoint.MENU_CREATE, menu, mutation('createMenu')),
    updateMenuName: (menuId: Id, name: string) =>
      api.patch(Endpoint.MENU_UPDATE_NAME(menuId, name), NO_BODY, mutation('updateMenu')),
    deleteMenu: (menuId: Id) => api.delete(Endpoint.MENU_DELETE(menuId), mutation('deleteMenu')),
    mapMenuWithStore: (menuId: Id, storeId: Id) =>
      api.patch(Endpoint.MENU_MAP_STORE(menuId, storeId), NO_BODY, mutation('mapMenuWithStore')),
  });
}
