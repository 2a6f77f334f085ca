import { brivelApi, inventoryPath, withRldSyncFailureContext, type RldInventoryItem } from '@brivel/api';
import { device } from '@brivel/device';
import {
  applyRldLocalStock,
  localStockSince,
  recordRldLocalSale,
  type RldLocalStock,
  type RldSoldLine,
} from '../inventory/local-stock';
import type { RldCatalogProduct } from '../inventory/product-stock';
import { createInventoryEntries, type RldDailyInventoryEntry } from './inventory-entries';
import {
  INVENTORY_SCOPE_PREFIX,
  mobileRldInventoryScope,
  sessionTenant,
  storeKeysOf,
  type RldInventoryContext,
  type StoreKeys,
} from './inventory-scope';

export const MOBILE_RLD_INVENTORY_SYNC_INTERVAL_MS = 3 * 60 * 60 * 1000;

type Inventory = readonly RldInventoryItem[];

interface Prepared {
  readonly scope: string;
  readonly entry: RldDailyInventoryEntry;
  readonly tenant: string;
}

function assertTenant(tenant: string): void {
  if (sessionTenant() !== tenant) throw new Error('Workspace changed while loading inventory.');
}

/** An expiry further ahead than one interval means that the device's clock was set back. */
function freshInventory({ inventory, expiresAt }: RldDailyInventoryEntry): Inventory | undefined {
  const left = expiresAt - device.clock.now();
  return left > 0 && left <= MOBILE_RLD_INVENTORY_SYNC_INTERVAL_MS ? inventory : undefined;
}

/** The regulator's retail inventory as last retrieved, and what this device has sold of it since. */
export function createDailyInventory() {
  const entries = createInventoryEntries();
  const runningFetches = new Map<string, Promise<Inventory>>();
  /** By store. */
  const activeScopes = new Map<string, string>();
  /** By store: keeps a preparation that finishes late from moving the active pointer back. */
  const latestPrepared = new Map<string, string>();
  /** By scope: keeps a fetch from overwriting a list that a caller stored while it ran. */
  const snapshotGenerations = new Map<string, number>();

  async function activeScope(keys: StoreKeys): Promise<string> {
    const stored = activeScopes.has(keys.store) ? null : await entries.read(keys.activePointer);
    const inMemory = activeScopes.get(keys.store);
    if (inMemory) return inMemory;
    const isScope = typeof stored === 'string' && stored.startsWith(INVENTORY_SCOPE_PREFIX);
    const scope = isScope ? stored : keys.olderFormat;
    // Also for a store that was never live, or every letter of a search offline would ask the device.
    if (stored !== undefined) activeScopes.set(keys.store, scope);
    return scope;
  }

  async function prepare(storeId: number, given?: RldInventoryContext): Promise<Prepared> {
    const tenant = sessionTenant();
    const keys = storeKeysOf(storeId);
    const activeBefore = activeScope(keys);
    const context = given ?? {
      menuId: 0,
      tenantName: tenant,
      capabilities: await brivelApi.cannabisCompliance.capabilities(storeId),
    };
    if (context.tenantName !== undefined) assertTenant(context.tenantName);

    const scope = mobileRldInventoryScope(storeId, context);
    latestPrepared.set(keys.store, scope);
    const entry = await entries.load(scope);
    // Once the pointer is written, the older key is never the active one again, so this happens once for a store.
    if ((await activeBefore) === keys.olderFormat && !entry.inventory) {
      const older = await entries.load(keys.olderFormat);
      entry.localStock = { ...older.localStock, ...entry.localStock };
      await entries.write(scope, entry);
    }
    assertTenant(tenant);

    if (latestPrepared.get(keys.store) === scope) {
      activeScopes.set(keys.store, scope);
      await entries.write(keys.activePointer, scope);
    }
    assertTenant(tenant);
    return { scope, entry, tenant };
  }

  function takeIn({ scope, entry }: Prepared, inventory: Inventory, startedAt: number): Promise<void> {
    entry.inventory = inventory;
    entry.expiresAt = device.clock.now() + MOBILE_RLD_INVENTORY_SYNC_INTERVAL_MS;
    entry.localStock = localStockSince(entry.localStock, startedAt);
    return entries.write(scope, entry);
  }

  async function retrieve(storeId: number, prepared: Prepared, force: boolean): Promise<Inventory> {
    const { scope, entry, tenant } = prepared;
    const startedAt = device.clock.now();
    const generation = snapshotGenerations.get(scope);
    try {
      const reply = await brivelApi.cannabisCompliance.inventory(storeId, 'retail');
      assertTenant(tenant);
      if (snapshotGenerations.get(scope) !== generation) return entry.inventory ?? [];
      const inventory = reply?.inventory;
      if (!Array.isArray(inventory)) throw new Error('Inventory response is missing inventory.');
      await takeIn(prepared, inventory, startedAt);
      return inventory;
    } catch (error) {
      assertTenant(tenant);
      // However old the stored list is, the store goes on selling while the regulator can't be reached.
      if (!force && entry.inventory) return entry.inventory;
      throw withRldSyncFailureContext(error, 'inventory-retrieval', 'GET', inventoryPath(storeId, 'retail'));
    }
  }

  /** Makes this the entry that offline screens and completed sales find, also after a restart. */
  async function activateMobileRldInventoryScope(storeId: number, context?: RldInventoryContext): Promise<void> {
    await prepare(storeId, context);
  }

  /** Takes in a list that the caller began to retrieve at `startedAt`. */
  async function cacheMobileRldInventory(
    storeId: number,
    context: RldInventoryContext | undefined,
    inventory: Inventory,
    startedAt: number,
    assertScope?: () => void,
  ): Promise<void> {
    const prepared = await prepare(storeId, context);
    assertScope?.();
    assertTenant(prepared.tenant);
    snapshotGenerations.set(prepared.scope, (snapshotGenerations.get(prepared.scope) ?? 0) + 1);
    await takeIn(prepared, inventory, startedAt);
  }

  /** The very same list until a newer one replaces it. */
  async function fetchDailyMobileRldInventory(
    storeId: number,
    context?: RldInventoryContext,
    { force = false }: { readonly force?: boolean } = {},
  ): Promise<Inventory> {
    const prepared = await prepare(storeId, context);
    const known = (force ? undefined : freshInventory(prepared.entry)) ?? runningFetches.get(prepared.scope);
    if (known) return known;
    const request = retrieve(storeId, prepared, force).finally(() => runningFetches.delete(prepared.scope));
    runningFetches.set(prepared.scope, request);
    return request;
  }

  /** False for a store that has never been live on this device. */
  async function shouldRefreshMobileRldInventory(storeId: number): Promise<boolean> {
    const keys = storeKeysOf(storeId);
    const scope = await activeScope(keys);
    const entry = await entries.load(scope);
    return scope === keys.olderFormat ? entry.inventory !== undefined : !freshInventory(entry);
  }

  /** What this device's sales have left in the store. The very same record until the next sale or list. */
  async function mobileLocalRldStock(storeId: number, context?: RldInventoryContext): Promise<RldLocalStock> {
    const scope = context ? mobileRldInventoryScope(storeId, context) : await activeScope(storeKeysOf(storeId));
    return (await entries.load(scope)).localStock;
  }

  async function applyMobileLocalRldStock<Product extends RldCatalogProduct>(
    storeId: number,
    products: readonly Product[],
    context?: RldInventoryContext,
  ): Promise<Product[]> {
    return applyRldLocalStock(products, await mobileLocalRldStock(storeId, context));
  }

  /** `products` are as they stood before the sale; `lines` are without bundle parents. */
  async function recordMobileRldSale(
    storeId: number,
    products: readonly RldCatalogProduct[],
    lines: readonly RldSoldLine[],
  ): Promise<void> {
    const keys = storeKeysOf(storeId);
    const scope = await activeScope(keys);
    const entry = await entries.load(scope);
    // In a store that isn't live no newer list would ever lift a local figure again.
    const tracked =
      entry.inventory !== undefined ||
      Object.keys(entry.localStock).length > 0 ||
      latestPrepared.get(keys.store) === scope;
    if (!tracked) return;
    entry.localStock = recordRldLocalSale(entry.localStock, products, lines);
    await entries.write(scope, entry);
  }

  function clearMobileDailyRldMemory(): void {
    entries.forget();
    for (const table of [runningFetches, activeScopes, latestPrepared, snapshotGenerations]) table.clear();
  }

  return {
    activateMobileRldInventoryScope,
    cacheMobileRldInventory,
    fetchDailyMobileRldInventory,
    shouldRefreshMobileRldInventory,
    mobileLocalRldStock,
    applyMobileLocalRldStock,
    recordMobileRldSale,
    clearMobileDailyRldMemory,
  };
}

export type DailyInventory = ReturnType<typeof createDailyInventory>;
