import { sharedRequestCoordinator } from '@brivel/api';
import { catalogRepository, catalogSyncService, loadSnapshotForOffline, mapCategories } from '@brivel/catalog';
import { authStore, captureOfflineOwner, connectivityStore, createLatest } from '@brivel/core';
import { offlineBootstrap } from '@brivel/offline';
import type { BootstrapSnapshot } from '@brivel/records';
import { clearMobileRldCatalog, discoverMobileRldImports, loadMobileRldCatalog } from '@brivel/regulator';
import type { RegisterServices } from '../actions/action-context.types';
import { getDisplayError } from '../display-error';
import type { Holdings } from '../state/holdings';
import { isCannabisStore, menuIdOf } from '../state/store-facts';
import { createEmptyTicket } from '../ticket';
import { createSnapshotApplication, ReloadDuringPaymentError } from './apply-snapshot';
import { reportMobileWorkspaceBootstrapFailure } from './bootstrap-error';
import { bootstrapRepository } from './bootstrap-repository';
import { catalogPlace, isAtPlace, mayEditCatalog, type CatalogPlace } from './workspace';

export const IMPORTED_DRAFT_EVENT = 'brivel:imported-native-draft';

export interface StoreLoadParts extends Pick<
  RegisterServices,
  'loadProductsForTicket' | 'persistCartDraftNow' | 'flushPersistCartDraftTimer'
> {
  readonly isHydrated: () => boolean;
  readonly isTokenConfigured: () => boolean;
}

/** One load. Both checks fail once another load has begun, or what this one began for is no longer here. */
interface Load {
  readonly assertOwner: () => void;
  readonly assertAt: (place: CatalogPlace) => void;
}

/** Never fails: without the copy the register still sells while it is online. */
export async function saveForOffline(snapshot: BootstrapSnapshot): Promise<void> {
  const { tenantSlug } = authStore.getState();
  if (tenantSlug) await offlineBootstrap.save(snapshot, tenantSlug).catch(() => undefined);
}

/** Gets the register its store, from the service or from the device's copy. */
export function createStoreLoad(register: Holdings, parts: StoreLoadParts) {
  const { reactor, snapshotRef } = register;
  const applySnapshot = createSnapshotApplication(register, parts);
  const loads = createLatest();
  let bootstrapGeneration = 0;
  let isFromService = false;

  function resetRegisterToIdle(message: string | null = null): void {
    loads.cancel();
    isFromService = false;
    register.emailOfferGroupRef.current = null;
    register.setState({
      snapshot: null,
      ticket: { ...createEmptyTicket(), testMode: register.getState().testMode },
      products: [],
      packDeals: [],
      bundleConfigure: null,
      bundleConfigureSubmitting: false,
      productDetail: null,
      status: 'idle',
      error: null,
      message,
    });
  }

  async function runLoad(work: (load: Load) => Promise<void>, report?: (error: unknown) => void): Promise<void> {
    const owner = captureOfflineOwner();
    const isNewest = loads.begin();
    let hasMoved = false;
    function assertOwner(): void {
      if (!isNewest() || !reactor.isOpen()) throw new Error('The load was overtaken.');
      owner.assertCurrent();
    }
    function assertAt(place: CatalogPlace): void {
      assertOwner();
      hasMoved = !isAtPlace(snapshotRef, place);
      if (hasMoved) throw new Error('The workspace changed.');
    }

    const endLoading = register.showLoading();
    try {
      await work({ assertOwner, assertAt });
    } catch (error) {
      if (!isNewest() || !reactor.isOpen()) return;
      if (error instanceof ReloadDuringPaymentError) return endLoading();
      if (owner.isCurrent() && !hasMoved) {
        register.setRegisterError(getDisplayError(error));
        report?.(error);
      } else if (captureOfflineOwner().isCurrent()) {
        // No other load follows a change of cashier or drawer, and the register would stay covered.
        await firstLoad();
      } else {
        endLoading();
      }
    }
  }

  async function forgetCachedMenu({ assertAt }: Load, place: CatalogPlace | null): Promise<void> {
    for (const domain of ['catalog', 'bootstrap', 'infrastructure']) {
      sharedRequestCoordinator.invalidateCacheForDomain(domain);
    }
    if (!place) return;
    await catalogSyncService.invalidateProductDetails(place.storeId, place.menuId);
    assertAt(place);
    clearMobileRldCatalog(place.storeId, place.menuId);
  }

  async function refreshRegulatorMenu({ assertAt }: Load, place: CatalogPlace): Promise<void> {
    const { storeId, menuId } = place;
    await (mayEditCatalog()
      ? discoverMobileRldImports(storeId, menuId, false, true)
      : loadMobileRldCatalog(storeId, menuId, { refresh: true, refreshInventory: true }));
    assertAt(place);
    const live = (await loadMobileRldCatalog(storeId, menuId))?.categories;
    assertAt(place);
    const categories = live?.length ? mapCategories(live) : await catalogRepository.getCategories(menuId, true);
    assertAt(place);

    const snapshot = snapshotRef.current;
    if (snapshot) register.setState({ snapshot: { ...snapshot, categories } });
    await parts.loadProductsForTicket(register.ticketRef.current, false, true);
    assertAt(place);
    register.setState({ status: 'ready', message: 'Menu refreshed from the current cannabis inventory.' });
  }

  async function loadFromService({ assertOwner }: Load, refresh: boolean): Promise<void> {
    const { snapshot } = await bootstrapRepository.loadRestaurantBootstrap({ refresh });
    const message = 'Restaurant POS bootstrapped using the existing cashier-app session, headers, and API routes.';
    await applySnapshot(snapshot, { message, assertOwner });
    isFromService = true;
    assertOwner();
    await saveForOffline(snapshot);
    assertOwner();
    const { storeId } = authStore.getState();
    const menuId = menuIdOf(snapshot);
    if (storeId !== null && menuId !== null) catalogSyncService.startAutoSync(storeId, menuId);
  }

  const refresh: RegisterServices['refresh'] = async ({ syncRld = false } = {}) => {
    if (!parts.isTokenConfigured()) {
      return resetRegisterToIdle('Save a bearer token to load the restaurant POS against the existing cashier API.');
    }
    await runLoad(
      async (load) => {
        const place = catalogPlace(snapshotRef);
        if (syncRld) await forgetCachedMenu(load, place);
        if (syncRld && place && isCannabisStore(snapshotRef.current)) await refreshRegulatorMenu(load, place);
        else await loadFromService(load, syncRld);
        bootstrapGeneration++;
      },
      (error) => reportMobileWorkspaceBootstrapFailure(error, authStore.getState().storeId),
    );
  };

  function loadFromDevice(isDraftImported: boolean): Promise<void> {
    return runLoad(async ({ assertOwner }) => {
      const saved = await loadSnapshotForOffline();
      assertOwner();
      if (!saved) throw new Error('No offline data available. Connect to the internet to load restaurant data.');
      const message = 'Restaurant POS loaded from offline cache.';
      await applySnapshot(saved, { message, assertOwner, isDraftImported });
      isFromService = false;
    });
  }

  const refreshOffline = () => loadFromDevice(false);

  async function firstLoad(): Promise<void> {
    if (!parts.isTokenConfigured()) {
      return resetRegisterToIdle('Session setup is required before bootstrap can call the live cashier API.');
    }
    await (connectivityStore.isConnected() ? refresh() : refreshOffline());
  }

  reactor.react(
    () => [parts.isHydrated(), parts.isHydrated() && parts.isTokenConfigured()],
    (_, [hydrated]) => {
      if (hydrated) void firstLoad();
    },
  );

  return {
    refresh,
    refreshOffline,
    resetRegisterToIdle,
    /** Rises with every completed load from the service. */
    getBootstrapGeneration: () => bootstrapGeneration,
    openImportedDraft(): Promise<void> {
      // The open ticket's waiting write would land on the imported one.
      parts.flushPersistCartDraftTimer();
      return loadFromDevice(true);
    },
    /** For a register that is shown again, and has no store or only the device's copy. */
    async catchUp(): Promise<void> {
      const isBusy = register.getState().status === 'loading' || register.totalStands();
      if (isFromService || isBusy || !parts.isHydrated()) return;
      if (connectivityStore.isConnected() || !snapshotRef.current) await firstLoad();
    },
  };
}

export type StoreLoad = ReturnType<typeof createStoreLoad>;
