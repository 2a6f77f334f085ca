import { isPositiveId, isRecord, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { RequestBody, UserRecord } from '../domains';
import { serviceCalls } from '../domains/support';
import { brivelApi } from '../facade';
import { encoded, type Id, path } from '../paths';
import { staffName, staffRole } from '../session/staff-identity';

const { auth, client, settings, workspace } = brivelApi;

const WORKSPACE = { domain: 'workspace' } as const;

/** A card reader of the store that a personal handheld may use. */
export interface StoreReader {
  readonly deviceCode: string;
  readonly deviceType?: string | null;
  readonly stationId?: number | null;
  readonly stationName?: string | null;
}

export interface PersonalDeviceRegistration {
  readonly deviceId: string;
  readonly employeeId: number;
  readonly stationId: number;
  readonly storeId: number;
  readonly platform: 'android';
  readonly readerDeviceCode: string | null;
  readonly readerDeviceType: string | null;
  readonly readerStationId: number | null;
}

/** A role's record has the text under `userRole` again. */
const roleText = (role: unknown): string => (isRecord(role) ? roleText(role.userRole) : trimmedText(role));

/** Some accounts have no id, and can't sell. An empty reply, or a network's login page, is nobody's profile. */
const isProfile = (reply: UserRecord): boolean =>
  isRecord(reply) && (isPositiveId(reply.id) || (reply.id == null && Boolean(staffName(reply) ?? staffRole(reply))));

/** The business: its staff, stores, registers, drawers and settings. */
export const storeAccess = {
  users: {
    async getProfile() {
      const profile = await auth.fetchProfile();
      if (!isProfile(profile)) throw new Error('Your profile could not be loaded.');
      return { ...profile, role: roleText(profile.role) || roleText(profile.userRole) };
    },
    getCashiers: workspace.fetchCashiersForStore,
    getEmployees: workspace.fetchEmployeesForStore,
  },
  accountSettings: {
    getBasicInfo: workspace.fetchAccountSettings,
  },
  stores: {
    getAll: workspace.fetchStores,
    getById: workspace.fetchStoreById,
  },
  tables: {
    getAll: workspace.fetchTables,
  },
  workspace: {
    getStations: workspace.fetchStations,
    getDrawers: workspace.fetchDrawers,
  },
  devices: {
    registerPersonal: (registration: PersonalDeviceRegistration) =>
      client.post('devices/personal/register', registration, WORKSPACE),
    unregisterPersonal: async (deviceId: string) =>
      client.delete(path`devices/personal/${encoded(deviceId)}`, WORKSPACE),
    getStoreReaders: async (storeId: Id) =>
      serviceCalls(client, WORKSPACE).get<StoreReader[] | null>(path`devices/personal/readers/store/${storeId}`),
  },
  orderTypes: {
    getAll: workspace.fetchOrderTypes,
    getByStore: workspace.fetchOrderTypesForStore,
    getByStoreCashier: workspace.fetchOrderTypesForStoreCashier,
  },
  checkoutForms: {
    getByOrderTypeId: settings.fetchCheckoutFields,
  },
  configuration: {
    getByParameter: settings.fetchConfigurationByParameter,
  },
  settings: {
    getTax: settings.fetchTaxSetting,
    getExciseTax: settings.fetchExciseTaxSetting,
    getCannabisSettings: settings.fetchCannabisSettingsForStore,
    updateCannabisSetting: settings.updateCannabisSettings,
  },
  security: {
    getUnresolvedAlerts: settings.fetchUnresolvedSecurityAlerts,
    resolveAlert: settings.resolveSecurityAlert,
  },
  cashManagement: {
    openDrawer: settings.openCashDrawer,
    closeDrawer: settings.closeCashDrawer,
    midShiftCount: settings.midShiftCount,
    getDrawerHistory: settings.fetchDrawerHistory,
    recordDrawerEvent: settings.recordDrawerEvent,
  },
  settingsManagement: {
    getTaxSettings: settings.fetchTaxSettingsForStore,
    updateTaxSettings: settings.updateTaxSettingsForStore,
    getOrderTypes: workspace.fetchOrderTypes,
    createOrderType: workspace.createOrderType,
    updateOrderType: workspace.updateOrderType,
    deleteOrderType: workspace.deleteOrderType,
    getTables: workspace.fetchTables,
    createTable: workspace.createTable,
    deleteTable: (tableId: Id) => workspace.deleteTable(String(tableId)),
    createStore: workspace.createStore,
    updateStore: workspace.updateStore,
    createStation: (storeId: Id, station: RequestBody) => workspace.createStation({ ...station, storeId }),
    updateStation: workspace.updateStation,
    assignStationDrawer: workspace.assignStationDrawer,
    clearStationDrawer: workspace.clearStationDrawer,
    getPrintersForStation: settings.fetchPrintersForStation,
    createPrinter: settings.createPrinterRecord,
    updatePrinter: settings.updatePrinterRecord,
    deletePrinter: settings.deletePrinterRecord,
    fetchStationDevice: workspace.fetchStationDevice,
    patchStationDeviceCode: workspace.patchStationDeviceCode,
    createDrawer: (storeId: Id, drawer: RequestBody) =>
      workspace.createDrawer({
        status: 'CLOSED',
        initialCash: 0,
        currentBalance: 0,
        ...withoutAbsent(drawer),
        storeId,
      }),
  },
};
