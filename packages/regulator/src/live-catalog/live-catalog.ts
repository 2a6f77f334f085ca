import { brivelApi, WAIT_MS, waitAtMost, withRldSyncFailureContext, type RldInventoryItem } from '@brivel/api';
import { asRecord, recordsIn } from '@brivel/core/values';
import { device } from '@brivel/device';
import { scopeProductsForMobileRldInventory } from '../inventory/matching';
import { isInStock, isRldCatalogProductAvailable, type RldCatalogProduct } from '../inventory/product-stock';
import { isLiveRld } from '../provider';
import { createCatalogNews } from './catalog-news';
import type { DailyInventory } from './daily-inventory';
import {
  mobileRldCacheTenant,
  mobileRldInventoryScope,
  sessionTenant,
  type RldInventoryContext,
} from './inventory-scope';
import type { RldCatalogLoadOptions, RldLiveCatalog } from './live-catalog.types';
import { reportMobileRldSyncFailure } from './sync-failure-report';

const CATALOG_FRESH_MS = 60_000;
const STAGE = 'catalog-refresh';

/** A live store and menu under one regulator connection. */
interface Target {
  readonly storeId: number;
  readonly context: Required<RldInventoryContext>;
  readonly cacheKey: string;
  readonly scopedKey: string;
}

interface RldCatalogEntry {
  readonly value: RldLiveCatalog | null;
  /** Epoch milliseconds; 0 means due. */
  readonly expiresAt: number;
  // While a load runs. The entry goes on carrying the earlier value and expiry.
  request?: Promise<RldLiveCatalog | null>;
  background?: boolean;
  readonly refreshInventory?: boolean;
}

/** One caller's load, with the entry that it found. */
interface Load {
  readonly target: Target;
  readonly options: RldCatalogLoadOptions;
  readonly previous: RldCatalogEntry | undefined;
}

interface Built extends Pick<RldCatalogEntry, 'value' | 'expiresAt'> {
  readonly updated: boolean;
}

const cacheKeyOf = (storeId: number, menuId: number) => `${mobileRldCacheTenant()}:${storeId}:${menuId}`;
const sameTenant = ({ context }: Target) => sessionTenant() === context.tenantName;
const isFresh = (entry: RldCatalogEntry | undefined) => entry !== undefined && entry.expiresAt > device.clock.now();

function assertStillWanted({ target, options }: Load): void {
  options.assertScope?.();
  if (!sameTenant(target)) throw new Error('Workspace changed while loading products.');
}

/** No products although the regulator reports stock is a fault of the matching: keep what is shown. */
export function mobileRldCatalogCanReplaceVisibleProducts(catalog: RldLiveCatalog): boolean {
  return catalog.products.length > 0 || !catalog.inventory.some(isInStock);
}

/** The catalog of a store that sells only what the regulator reports as in stock. Held in memory only. */
export function createLiveCatalog(daily: DailyInventory) {
  /** By cache key: the connection under which the store and menu were last found live. */
  const targets = new Map<string, Target>();
  /** By scoped key. */
  const entries = new Map<string, RldCatalogEntry>();
  const news = createCatalogNews();

  const isCurrent = (target: Target) =>
    sameTenant(target) && targets.get(target.cacheKey)?.scopedKey === target.scopedKey;

  async function stillInStock<Product extends RldCatalogProduct>(target: Target, products: readonly Product[]) {
    await daily.activateMobileRldInventoryScope(target.storeId, target.context);
    const stocked = await daily.applyMobileLocalRldStock(target.storeId, products, target.context);
    return stocked.filter(isRldCatalogProductAvailable);
  }

  /** The cached catalog less what has been sold since. */
  async function restocked({ target, options, previous }: Load): Promise<RldLiveCatalog | null> {
    options.assertScope?.();
    const cached = previous?.value;
    if (!cached) return null;
    const products = await stillInStock(target, cached.products);
    options.assertScope?.();

    const held = entries.get(target.scopedKey)?.value ?? null;
    if (held !== cached) return held;
    return isCurrent(target) ? { ...cached, products } : null;
  }

  async function fetchCatalog(load: Load, inventory: readonly RldInventoryItem[]): Promise<RldLiveCatalog> {
    const { storeId, context } = load.target;
    const readAt = device.clock.monotonic();
    const reply = await brivelApi.catalog
      .fetchPosCatalog(context.menuId, { refresh: load.options.refresh === true, storeId })
      .catch((error: unknown) => {
        // The client refuses a reply to an earlier sign-in.
        if (!sameTenant(load.target)) assertStillWanted(load);
        throw withRldSyncFailureContext(error, STAGE);
      });
    assertStillWanted(load);
    const { products, categories } = asRecord(reply);
    if (!Array.isArray(products)) throw new Error('Catalog response is missing products.');

    const stocked = await daily.applyMobileLocalRldStock(storeId, recordsIn(products), context);
    load.options.assertScope?.();
    const locationId = context.capabilities.rldLocationId ?? null;
    return {
      locationId,
      inventory,
      ...(Array.isArray(categories) && { categories: recordsIn(categories) }),
      products: scopeProductsForMobileRldInventory(stocked, inventory, locationId),
      readAt,
    };
  }

  async function build(load: Load): Promise<Built> {
    const { target, options, previous } = load;
    const inventoryIsDue = () => daily.shouldRefreshMobileRldInventory(target.storeId);
    options.assertScope?.();
    const inventory = await daily.fetchDailyMobileRldInventory(target.storeId, target.context, {
      force: options.refreshInventory,
    });
    assertStillWanted(load);

    if (!options.refresh && isFresh(previous) && previous?.value?.inventory === inventory && !(await inventoryIsDue()))
      return { value: await restocked(load), expiresAt: previous.expiresAt, updated: false };

    const value = await fetchCatalog(load, inventory);
    // Built from an outdated list, the catalog is due at once, so that the next load tries the regulator again.
    const expiresAt = (await inventoryIsDue()) ? 0 : device.clock.now() + CATALOG_FRESH_MS;
    return { value, expiresAt, updated: true };
  }

  function complete({ target }: Load, pending: RldCatalogEntry, { value, expiresAt, updated }: Built) {
    const held = entries.get(target.scopedKey);
    if (held !== pending) return held?.request ?? held?.value ?? null;

    entries.set(target.scopedKey, { value, expiresAt });
    const { menuId, tenantName } = target.context;
    if (updated && value && isCurrent(target))
      news.announce({ storeId: target.storeId, menuId, tenantName, catalog: value });
    return value;
  }

  function recover(load: Load, pending: RldCatalogEntry, error: unknown): Promise<RldLiveCatalog | null> {
    const { target, options, previous } = load;
    if (entries.get(target.scopedKey) === pending) {
      if (previous) entries.set(target.scopedKey, previous);
      else entries.delete(target.scopedKey);
    }
    if (pending.background) device.log.warn('Mobile DAV2I catalog sync failed.', error);
    if (!sameTenant(target)) throw error;

    reportMobileRldSyncFailure(error, target.storeId, target.context.menuId, STAGE);
    if (options.refreshInventory || !isFresh(previous)) throw error;
    return restocked(load);
  }

  async function run(load: Load, pending: RldCatalogEntry): Promise<RldLiveCatalog | null> {
    let built: Built;
    try {
      built = await build(load);
      assertStillWanted(load);
    } catch (error) {
      return recover(load, pending, error);
    }
    return complete(load, pending, built);
  }

  function start(load: Load): Promise<RldLiveCatalog | null> {
    const { target, options, previous } = load;
    const pending: RldCatalogEntry = {
      value: previous?.value ?? null,
      expiresAt: previous?.expiresAt ?? 0,
      background: options.background,
      refreshInventory: options.refreshInventory,
    };
    entries.set(target.scopedKey, pending);
    const endSync = news.beginSync({ storeId: target.storeId, ...target.context });
    pending.request = run(load, pending).finally(endSync);
    return pending.request;
  }

  /** Null when the store isn't live, when the tenant changed at the outset, or when the load was cleared meanwhile. */
  async function loadMobileRldCatalog(
    storeId: number,
    menuId: number,
    options: RldCatalogLoadOptions = {},
  ): Promise<RldLiveCatalog | null> {
    const { assertScope, inventorySnapshot } = options;
    assertScope?.();
    const tenantName = sessionTenant();
    const capabilities = await brivelApi.cannabisCompliance.capabilities(storeId).catch((error: unknown) => {
      if (sessionTenant() === tenantName) throw error;
      return {};
    });
    assertScope?.();
    if (sessionTenant() !== tenantName) return null;

    const cacheKey = cacheKeyOf(storeId, menuId);
    if (!isLiveRld(capabilities)) {
      targets.delete(cacheKey);
      return null;
    }
    const context = { menuId, capabilities, tenantName };
    const scopedKey = `${cacheKey}:${mobileRldInventoryScope(storeId, context)}`;
    if (inventorySnapshot) {
      const { inventory, startedAt } = inventorySnapshot;
      await daily.cacheMobileRldInventory(storeId, context, inventory, startedAt, assertScope);
      assertScope?.();
      clearMobileRldCatalog(storeId, menuId);
    }
    const target = { storeId, context, cacheKey, scopedKey };
    targets.set(cacheKey, target);
    const previous = entries.get(scopedKey);
    const load = { target, options, previous };

    if (previous?.request && options.refreshInventory && !previous.refreshInventory) {
      // That load's failure belongs to its own callers.
      await previous.request.catch(() => null);
      assertScope?.();
      return sessionTenant() === tenantName ? loadMobileRldCatalog(storeId, menuId, options) : null;
    }

    const request = previous?.request ?? start(load);
    if (!options.background) return request;
    if (previous?.request) previous.background = true;
    // The load logs and reports its own failure.
    request.catch(() => null);
    return previous ? restocked(load) : null;
  }

  /** Running loads go on, find their entry gone and store nothing. The daily inventory stays. */
  function clearMobileRldCatalog(storeId?: number | null, menuId?: number | null): void {
    const ofStore = storeId == null ? '' : `${mobileRldCacheTenant()}:${storeId}:`;
    const prefix = storeId == null || menuId == null ? ofStore : `${cacheKeyOf(storeId, menuId)}:`;
    for (const [key, { scopedKey }] of targets) if (scopedKey.startsWith(prefix)) targets.delete(key);
    for (const key of entries.keys()) if (key.startsWith(prefix)) entries.delete(key);
  }

  /** Narrows a page of the menu to the live inventory that is known. Empty when the workspace changed meanwhile. */
  async function applyMobileRldBrowseStock<Product extends RldCatalogProduct>(
    storeId: number,
    menuId: number,
    products: readonly Product[],
  ): Promise<Product[]> {
    const target = targets.get(cacheKeyOf(storeId, menuId));
    if (!target) return products.filter(isRldCatalogProductAvailable);

    const inventory = entries.get(target.scopedKey)?.value?.inventory;
    const scoped = scopeProductsForMobileRldInventory(products, inventory, target.context.capabilities.rldLocationId);
    const stocked = await stillInStock(target, scoped).catch((error: unknown) => {
      if (sameTenant(target)) throw error;
      return [];
    });
    return isCurrent(target) ? stocked : [];
  }

  return {
    /** A page of the menu waits for a background load, also in a store without a regulator. The load itself goes on. */
    loadMobileRldCatalog(...call: Parameters<typeof loadMobileRldCatalog>) {
      const loading = loadMobileRldCatalog(...call);
      return call[2]?.background ? waitAtMost(WAIT_MS.staff, loading) : loading;
    },
    clearMobileRldCatalog,
    applyMobileRldBrowseStock,
    onMobileRldCatalogUpdated: news.onUpdated,
    subscribeToMobileRldCatalogSync: news.subscribeToSyncs,
    getActiveMobileRldCatalogSyncs: news.activeSyncs,
  };
}
