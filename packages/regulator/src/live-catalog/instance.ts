import { createDailyInventory } from './daily-inventory';
import { createLiveCatalog } from './live-catalog';

const dailyInventory = createDailyInventory();

export const {
  activateMobileRldInventoryScope,
  applyMobileLocalRldStock,
  cacheMobileRldInventory,
  clearMobileDailyRldMemory,
  fetchDailyMobileRldInventory,
  mobileLocalRldStock,
  recordMobileRldSale,
  shouldRefreshMobileRldInventory,
} = dailyInventory;

export const {
  applyMobileRldBrowseStock,
  clearMobileRldCatalog,
  getActiveMobileRldCatalogSyncs,
  loadMobileRldCatalog,
  onMobileRldCatalogUpdated,
  subscribeToMobileRldCatalogSync,
} = createLiveCatalog(dailyInventory);
