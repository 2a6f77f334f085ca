import { readStores } from '@brivel/core';
import { asList, asRecord, isPositiveId } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { ApiClient } from '../client';
import type { CatalogDomain } from './catalog';
import type { PaymentsDomain } from './payments';
import type { SettingsDomain } from './settings';
import type { AccountSettings, OrderTypeRecord, StoreRecord, TableRecord, WorkspaceDomain } from './workspace';

export interface BootstrapLoadOptions {
  readonly storeId?: number | null;
  readonly menuId?: number | null;
}

/** The service's replies as they came. */
export interface BootstrapBundle {
  readonly basicInfo: AccountSettings;
  readonly stores: StoreRecord[];
  readonly tables: TableRecord[];
  readonly orderTypes: OrderTypeRecord[];
  readonly categories: unknown[];
  /** The first page of the first category. */
  readonly products: unknown;
  readonly taxSetting: unknown;
  readonly exciseTaxSetting: unknown;
  readonly stripeProcessingFees: unknown;
  readonly paymentCapabilities: unknown;
}

/** Everything that a register needs to start for a store, gathered through the other domains. */
export function createBootstrapDomain(
  _client: ApiClient,
  workspace: WorkspaceDomain,
  catalog: CatalogDomain,
  payments: PaymentsDomain,
  settings: SettingsDomain,
) {
  async function loadStoreSetup(storeId: number | null | undefined) {
    if (!storeId) {
      return {
        tables: [],
        orderTypes: [],
        taxSetting: null,
        exciseTaxSetting: null,
        stripeProcessingFees: null,
        paymentCapabilities: [],
      };
    }
    const [tables, orderTypes, taxSetting, exciseTaxSetting, stripeProcessingFees, paymentCapabilities] =
      await Promise.all([
        workspace.fetchTables(),
        workspace.fetchOrderTypesForStoreCashier(storeId),
        settings.fetchTaxSetting(),
        settings.fetchExciseTaxSetting(),
        payments.fetchStripeProcessingFees(),
        payments.fetchPaymentGatewaysForStore(storeId),
      ]);
    return { tables, orderTypes, taxSetting, exciseTaxSetting, stripeProcessingFees, paymentCapabilities };
  }

  async function loadCatalogStart(menuId: number | null | undefined) {
    if (!menuId) return { categories: [], products: [] };
    const categories = asList(await catalog.fetchCategories(menuId));
    const categoryId = asRecord(categories[0]).id;
    const products = isPositiveId(categoryId) ? await catalog.fetchProductsPaged({ menuId, categoryId }) : [];
    return { categories, products };
  }

  async function loadBootstrap(options: BootstrapLoadOptions = {}): Promise<BootstrapBundle> {
    const [basicInfo, storeList] = await Promise.all([workspace.fetchAccountSettings(), workspace.fetchStores()]);
    const stores = readStores(storeList);
    const store = chooseStore(stores, options.storeId);
    const storeSetup = await loadStoreSetup(store?.id);
    const catalogStart = await loadCatalogStart(options.menuId ?? store?.menuId);
    return { basicInfo, stores, ...storeSetup, ...catalogStart };
  }

  return { loadBootstrap, cdsLegacyOrderWindowMillis };
}

/** Today from local midnight to local midnight: 23 or 25 hours on the days when the clock changes. */
function cdsLegacyOrderWindowMillis(): { fromMillis: number; toMillis: number } {
  const now = new Date(device.clock.now());
  const midnight = (daysAhead: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead).getTime();
  return { fromMillis: midnight(0), toMillis: midnight(1) };
}

function chooseStore(stores: readonly StoreRecord[], storeId: number | null | undefined): StoreRecord | undefined {
  if (storeId) return stores.find((store) => store.id === storeId);
  return stores.find((store) => 'active' in store && store.active !== false);
}
