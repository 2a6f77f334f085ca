/*
 * Fills the register with its store from the service or from the device's copy, and asks the
 * service again in the background while the snapshot is missing or partly unread. Each load goes
 * through `runLoad`, which hands its work two checks to repeat after a wait, so a late answer
 * cannot overwrite a newer load or another cashier's store. Reactions to hydration, the token and
 * the connection choose between `refresh` and `refreshOffline` by way of `firstLoad`. The
 * snapshot's `unread` ties this together: 'terms' or 'changes' keeps `askAgain` running, and a
 * complete read ends it.
 */
import { sharedRequestCoordinator, WAIT_MS } from '@brivel/api';
import { catalogRepository, catalogSyncService, loadSnapshotForOffline, mapCategories } from '@brivel/catalog';
import { authStore, captureOfflineOwner, connectivityStore, createExclusive, createLatest } from '@brivel/core';
import { toError } from '@brivel/device';
import { offlineBootstrap } from '@brivel/offline';
import type { BootstrapSnapshot } from '@brivel/records';
import { clearMobileRldCatalog, discoverMobileRldImports, loadMobileRldCatalog } from '@brivel/regulator';
import type { RegisterServices } from '../actions/action-context.types';
import { getDisplayError } from '../display-error';
import type { Holdings } from '../state/holdings';
import { isCannabisStore, menuIdOf } from '../state/store-facts';
import { createEmptyTicket, isHeldByRegulator } from '../ticket';
import { createSnapshotApplication, ReloadDuringPaymentError, showLoaded } from './apply-snapshot';
import { reportMobileWorkspaceBootstrapFailure } from './bootstrap-error';
import { bootstrapRepository, readDispensaryTaxes } from './bootstrap-repository';
import { catalogPlace, isAtPlace, mayEditCatalog, type CatalogPlace } from './workspace';

export const IMPORTED_DRAFT_EVENT = 'brivel:imported-native-draft';

/**
 * Counted from the end of one background attempt to the start of the next, not from start to
 * start.
 */
const ASK_AGAIN_MS = 30_000;

const HOW_TO_SIGN_IN = 'Press "Setup" and sign in with your work email.';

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

interface LoadOptions {
  /** Begun by the register itself: it neither covers the screen nor tells a failure. */
  readonly isUnasked?: boolean;
  /**
   * Called after the failure is on the screen, and not for a load that was overtaken, moved or
   * unasked.
   */
  readonly report?: (error: unknown) => void;
}

/** Never fails: without the copy the register still sells while it is online. */
async function saveForOffline(snapshot: BootstrapSnapshot): Promise<void> {
  const { tenantSlug } = authStore.getState();
  if (tenantSlug) await offlineBootstrap.save(snapshot, tenantSlug).catch(() => undefined);
}

/** Gets the register its store, from the service or from the device's copy. */
export function createStoreLoad(register: Holdings, parts: StoreLoadParts) {
  const { reactor, snapshotRef } = register;
  const applySnapshot = createSnapshotApplication(register, parts);
  const loads = createLatest();
  const loading = createExclusive();
  let bootstrapGeneration = 0;

  function resetRegisterToIdle(message: string | null = null): void {
    // Comes first, so that a load still waiting for an answer fails its next check and cannot
    // refill the emptied register.
    loads.cancel();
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

  // Runs one load under its own checks and settles what the screen shows afterwards. Beginning it
  // overtakes the previous one, and the owner is captured before the first wait, so a change of
  // cashier during the work is noticed.
  async function runLoad(work: (load: Load) => Promise<void>, options: LoadOptions = {}): Promise<void> {
    const { isUnasked, report } = options;
    const owner = captureOfflineOwner();
    const isNewest = loads.begin();
    let hasMoved = false;
    function assertOwner(): void {
      if (!isNewest() || !reactor.isOpen()) throw new Error('The load was overtaken.');
      owner.assertCurrent();
    }
    function assertAt(place: CatalogPlace): void {
      assertOwner();
      // Remembered because the catch block sees only an error, and must tell a changed workspace,
      // which calls for a new load, from a failure to show.
      hasMoved = !isAtPlace(snapshotRef, place);
      if (hasMoved) throw new Error('The workspace changed.');
    }

    const release = loading.take();
    const endLoading = isUnasked ? () => {} : register.showReading('store');
    // Several slow reads in a row take a minute, and what is on the shelf can be sold meanwhile.
    const patience = setTimeout(() => {
      endLoading();
      if (isNewest() && !isUnasked) showLoaded(register, 'The store is still loading.');
    }, WAIT_MS.staff);
    try {
      await work({ assertOwner, assertAt });
      endLoading();
    } catch (error) {
      if (!isNewest() || !reactor.isOpen()) return;
      if (error instanceof ReloadDuringPaymentError) return endLoading();
      if (owner.isCurrent() && !hasMoved) {
        // What is missing is told already.
        if (isUnasked) return;
        endLoading();
        (register.totalStands() ? register.setError : register.setRegisterError)(getDisplayError(error));
        report?.(error);
      } else if (captureOfflineOwner().isCurrent()) {
        // No other load follows a change of cashier or drawer, and the register would stay covered.
        await firstLoad();
      } else {
        endLoading();
      }
    } finally {
      clearTimeout(patience);
      // When the catch block starts `firstLoad`, this waits for it, so `isBusy` stays true through
      // the follow-up load as well.
      release?.();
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
    // Whoever may edit the catalog runs the import discovery, the others reload the regulator's
    // catalog with its inventory. Either way the categories are then read by a second call without
    // `refresh`.
    await (mayEditCatalog()
      ? discoverMobileRldImports(storeId, menuId, false, true)
      : loadMobileRldCatalog(storeId, menuId, { refresh: true, refreshInventory: true }));
    assertAt(place);
    const live = (await loadMobileRldCatalog(storeId, menuId))?.categories;
    assertAt(place);
    // No live categories, whether an empty list or none at all, means asking the catalog
    // repository instead.
    const categories = live?.length ? mapCategories(live) : await catalogRepository.getCategories(menuId, true);
    assertAt(place);

    const snapshot = snapshotRef.current;
    if (snapshot) register.setState({ snapshot: { ...snapshot, categories } });
    await parts.loadProductsForTicket(register.ticketRef.current, false, true);
    assertAt(place);
  }

  async function refreshTerms({ assertAt }: Load, place: CatalogPlace): Promise<void> {
    const { storeId, menuId } = place;
    // Each read absorbs its own failure, so neither spoils the other: failed taxes arrive as an
    // `Error` value, failed deals as the deals already shown.
    const [taxes, packDeals] = await Promise.all([
      readDispensaryTaxes(storeId).catch(toError),
      catalogRepository.getActiveProductBundles(menuId, storeId).catch(() => register.getState().packDeals),
    ]);
    assertAt(place);
    // An order that the state holds is written no more, and could not be charged with another total.
    if (register.totalStands() || isHeldByRegulator(register.ticketRef.current)) {
      return showLoaded(register, 'Menu refreshed. Refresh again after this sale for any new taxes and deals.');
    }
    register.setState({ packDeals });
    showLoaded(register, 'Menu refreshed from the current cannabis inventory.');
    if (taxes instanceof Error) {
      const news = 'The menu is refreshed, but the taxes could not be read and stay as they were';
      register.setError(`${news}: ${getDisplayError(taxes)}`);
      return reportMobileWorkspaceBootstrapFailure(taxes, storeId);
    }
    const snapshot = snapshotRef.current;
    // The fresh taxes are laid over the old context, which keeps its key order, so the comparison
    // below finds equal text when nothing changed: a tax of 8 read again as 8 leaves the snapshot
    // alone.
    const storeContext = snapshot?.storeContext && { ...snapshot.storeContext, ...taxes };
    // Each new snapshot has the patient verified and the whole menu prepared again.
    if (storeContext && JSON.stringify(storeContext) !== JSON.stringify(snapshot.storeContext)) {
      register.setState({ snapshot: { ...snapshot, storeContext } });
    }
  }

  const isLacking = () => !snapshotRef.current || snapshotRef.current.unread !== undefined;

  /** What a sale needs may be on the device already, from an earlier day. */
  async function completedFromDevice(snapshot: BootstrapSnapshot): Promise<BootstrapSnapshot> {
    const { categories, initialProducts, storeContext } = snapshot;
    const saved = snapshot.unread === 'terms' ? await loadSnapshotForOffline() : null;
    if (!saved?.storeContext || !storeContext) return snapshot;
    // The terms are the saved ones, but the menu id, categories and products come from the
    // service. Marking the result 'changes' lets it replace a snapshot without terms and still
    // keeps the register asking.
    const known = { ...saved.storeContext, menuId: storeContext.menuId };
    const menu = { categories, initialProducts, initialProductsComplete: false };
    return { ...saved, ...menu, storeContext: known, unread: 'changes' };
  }

  async function loadFromService({ assertOwner }: Load, refresh = false): Promise<void> {
    const shown = snapshotRef.current;
    // A store that sells must not lose its taxes to a silence.
    const opensUnread = !shown || shown.unread === 'terms';
    const { snapshot: read, silence } = await bootstrapRepository.loadRestaurantBootstrap({ refresh, opensUnread });
    const snapshot = await completedFromDevice(read);
    assertOwner();
    // Applying an answer that is no more complete would gain nothing: with 'terms' unread before
    // and after, the silence is thrown as a failure. From 'terms' to 'changes', or from no
    // snapshot to 'terms', the answer is applied and the silence told below.
    if (silence && shown?.unread === snapshot.unread) throw silence;
    const message = 'Restaurant POS bootstrapped using the existing cashier-app session, headers, and API routes.';
    await applySnapshot(snapshot, { message, assertOwner });
    assertOwner();
    if (silence) {
      const consequence = snapshot.unread === 'terms' ? ' Nothing can be sold until it is read.' : '';
      register.setError(getDisplayError(silence) + consequence);
      return reportMobileWorkspaceBootstrapFailure(silence, authStore.getState().storeId);
    }
    // An error left by an earlier incomplete load no longer holds. If the snapshot was complete
    // before, a standing message is left alone.
    if (!shown || shown.unread) register.setError(null);
    await saveForOffline(snapshot);
    // Saving took time, and the sync must not be started for a store that has since changed hands.
    assertOwner();
    const { storeId } = authStore.getState();
    const menuId = menuIdOf(snapshot);
    if (storeId !== null && menuId !== null) catalogSyncService.startAutoSync(storeId, menuId);
  }

  const refresh: RegisterServices['refresh'] = async ({ syncRld = false } = {}) => {
    if (!parts.isTokenConfigured()) {
      return resetRegisterToIdle(
        `Save a bearer token to load the restaurant POS against the existing cashier API. ${HOW_TO_SIGN_IN}`,
      );
    }
    await runLoad(
      async (load) => {
        // Taken before the caches are dropped, so later checks compare with the catalog for which
        // the refresh was asked.
        const place = catalogPlace(snapshotRef);
        if (syncRld) await forgetCachedMenu(load, place);
        const { current: shown } = snapshotRef;
        // The shorter path replaces only menu, taxes and deals, so it needs a cannabis store whose
        // snapshot is complete. The terms come second because their message says that the menu is
        // refreshed.
        if (syncRld && place && isCannabisStore(shown) && !shown?.unread) {
          await refreshRegulatorMenu(load, place);
          await refreshTerms(load, place);
        } else {
          await loadFromService(load, syncRld);
        }
        bootstrapGeneration++;
      },
      { report: (error) => reportMobileWorkspaceBootstrapFailure(error, authStore.getState().storeId) },
    );
  };

  // A standing total counts as busy too, so that no background load begins under an order whose
  // total is settled.
  const isBusy = () => loading.isTaken() || register.getState().status === 'loading' || register.totalStands();

  async function askAgain(): Promise<void> {
    if (isBusy() || !parts.isTokenConfigured()) return;
    await runLoad(
      async (load) => {
        await loadFromService(load);
        bootstrapGeneration++;
      },
      { isUnasked: true },
    );
  }

  function loadFromDevice(isDraftImported: boolean): Promise<void> {
    return runLoad(async ({ assertOwner }) => {
      const saved = await loadSnapshotForOffline();
      assertOwner();
      if (!saved) throw new Error('No offline data available. Connect to the internet to load restaurant data.');
      const message = 'Restaurant POS loaded from offline cache.';
      // Marked 'changes' even if the copy was saved complete, so that `isLacking` stays true and
      // the service is asked once there is a connection.
      await applySnapshot({ ...saved, unread: 'changes' }, { message, assertOwner, isDraftImported });
    });
  }

  const refreshOffline = () => loadFromDevice(false);

  async function firstLoad(): Promise<void> {
    if (!parts.isTokenConfigured()) {
      return resetRegisterToIdle(
        `Session setup is required before bootstrap can call the live cashier API. ${HOW_TO_SIGN_IN}`,
      );
    }
    await (connectivityStore.isConnected() ? refresh() : refreshOffline());
  }

  // Before hydration both values are false, so a missing token is not judged too early. Later a
  // token that comes or goes runs this again, and `firstLoad` then loads the store or empties the
  // register.
  reactor.react(
    () => [parts.isHydrated(), parts.isHydrated() && parts.isTokenConfigured()],
    (_, [hydrated]) => {
      if (hydrated) void firstLoad();
    },
  );

  reactor.react(
    () => [connectivityStore.isConnected()],
    () => {
      // A service that is silent from the start is given up here, and the device's copy can be sold from. Where there is
      // none, the store is read as soon as the connection is back.
      if (!snapshotRef.current && parts.isHydrated()) void firstLoad();
    },
  );

  reactor.react(
    () => [isLacking(), connectivityStore.isConnected()],
    (run, [lacks, online]) => {
      // The next wait starts when the attempt is done, so attempts do not overlap: one that takes
      // 12 seconds puts 42 between its start and the next. A busy register skips its turn and
      // waits another 30 seconds.
      const next = () => run.after(ASK_AGAIN_MS, () => void askAgain().finally(next));
      if (lacks && online) next();
    },
  );

  return {
    refresh,
    refreshOffline,
    /** Rises with every completed load from the service. */
    getBootstrapGeneration: () => bootstrapGeneration,
    openImportedDraft(): Promise<void> {
      // The open ticket's waiting write would land on the imported one.
      parts.flushPersistCartDraftTimer();
      return loadFromDevice(true);
    },
    /** For a register that is shown again. */
    async catchUp(): Promise<void> {
      // With no snapshot the load covers the screen and its failure is told; a partly read store
      // is asked for quietly, and only while online.
      if (!isLacking() || isBusy() || !parts.isHydrated()) return;
      if (!snapshotRef.current) await firstLoad();
      else if (connectivityStore.isConnected()) await askAgain();
    },
  };
}

export type StoreLoad = ReturnType<typeof createStoreLoad>;
