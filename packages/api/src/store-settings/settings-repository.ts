import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { cashierApi } from '../cashier';
import { brivelApi, mobilePlatformAdapter } from '../facade';
import type { Id } from '../paths';
import { createEmailSenderApi } from './email-sender-api';
import { createMenuBoardSettingsApi } from './menu-board-api';

const { client, ai, catalog, customerDisplay, legal, settings, workspace } = brivelApi;

export const emailSenderApi = createEmailSenderApi(client);

export const menuBoardSettingsApi = createMenuBoardSettingsApi(client, mobilePlatformAdapter);

export const customerDisplayApi = {
  fetchDevices: customerDisplay.fetchDevices,
  approvePairing: customerDisplay.approvePairing,
  rejectPairing: customerDisplay.rejectPairing,
  updateDevice: customerDisplay.updateDevice,
  deleteDevice: customerDisplay.deleteDevice,
  fetchActiveSession: customerDisplay.fetchActiveSession,
  clearSession: customerDisplay.clearSession,
};

export const aiProviderApi = {
  fetchSettings: ai.fetchSettings,
  saveSettings: ai.saveProviderSettings,
  testSavedKey: ai.testApiKey,
  fetchModels: ai.fetchModels,
};

const { fetchStatus: _status, startOAuth: _oAuth, ...emailSender } = emailSenderApi;
const { uploadProductMedia: _productMedia, ...menuBoard } = menuBoardSettingsApi;

/** By category id. */
async function fetchCategoryWorkingDays(categoryIds: readonly Id[]): Promise<UnknownRecord> {
  if (categoryIds.length === 0) return {};
  // They only annotate a board's categories, which can be laid out without them.
  return asRecord(await catalog.fetchCategoryWorkingDays(categoryIds).catch(() => null));
}

/** How the settings screens reach the service for what belongs to a store. */
export const settingsParityRepository = {
  legal: { fetchAcceptances: (page = 0, size = 100) => legal.fetchAdminAcceptances(page, size) },
  emailSender,
  qr: { fetchBasicInfo: cashierApi.accountSettings.getBasicInfo },
  menuBoard,
  customerDisplay: customerDisplayApi,
  ai: aiProviderApi,
  workspace: {
    fetchStores: cashierApi.stores.getAll,
    fetchStations: workspace.fetchStations,
    fetchMenus: catalog.fetchMenuList,
    fetchCategories: (menuId: Id) => catalog.fetchCategories(menuId, { includeInactive: true }),
    fetchMenuBoardProducts: (menuId: Id) =>
      catalog.fetchProductsMobilePaged({ menuId, pageSize: 1000, pageIndex: 0, search: '' }),
    fetchCategoryWorkingDays,
  },
  cannabis: { fetchSettings: cashierApi.settings.getCannabisSettings },
  delivery: {
    fetchDrivers: settings.listDeliveryDriversForStore,
    createDriver: settings.createDeliveryDriver,
    updateDriver: settings.updateDeliveryDriver,
    deactivateDriver: settings.deactivateDeliveryDriver,
  },
};
