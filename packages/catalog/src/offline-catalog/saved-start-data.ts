import {
  authStore,
  captureOfflineOwner,
  createWriteChain,
  type OfflineOwner,
  type OfflineRuntimeScope,
  offlineStorage,
  sha256Namespace,
} from '@brivel/core';
import { asRecord, isRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { BootstrapSnapshot } from '@brivel/records';
import { catalogEdits } from './catalog-edits';
import { type CatalogPlace, whenSignedOut } from './catalog-place';
import { changedProducts, overlaid, type ProductChange, type ProductChanges } from './product-change';
import { catalogKeys, tellNotKept } from './stored-catalog';

const BOOTSTRAP_KEY = 'offline_bootstrap';

export interface OfflineBootstrapRecord {
  readonly ownerKey: string;
  readonly snapshot: BootstrapSnapshot;
  readonly savedAt: number;
  readonly tenantSlug: string;
}

const ownerKeyOf = (scope: OfflineRuntimeScope): string => scope.ownerKey ?? scope.key;

const isSignedInTenant = (tenantSlug: string): boolean =>
  trimmedText(tenantSlug).toLowerCase() === trimmedText(authStore.getState().tenantSlug).toLowerCase();

function isBootstrapRecord(value: unknown): value is OfflineBootstrapRecord {
  if (!isRecord(value) || !isRecord(value.snapshot)) return false;
  return Array.isArray(value.snapshot.categories) && Array.isArray(value.snapshot.initialProducts);
}

/** Null without a store or a menu. */
export function placeOf({ storeContext }: BootstrapSnapshot, scope: OfflineRuntimeScope): CatalogPlace | null {
  return storeContext?.menuId ? { storeId: storeContext.id, menuId: storeContext.menuId, scope } : null;
}

export function isAt({ storeContext }: BootstrapSnapshot, { storeId, menuId }: CatalogPlace): boolean {
  return storeContext?.id === storeId && storeContext.menuId === menuId;
}

const markerKeyAt = (storeId?: number, menuId?: number | null) => `native_catalog_prepared:${storeId}:${menuId}`;
const markerKey = ({ storeContext }: BootstrapSnapshot) => markerKeyAt(storeContext?.id, storeContext?.menuId);

const identities = new WeakMap<BootstrapSnapshot, string>();

/** Of what a preparation fetches: a detail for each product, and a form for each order type. */
function preparedIdentity(snapshot: BootstrapSnapshot): string {
  let identity = identities.get(snapshot);
  if (identity === undefined) {
    const { initialProducts, storeContext } = snapshot;
    const content = [initialProducts.map(({ id }) => id), storeContext?.orderTypes?.map(({ id }) => id)];
    identity = sha256Namespace(JSON.stringify(content));
    identities.set(snapshot, identity);
  }
  return identity;
}

/**
 * Earlier versions marked start data as prepared with a hash of its whole content. Where that fits, today's mark takes
 * its place: else a register that was updated could not sell without a connection until it has been online.
 */
async function renewEarlierMarker(snapshot: BootstrapSnapshot, scope: OfflineRuntimeScope): Promise<void> {
  const marker = await offlineStorage.get(markerKey(snapshot), scope);
  if (marker === null || marker === preparedIdentity(snapshot)) return;
  const { initialProducts, storeContext, pricingPolicy } = snapshot;
  if (marker !== sha256Namespace(JSON.stringify([initialProducts, storeContext, pricingPolicy]))) return;
  await offlineStorage.set(markerKey(snapshot), preparedIdentity(snapshot), scope);
}

function withChanges(snapshot: BootstrapSnapshot, changes: ProductChanges): BootstrapSnapshot {
  const initialProducts = changedProducts(snapshot.initialProducts, changes);
  return initialProducts === snapshot.initialProducts
    ? snapshot
    : { ...snapshot, initialProducts: [...initialProducts] };
}

/** The edits that came after the stored start data, which is too large to be written again for each of them. */
async function storedEdits(place: CatalogPlace): Promise<ProductChanges> {
  const { editPrefix } = catalogKeys(place.storeId, place.menuId);
  const changes = new Map<number, ProductChange>();
  for (const key of await offlineStorage.getAllKeys(editPrefix, place.scope)) {
    const change = await offlineStorage.get(key, place.scope);
    if (isRecord(change)) changes.set(Number(key.slice(editPrefix.length)), change);
  }
  return changes;
}

/** Null for the start data of another owner, business or store. */
function ownRecord(
  record: OfflineBootstrapRecord | null,
  { scope, isCurrent }: OfflineOwner,
): OfflineBootstrapRecord | null {
  if (!record || !isCurrent()) return null;
  const isOurs = record.ownerKey === ownerKeyOf(scope) && isSignedInTenant(record.tenantSlug);
  return isOurs && record.snapshot.storeContext?.id === authStore.getState().storeId ? record : null;
}

/** The register's start data with the store's products, kept for the time without a connection. */
function createSavedStartData() {
  const inTurn = createWriteChain();
  // A large menu takes many frames to read, and every keystroke, product tap and offline sale asks for it.
  let held: { readonly scopeKey: string; readonly record: OfflineBootstrapRecord } | null = null;
  whenSignedOut(() => (held = null));

  async function read(scope: OfflineRuntimeScope): Promise<OfflineBootstrapRecord | null> {
    const record = await offlineStorage.get(BOOTSTRAP_KEY, scope);
    if (!isBootstrapRecord(record)) return null;
    const place = placeOf(record.snapshot, scope);
    // A full storage must not keep the start data itself from being read.
    if (place) await renewEarlierMarker(record.snapshot, scope).catch(tellNotKept);
    return place ? { ...record, snapshot: withChanges(record.snapshot, await storedEdits(place)) } : record;
  }

  /** Only in a turn: so it is read once, and never while it is being written. */
  async function recordIn(scope: OfflineRuntimeScope): Promise<OfflineBootstrapRecord | null> {
    if (held?.scopeKey === scope.key) return held.record;
    const record = await read(scope);
    // Storage that could not be read this time must not leave the shelves empty for good.
    if (record) held = { scopeKey: scope.key, record };
    return record;
  }

  async function loadFor(owner: OfflineOwner): Promise<OfflineBootstrapRecord | null> {
    const { scope, isCurrent } = owner;
    if (!isCurrent()) return null;
    return ownRecord(held?.scopeKey === scope.key ? held.record : await inTurn(() => recordIn(scope)), owner);
  }

  async function isPrepared(snapshot: BootstrapSnapshot, scope: OfflineRuntimeScope): Promise<boolean> {
    return (await offlineStorage.get(markerKey(snapshot), scope)) === preparedIdentity(snapshot);
  }

  async function write(snapshot: BootstrapSnapshot, tenantSlug: string, scope: OfflineRuntimeScope): Promise<void> {
    const record = { ownerKey: ownerKeyOf(scope), snapshot, savedAt: device.clock.now(), tenantSlug };
    await offlineStorage.set(BOOTSTRAP_KEY, record, scope);
    held = { scopeKey: scope.key, record };
  }

  /** Does nothing for another business than the signed-in one. Prepared start data gives way only to its like. */
  async function save(snapshot: BootstrapSnapshot, tenantSlug: string): Promise<void> {
    const owner = captureOfflineOwner();
    const { scope } = owner;
    owner.assertCurrent();
    if (!isSignedInTenant(tenantSlug)) return;
    await inTurn(async () => {
      const kept = ownRecord(await recordIn(scope), owner)?.snapshot;
      const hasSameMenu = kept && markerKey(kept) === markerKey(snapshot);
      if (!hasSameMenu || !kept.initialProductsComplete) return write(snapshot, tenantSlug, scope);
      // The first page of a register that has just opened is no menu to sell from.
      const { initialProducts, initialProductsComplete } = snapshot.initialProductsComplete ? snapshot : kept;
      const next = { ...snapshot, initialProducts, initialProductsComplete };
      if ((await isPrepared(kept, scope)) && !(await isPrepared(next, scope))) return;
      await write(next, tenantSlug, scope);
    });
  }

  return {
    save,
    isPrepared,
    /** Null unless it was saved by this owner for this store, and can be read. */
    load: () => loadFor(captureOfflineOwner()),
    loadFor,
    clear: (): Promise<void> => {
      const { scope } = captureOfflineOwner();
      return inTurn(() => {
        held = null;
        return offlineStorage.remove(BOOTSTRAP_KEY, scope);
      });
    },

    /** What is saved, and whether all that selling it needs is on the device. */
    loadWithReadiness(): Promise<{ readonly snapshot: BootstrapSnapshot; readonly isPrepared: boolean } | null> {
      const owner = captureOfflineOwner();
      return inTurn(async () => {
        const snapshot = ownRecord(await recordIn(owner.scope), owner)?.snapshot;
        return snapshot ? { snapshot, isPrepared: await isPrepared(snapshot, owner.scope) } : null;
      });
    },

    /** For start data that was whole at this mark of the edits, once all that selling it needs is on the device. */
    async savePrepared(
      snapshot: BootstrapSnapshot,
      place: CatalogPlace,
      mark: number,
      owner: OfflineOwner,
    ): Promise<void> {
      const { scope } = place;
      await inTurn(async () => {
        owner.assertCurrent();
        const next = withChanges(snapshot, catalogEdits.notedSince(place, mark));
        await write(next, authStore.getState().tenantSlug ?? '', scope);
        await offlineStorage.set(markerKey(next), preparedIdentity(next), scope);
        // The start data and the details hold them now.
        const { editPrefix } = catalogKeys(place.storeId, place.menuId);
        for (const key of await offlineStorage.getAllKeys(editPrefix, scope)) await offlineStorage.remove(key, scope);
      });
    },

    /** From now on the saved products are not ready to be sold. */
    async unprepare({ storeId, menuId, scope }: CatalogPlace): Promise<void> {
      await inTurn(() => offlineStorage.remove(markerKeyAt(storeId, menuId), scope));
    },

    /** Without waiting for a write that is under way, the saved products have these changes. */
    async change(place: CatalogPlace, changes: ProductChanges): Promise<void> {
      const { scope, storeId, menuId } = place;
      function changeHeld(): void {
        if (held?.scopeKey !== scope.key || !isAt(held.record.snapshot, place)) return;
        held = { ...held, record: { ...held.record, snapshot: withChanges(held.record.snapshot, changes) } };
      }
      changeHeld();
      await inTurn(async () => {
        // Another may have been read or written meanwhile.
        changeHeld();
        for (const [productId, change] of changes) {
          const key = `${catalogKeys(storeId, menuId).editPrefix}${productId}`;
          const earlier = asRecord(await offlineStorage.get(key, scope));
          await offlineStorage.set(key, overlaid(earlier, change), scope);
        }
      });
    },
  };
}

export const savedStartData = createSavedStartData();
