import { cashierApi } from '@brivel/api';
import { catalogEditRepository } from '@brivel/catalog';
import { numberOr } from '@brivel/core/values';
import {
  fetchFoodPrepDefaults,
  fetchKitchenExclusionsConfig,
  fetchKitchenPrintColorConfig,
  fetchReceiptLayoutConfig,
  orAbsent,
  saveFoodPrepItemDefault,
  saveKitchenExclusionsConfig,
  saveKitchenPrintColorConfig,
  saveReceiptLayoutConfig,
  saveTenantFoodPrepLabelSettings,
  saveTenantFoodPrepShelfLifeDays,
  type FoodPrepDefaults,
} from '@brivel/printing';

function resolveMenuId(store: { readonly menuId?: unknown } | null): number | null {
  const menuId = numberOr(store?.menuId, 0);
  return menuId > 0 ? menuId : null;
}

/** Never fails: these only put names on samples, and nothing is saved from them. */
async function loadWorkspace(storeId: number | null) {
  const [basicInfo, listed] = await Promise.all([
    orAbsent(cashierApi.accountSettings.getBasicInfo()),
    orAbsent(cashierApi.stores.getAll()),
  ]);
  const stores = listed ?? [];
  const activeStore = stores.find(({ id }) => Number(id) === storeId) ?? stores[0] ?? null;
  return { basicInfo: basicInfo ?? null, stores, activeStore, menuId: resolveMenuId(activeStore) };
}

async function saveTenantDefaults(defaults: Omit<FoodPrepDefaults, 'itemDefaults'>): Promise<void> {
  await Promise.all([
    saveTenantFoodPrepShelfLifeDays(defaults.shelfLifeRow, defaults.shelfLifeDays),
    saveTenantFoodPrepLabelSettings(defaults.labelSettingsRow, defaults.labelSettings),
  ]);
}

/** Only names to choose from: exclusions are kept by id, so a list that is missing loses none. */
async function fetchMenuRows(menuId: number | null) {
  if (menuId === null) return { categories: [], products: [] };
  const [categories, products] = await Promise.all([
    catalogEditRepository.fetchCategories(menuId, true).catch(() => []),
    catalogEditRepository.fetchProducts(menuId).catch(() => []),
  ]);
  return { categories, products };
}

export const printingConfigRepository = {
  workspace: { load: loadWorkspace },
  receipt: { fetch: fetchReceiptLayoutConfig, save: saveReceiptLayoutConfig },
  labels: {
    fetchDefaults: fetchFoodPrepDefaults,
    saveItemDefault: saveFoodPrepItemDefault,
    saveLabelSettings: saveTenantFoodPrepLabelSettings,
    saveTenantDefaults,
  },
  kitchen: {
    fetchExclusions: fetchKitchenExclusionsConfig,
    saveExclusions: saveKitchenExclusionsConfig,
    fetchColor: fetchKitchenPrintColorConfig,
    saveColor: saveKitchenPrintColorConfig,
    fetchMenuRows,
  },
};
