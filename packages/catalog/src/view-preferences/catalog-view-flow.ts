import { createLatest, createStore, type ReadableStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { type CatalogViewStorage, storedView } from './stored-view';
import { viewMemoOf } from './view-memo';
import {
  CANNABIS_CARD_CATEGORY_NAVIGATION,
  CANNABIS_CATALOG_ALPHABETICAL,
  CANNABIS_CATALOG_VIEW,
  type CardCategoryNavigation,
  catalogPreferenceKey,
  type CatalogViewApi,
  type CatalogViewMode,
  type CatalogViewPreference,
  fetchViewSettings,
  isEmployee,
  resolveCatalogView,
  viewModeOf,
  type ViewSettings,
} from './view-settings';

export const CATALOG_VIEW_CACHE_MS = 60_000;
export const CATALOG_VIEW_SETTLE_TIMEOUT_MS = 10_000;

export interface CatalogViewer {
  readonly api: CatalogViewApi;
  readonly tenant: string | null | undefined;
  readonly employeeId: number | null | undefined;
  readonly enabled?: boolean;
  /** With a storage too, the settings show at once after the next start of the same sign-in. */
  readonly loginScope?: string;
  readonly storage?: CatalogViewStorage;
}

/** How a dispensary's register shows its products. Until it is `ready` these are the defaults. */
export interface CannabisCatalogView {
  readonly view: CatalogViewMode;
  readonly tenantView: CatalogViewMode;
  readonly preference: CatalogViewPreference;
  readonly alphabetical: boolean;
  readonly cardNavigation: CardCategoryNavigation;
  readonly ready: boolean;
  /** The screen should stop waiting, whether or not the settings have come. */
  readonly settled: boolean;
  readonly saving: boolean;
  readonly error: string | null;
  readonly hasEmployee: boolean;
  readonly save: (scope: 'tenant' | 'employee', value: CatalogViewPreference) => Promise<void>;
  readonly saveAlphabetical: (on: boolean) => Promise<void>;
  readonly saveCardNavigation: (value: CardCategoryNavigation) => Promise<void>;
}

export interface CatalogViewFlow extends ReadableStore<CannabisCatalogView> {
  /** Reads the settings unless they are fresh. The answer ends the run and drops what it still waits for. */
  readonly start: () => Stop;
}

function choicesOf(settings: ViewSettings | null) {
  return {
    view: resolveCatalogView(settings?.tenant?.value, settings?.employee?.value),
    tenantView: resolveCatalogView(settings?.tenant?.value),
    preference: viewModeOf(settings?.employee?.value) ?? 'inherit',
    alphabetical: settings?.alphabetical?.value === 'true',
    cardNavigation: settings?.navigation?.value === 'sidebar' ? 'sidebar' : 'top',
    ready: settings !== null,
  } satisfies Partial<CannabisCatalogView>;
}

/** For one viewer. Another tenant or employee gets another flow, so nobody sees the last one's choices. */
export function createCatalogViewFlow(viewer: CatalogViewer): CatalogViewFlow {
  const { api, tenant, employeeId, enabled = true, loginScope = '' } = viewer;
  const identity = JSON.stringify([tenant ?? '', employeeId ?? null, enabled, loginScope]);
  const isWanted = enabled && Boolean(tenant);
  const memo = viewMemoOf(api);
  const stored = storedView(viewer.storage, loginScope, identity);
  const runs = createLatest();

  function remembered(): ViewSettings | null {
    const restored = memo.get(identity) ? null : stored.read();
    // Read at time 0: it shows at once, and is never fresh enough to spare the service's answer.
    if (restored) memo.put(identity, restored, 0);
    return memo.get(identity)?.settings ?? null;
  }

  let held = isWanted ? remembered() : null;

  const store = createStore<CannabisCatalogView>({
    ...choicesOf(held),
    settled: held !== null || !isWanted,
    saving: false,
    error: null,
    hasEmployee: isEmployee(employeeId),
    async save(scope, value) {
      if (scope === 'employee' && !isEmployee(employeeId)) return;
      const parameter = scope === 'tenant' ? CANNABIS_CATALOG_VIEW : catalogPreferenceKey(employeeId);
      await saveSetting(scope, parameter, value, 'Could not save catalog view.');
    },
    saveAlphabetical: (on) =>
      saveSetting('alphabetical', CANNABIS_CATALOG_ALPHABETICAL, String(on), 'Could not save product sorting.'),
    saveCardNavigation: (value) =>
      saveSetting('navigation', CANNABIS_CARD_CATEGORY_NAVIGATION, value, 'Could not save category navigation.'),
  });

  function show(settings: ViewSettings): void {
    held = settings;
    store.setState({ ...choicesOf(settings), settled: true });
  }

  function adopt(settings: ViewSettings): void {
    memo.put(identity, settings, device.clock.now());
    stored.write(settings);
    show(settings);
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    const noSaveSince = memo.reads.hold();
    try {
      const settings = await fetchViewSettings(api, employeeId);
      if (isCurrent() && noSaveSince()) adopt(settings);
    } catch (error) {
      if (isCurrent() && noSaveSince()) store.setState({ error: errorMessage(error, 'Could not load catalog view.') });
    }
    if (isCurrent()) settle();
  }

  function settle(): void {
    if (!store.getState().settled) store.setState({ settled: true });
  }

  function start(): Stop {
    const isCurrent = runs.begin();
    if (store.getState().error) store.setState({ error: null });
    const known = isWanted ? memo.get(identity) : undefined;
    if (known && known.settings !== held) show(known.settings);
    if (!isWanted || (known && device.clock.now() - known.readAt < CATALOG_VIEW_CACHE_MS)) return runs.cancel;

    // A slow settings service must not hold the catalog back.
    const timer = setTimeout(settle, CATALOG_VIEW_SETTLE_TIMEOUT_MS);
    void read(isCurrent).finally(() => clearTimeout(timer));
    return () => {
      runs.cancel();
      clearTimeout(timer);
    };
  }

  async function saveSetting(field: keyof ViewSettings, parameter: string, value: string, failure: string) {
    if (!held || store.getState().saving) return;
    const isCurrent = runs.hold();
    const id = held[field]?.id ?? null;
    store.setState({ saving: true, error: null });
    try {
      const reply = await api.updateConfiguration({ id: id ?? undefined, parameter, value, storeId: null });
      // What the other employees have remembered may include this very setting.
      memo.clear();
      if (!isCurrent()) return;
      memo.reads.cancel();
      adopt({ ...held, [field]: { id: typeof reply === 'number' ? reply : id, value } });
    } catch (error) {
      store.setState({ error: errorMessage(error, failure) });
    } finally {
      store.setState({ saving: false });
    }
  }

  return { getState: store.getState, subscribe: store.subscribe, start };
}
