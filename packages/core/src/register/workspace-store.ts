import { device } from '@brivel/device';
import { authStore } from '../account/auth-store';
import { signInKey } from '../account/sign-in-key';
import { captureSessionEntries, sessionStorageKey } from '../owner-scope/scope-holder';
import { finishAll, readPatiently } from '../sequencing';
import { createStore } from '../store';
import { isPositiveId, numberOr } from '../values';

export interface WorkspaceChoice {
  readonly id: number;
  readonly label: string;
  /** A second line: a cashier's role, a station's drawer, a drawer's status. */
  readonly meta?: string;
}

interface WorkspaceSelection {
  readonly selectedCashierId: number | null;
  readonly selectedStationId: number | null;
  readonly selectedDrawerId: number | null;
}

export interface WorkspaceState extends WorkspaceSelection {
  readonly cashiers: readonly WorkspaceChoice[];
  readonly stations: readonly WorkspaceChoice[];
  readonly drawers: readonly WorkspaceChoice[];
  /** The register has been opened with the selected three. */
  readonly isWorkspaceReady: boolean;
}

export const EMPTY_WORKSPACE: WorkspaceState = {
  selectedCashierId: null,
  selectedStationId: null,
  selectedDrawerId: null,
  cashiers: [],
  stations: [],
  drawers: [],
  isWorkspaceReady: false,
};

const ENTRY_KEYS = {
  selectedCashierId: 'brivel_ws_cashier',
  selectedStationId: 'brivel_ws_station',
  selectedDrawerId: 'brivel_ws_drawer',
  isWorkspaceReady: 'brivel_ws_ready',
};
type Entry = keyof typeof ENTRY_KEYS;

const readEntry = (entry: Entry) => device.storage.getItem(sessionStorageKey(ENTRY_KEYS[entry]));

function writeEntry(entry: Entry, value: number | boolean | null): Promise<void> {
  const key = sessionStorageKey(ENTRY_KEYS[entry]);
  return value === null ? device.storage.removeItem(key) : device.storage.setItem(key, String(value));
}

async function readId(entry: keyof WorkspaceSelection): Promise<number | null> {
  const text = await readEntry(entry);
  return text ? numberOr(text, null) : null;
}

function isComplete({ selectedCashierId, selectedStationId, selectedDrawerId }: WorkspaceSelection): boolean {
  return [selectedCashierId, selectedStationId, selectedDrawerId].every(isPositiveId);
}

const store = createStore(EMPTY_WORKSPACE);

authStore.subscribe((account, previous) => {
  if (signInKey(account) !== signInKey(previous)) store.setState(EMPTY_WORKSPACE);
});

/** When a demo starts or ends during the writes, the workspace on show is no longer the one that they belong to. */
async function showOnceStored(writes: readonly Promise<void>[], change: () => Partial<WorkspaceState>): Promise<void> {
  const entries = captureSessionEntries();
  await finishAll(writes);
  if (entries.areCurrent()) store.setState(change());
}

/** A new selection closes the register until it is started again. */
function select(entry: keyof WorkspaceSelection, id: number | null): Promise<void> {
  const writes = [writeEntry(entry, id), writeEntry('isWorkspaceReady', false)];
  return showOnceStored(writes, () => ({ [entry]: id, isWorkspaceReady: false }));
}

async function restoreSelection(): Promise<void> {
  if (!authStore.getState().token) return;
  const entries = captureSessionEntries();
  const [selectedCashierId, selectedStationId, selectedDrawerId, ready] = await readPatiently(() =>
    Promise.all([
      readId('selectedCashierId'),
      readId('selectedStationId'),
      readId('selectedDrawerId'),
      readEntry('isWorkspaceReady'),
    ]),
  );
  if (!entries.areCurrent()) return;
  const selection = { selectedCashierId, selectedStationId, selectedDrawerId };
  // Earlier versions stored no ready entry: their complete selection was an open register.
  const isWorkspaceReady = isComplete(selection) && (ready === 'true' || ready === null);
  const writes = isWorkspaceReady && ready === null ? [writeEntry('isWorkspaceReady', true)] : [];
  await showOnceStored(writes, () => ({ ...selection, isWorkspaceReady }));
}

/** The cashier, station and drawer of this register. A selection is shown once it is stored; `setState` stores nothing. */
export const workspaceStore = {
  ...store,

  setCashiers: (cashiers: readonly WorkspaceChoice[]): void => store.setState({ cashiers }),
  setStations: (stations: readonly WorkspaceChoice[]): void => store.setState({ stations }),
  setDrawers: (drawers: readonly WorkspaceChoice[]): void => store.setState({ drawers }),

  selectCashier: (id: number | null): Promise<void> => select('selectedCashierId', id),
  selectStation: (id: number | null): Promise<void> => select('selectedStationId', id),
  selectDrawer: (id: number | null): Promise<void> => select('selectedDrawerId', id),

  /** Hands an open register to the employee who has just entered a PIN, without closing it. */
  async activateVerifiedCashier(id: number): Promise<void> {
    if (!isPositiveId(id)) throw new Error('A verified employee is required.');
    await showOnceStored([writeEntry('selectedCashierId', id)], () => ({ selectedCashierId: id }));
  },

  async startWorkspace(): Promise<void> {
    if (!isComplete(store.getState())) {
      throw new Error('Select a cashier, station, and drawer before opening the register.');
    }
    // A sign-out may empty the selection during the write.
    await showOnceStored([writeEntry('isWorkspaceReady', true)], () => ({
      isWorkspaceReady: isComplete(store.getState()),
    }));
  },

  /** Never fails: without a readable selection, staff simply choose again. */
  hydrateWorkspace: (): Promise<void> => restoreSelection().catch(() => undefined),

  async clearWorkspace(): Promise<void> {
    const removals = Object.values(ENTRY_KEYS).map((key) => device.storage.removeItem(sessionStorageKey(key)));
    await showOnceStored(removals, () => EMPTY_WORKSPACE);
  },
};
