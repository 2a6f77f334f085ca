import {
  brivelApi,
  sessionRepository,
  sharedRequestCoordinator,
  waitAtMost,
  WAIT_MS,
  type DrawerRecord,
  type StationRecord,
} from '@brivel/api';
import { authStore, createLatest, createStore, getActiveCashierSession, workspaceStore } from '@brivel/core';
import { failureMessage, isPositiveId } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import {
  cashierOption,
  drawerOption,
  findMatchingDrawer,
  isLocked,
  stationOption,
  type WorkspacePart,
} from './workspace-options';
import { workspaceSetupTexts } from './workspace-setup-texts';

export type WorkspaceAction = WorkspacePart | 'open-register';

export interface WorkspaceSetupState {
  readonly loading: boolean;
  /** The lists could not be read, so an empty one says nothing. */
  readonly loadFailed: boolean;
  readonly error: string | null;
  /** One at a time. */
  readonly action: WorkspaceAction | null;
}

/** The service may also say "none" with nothing at all. */
const listOf = async <Item>(reply: Promise<readonly Item[] | null | undefined>): Promise<readonly Item[]> =>
  (await reply) ?? [];

/** This screen offers the store's cashiers in a dispensary too, not all of its employees. */
const fetchCashiers = (storeId: number) => listOf(sessionRepository.fetchCashiers(storeId, 'restaurant'));
const fetchStations = (storeId: number) => listOf(sessionRepository.fetchStations(storeId));
const fetchDrawers = (storeId: number) => listOf(sessionRepository.fetchDrawers(storeId));

const fetchLists = (storeId: number) =>
  Promise.all([fetchCashiers(storeId), fetchStations(storeId), fetchDrawers(storeId)]);

/** The replies are kept for a while, or joined. */
export function prefetchWorkspaceLists(storeId: number): void {
  // A failure shows once the lists are needed.
  fetchLists(storeId).catch(() => undefined);
}

/**
 * Settings, where more can be added, lie behind the register, and that opens only with one of each. Not everyone may
 * create one, and then the list stays empty.
 */
async function neverEmpty<Item>(
  list: readonly Item[],
  createFirst: () => Promise<Item>,
  onFailure: (error: unknown) => void,
): Promise<readonly Item[]> {
  if (list.length > 0) return list;
  try {
    return [await waitAtMost(WAIT_MS.staff, createFirst())];
  } catch (error) {
    onFailure(error);
    return list;
  }
}

function recordOf<Item extends { readonly id: number }>(records: readonly Item[], id: number, part: WorkspacePart) {
  const record = records.find((candidate) => candidate.id === id);
  if (!record) throw new Error(workspaceSetupTexts.failed[part]);
  return record;
}

// A card shows what the workspace store holds, but sales are booked to what the cashier session holds. These three
// carry a selection from the one into the other.

async function bindCashier(storeId: number, id: number): Promise<void> {
  await sessionRepository.setActingCashier(recordOf(await fetchCashiers(storeId), id, 'cashier'));
}

async function bindStation(storeId: number, id: number): Promise<StationRecord> {
  const station = recordOf(await fetchStations(storeId), id, 'station');
  await sessionRepository.setSelectedStation(station);
  return station;
}

async function bindDrawer(storeId: number, id: number): Promise<void> {
  const drawer = recordOf(await fetchDrawers(storeId), id, 'drawer');
  const { selectedStationId } = workspaceStore.getState();
  if (selectedStationId !== null) await sessionRepository.assignStationDrawer(selectedStationId, id);
  await sessionRepository.setActiveDrawer(drawer);
}

export function createWorkspaceSetupFlow() {
  const store = createStore<WorkspaceSetupState>({
    loading: true,
    loadFailed: false,
    error: null,
    action: null,
  });
  let loadedDrawers: readonly DrawerRecord[] = [];
  const loads = createLatest();
  /** The service may not know yet that the selected drawer belongs to the selected station. */
  let assignmentOwed = false;

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    const { storeId } = authStore.getState();
    if (!storeId) return store.setState({ loading: false });
    store.setState({ loading: true, loadFailed: false, error: null });
    function showFailure(error: unknown): void {
      if (isCurrent()) store.setState({ error: failureMessage(error, 'Failed to load workspace.') });
    }
    try {
      const [cashiers, ...lists] = await waitAtMost(WAIT_MS.staff, fetchLists(storeId));
      const [stations, drawers] = await Promise.all([
        neverEmpty(lists[0], () => brivelApi.workspaceSetup.ensureStationForStore(storeId), showFailure),
        neverEmpty(lists[1], () => brivelApi.workspaceSetup.ensureDrawerForStore(storeId), showFailure),
      ]);
      if (!isCurrent()) return;
      workspaceStore.setCashiers(cashiers.map(cashierOption));
      workspaceStore.setStations(stations.map(stationOption));
      workspaceStore.setDrawers(drawers.map(drawerOption));
      loadedDrawers = drawers;
      store.setState({ loading: false });
    } catch (error) {
      showFailure(error);
      if (isCurrent()) store.setState({ loading: false, loadFailed: true });
    }
  }

  function start(): Stop {
    void load();
    const stop = authStore.subscribe((account, previous) => {
      if (account.storeId !== previous.storeId) void load();
    });
    return () => {
      loads.cancel();
      stop();
    };
  }

  async function perform(action: WorkspaceAction, work: (storeId: number | null) => Promise<void>): Promise<void> {
    if (store.getState().action) return;
    store.setState({ action, error: null });
    try {
      await work(authStore.getState().storeId);
      // An opened register replaces the screen; until then its button stays busy.
      if (action !== 'open-register') store.setState({ action: null });
    } catch (error) {
      store.setState({ action: null, error: failureMessage(error, workspaceSetupTexts.failed[action]) });
    }
  }

  async function selectDrawerOf(station: StationRecord, storeId: number): Promise<void> {
    const drawers = loadedDrawers.length > 0 ? loadedDrawers : await fetchDrawers(storeId);
    const isAssigned = station.drawerId != null;
    const drawer = isAssigned
      ? drawers.find(({ id }) => id === station.drawerId)
      : findMatchingDrawer(station, drawers);
    if (!drawer) return;
    if (isLocked(drawer)) throw new Error(workspaceSetupTexts.assignedDrawerLocked(drawerOption(drawer).label));
    if (!isAssigned) await sessionRepository.assignStationDrawer(station.id, drawer.id);
    await workspaceStore.selectDrawer(drawer.id);
    await sessionRepository.setActiveDrawer(drawer);
  }

  /** Completes every choice that stopped half-way, also one from before a restart. */
  async function finishChoices(storeId: number): Promise<void> {
    const { selectedCashierId, selectedStationId, selectedDrawerId } = workspaceStore.getState();
    const { cashierId, stationId, drawerId } = getActiveCashierSession();
    const choices = [
      { part: 'cashier', id: selectedCashierId, done: selectedCashierId === cashierId, bind: bindCashier },
      { part: 'station', id: selectedStationId, done: selectedStationId === stationId, bind: bindStation },
      {
        part: 'drawer',
        id: selectedDrawerId,
        done: selectedDrawerId === drawerId && !assignmentOwed,
        bind: bindDrawer,
      },
    ] as const;

    for (const { part, id, done, bind } of choices) {
      if (done || !isPositiveId(id)) continue;
      await bind(storeId, id).catch((cause: unknown) => {
        throw new Error(failureMessage(cause, workspaceSetupTexts.failed[part]), { cause });
      });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,

    async reload(): Promise<void> {
      // Else it would join the reads that never answered.
      sharedRequestCoordinator.invalidateAll();
      await load();
    },

    chooseCashier: (id: number) =>
      perform('cashier', async (storeId) => {
        if (!workspaceStore.getState().cashiers.some((option) => option.id === id)) return;
        await workspaceStore.selectCashier(id);
        if (storeId) await bindCashier(storeId, id);
      }),

    chooseStation: (id: number) =>
      perform('station', async (storeId) => {
        await workspaceStore.selectStation(id);
        await workspaceStore.selectDrawer(null);
        assignmentOwed = false;
        if (storeId) await selectDrawerOf(await bindStation(storeId, id), storeId);
      }),

    chooseDrawer: (id: number) =>
      perform('drawer', async (storeId) => {
        const known = loadedDrawers.find((drawer) => drawer.id === id);
        if (known && isLocked(known)) throw new Error(workspaceSetupTexts.drawerLocked(drawerOption(known).label));
        await workspaceStore.selectDrawer(id);
        assignmentOwed = true;
        if (storeId) await bindDrawer(storeId, id);
        assignmentOwed = false;
      }),

    openRegister: () =>
      perform('open-register', async (storeId) => {
        if (storeId) await finishChoices(storeId);
        await workspaceStore.startWorkspace();
      }),
  };
}
