/*
 * Holds the state of the display settings page and carries out its actions. `start` loads at once
 * and again when the store changes; `load` reads the stations, picks one, then reads its displays
 * and session, and last the attached screens. Answers of a load that a newer one has replaced are
 * dropped. Pairing answers and clearing a session share one turn, and their failures end up in
 * `error`, while launching and dismissing the native screen report through `screenStatus`.
 */
import {
  normalizePairingCode,
  settingsParityRepository,
  sharedRequestCoordinator,
  stationName,
  type CustomerDisplaySession,
  type PairedDisplay,
  type StationRecord,
} from '@brivel/api';
import { listReply } from '@brivel/catalog';
import {
  askToConfirm,
  authStore,
  createExclusive,
  createLatest,
  createStore,
  getActiveCashierSession,
} from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { SecondDisplay, Stop } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';
import { nativeCustomerDisplay } from '../screen/native-display';
import { customerDisplayRepository } from '../service/display-repository';

/**
 * `devices` and `session` belong to `stationId`, so code that changes the station empties both in
 * the same step.
 */
export interface DisplaySettingsState {
  readonly stations: readonly StationRecord[];
  readonly stationId: number | null;
  readonly devices: readonly PairedDisplay[];
  readonly session: CustomerDisplaySession | null;
  readonly pairingCode: string;
  readonly loading: boolean;
  /**
   * Set while a pairing answer or the clearing of a session is under way. A load has its own flag,
   * `loading`.
   */
  readonly busy: boolean;
  readonly error: string | null;
  readonly screens: readonly SecondDisplay[];
  readonly screenId: number | null;
  readonly screenStatus: string;
}

const NO_BRIDGE = 'Native display bridge is not available on this device.';

const { customerDisplay: displays, workspace } = settingsParityRepository;

export const displayTitle = ({ deviceName, id }: PairedDisplay): string => deviceName || `Display ${id}`;

export function createDisplaySettingsFlow() {
  const store = createStore<DisplaySettingsState>({
    stations: [],
    stationId: null,
    devices: [],
    session: null,
    pairingCode: '',
    loading: true,
    busy: false,
    error: null,
    screens: [],
    screenId: null,
    screenStatus: nativeCustomerDisplay.isSupported() ? 'Native display bridge available.' : NO_BRIDGE,
  });
  const { getState, setState } = store;
  const loads = createLatest();
  const turn = createExclusive();

  // A failure of `work` ends here as a text in the state and the caller can't tell it from
  // success. Steps that depend on success therefore belong inside `work`. With `isCurrent`, the
  // error of a replaced load is dropped like its data.
  async function attempt(fallback: string, work: () => Promise<void>, isCurrent = () => true): Promise<void> {
    setState({ error: null });
    try {
      await work();
    } catch (error) {
      if (isCurrent()) setState({ error: errorMessage(error, fallback) });
    }
  }

  async function whileBusy(fallback: string, work: () => Promise<void>): Promise<void> {
    const release = turn.take();
    // A call that comes while another holds the turn is dropped, not queued.
    if (!release) return;
    setState({ busy: true });
    await attempt(fallback, work);
    // Reached after a failure too, because `attempt` catches what `work` throws; otherwise the
    // turn would stay taken.
    release();
    setState({ busy: false });
  }

  async function listScreens(): Promise<void> {
    if (!nativeCustomerDisplay.isSupported()) return setState({ screenStatus: NO_BRIDGE });
    const screens = await nativeCustomerDisplay.listDisplays();
    // A screen chosen before is kept; without one the first in the list is taken, or null when the
    // list is empty.
    setState({
      screens,
      screenId: getState().screenId ?? screens[0]?.id ?? null,
      screenStatus:
        screens.length > 0 ? `${screens.length} native display(s) detected.` : 'No external native displays detected.',
    });
  }

  async function read(storeId: number, isCurrent: () => boolean): Promise<void> {
    const stations = listReply(await workspace.fetchStations(storeId), 'The stations could not be read.');
    // Checked again after each wait for the service, since another station or store may have been
    // chosen meanwhile.
    if (!isCurrent()) return;
    // Paired with another register's station, a display would bring its guest's tip there. Nobody pairs one with a phone.
    const registerId = getActiveCashierSession().stationId;
    const own = stations.find(({ id, stationType }) => id === registerId && stationType !== 'MOBILE');
    // A station already in the state wins, then the register's own, then the first. With stations
    // 7 and 8 and the register at 8, the first load opens 8; after the user picks 7, a refresh
    // stays at 7.
    const stationId = getState().stationId ?? (own ?? stations[0])?.id ?? null;
    setState({ stations, stationId });
    const [devices, session] = stationId
      ? await Promise.all([
          displays.fetchDevices(storeId, stationId),
          // Displays can be paired and managed without it.
          customerDisplayRepository.fetchActiveSession(storeId, stationId).catch(() => null),
        ])
      : [[], null];
    if (!isCurrent()) return;
    setState({ devices, session });
    // Comes last, so if listing the screens fails, the displays and session are already in the
    // state.
    await listScreens();
  }

  async function load(): Promise<void> {
    // Begun before the store is checked, so a load for the former store is replaced even when no
    // store is selected now.
    const isCurrent = loads.begin();
    const { storeId } = authStore.getState();
    if (!storeId) return setState({ loading: false, error: 'Select a store before configuring customer displays.' });
    setState({ loading: true });
    // A kept reply would hide what another station has changed, or a request whose own answer was lost.
    sharedRequestCoordinator.invalidateCacheForDomain('settings');
    await attempt('Could not load customer display settings.', () => read(storeId, isCurrent), isCurrent);
    // A replaced load must not end the loading state of the one that is still running.
    if (isCurrent()) setState({ loading: false });
  }

  async function tellScreenStatus(fallback: string, work: () => Promise<string>): Promise<void> {
    // Success and failure both become the status text, so the returned promise resolves either way
    // and `error` stays untouched.
    setState({ screenStatus: await work().catch((error: unknown) => errorMessage(error, fallback)) });
  }

  return {
    getState,
    subscribe: store.subscribe,
    load,
    setPairingCode: (text: string) => setState({ pairingCode: normalizePairingCode(text) }),
    selectScreen: (screenId: number) => setState({ screenId }),
    refreshScreens: () => attempt('Could not list native displays.', listScreens),

    async selectStation(stationId: number): Promise<void> {
      const { storeId } = authStore.getState();
      if (!storeId) return;
      if (stationId !== getState().stationId) {
        // Should the load fail, the other station's session must not stand here to be cleared.
        setState({ stationId, devices: [], session: null });
        return load();
      }
      // The same station again: only its displays are read, without the loading state, and the
      // session stays.
      const isCurrent = loads.hold();
      async function readDevices(inStore: number): Promise<void> {
        const devices = await displays.fetchDevices(inStore, stationId);
        if (isCurrent()) setState({ devices });
      }
      await attempt('Could not load displays.', () => readDevices(storeId), isCurrent);
    },

    async approve(): Promise<void> {
      // Taken once at the start, so the request carries the code and station that were shown when
      // the button was pressed.
      const { pairingCode, stations, stationId } = getState();
      const { storeId } = authStore.getState();
      if (!pairingCode || !storeId || !stationId) return;
      await whileBusy('Could not approve pairing.', async () => {
        const deviceName = stationName(stations, stationId);
        await displays.approvePairing(pairingCode, { storeId, stationId, deviceName, platform: 'mobile-admin' });
        // Follows the request, so a refused code stays in the field to be corrected.
        setState({ pairingCode: '' });
        toastMessage.successToastWithClose('Customer display paired.');
        // Still inside the turn, so `busy` lasts until the new display has been read. `load`
        // handles its own errors, so a failed refresh isn't told as a failed pairing.
        await load();
      });
    },

    async reject(): Promise<void> {
      const { pairingCode } = getState();
      if (!pairingCode) return;
      await whileBusy('Could not reject pairing.', async () => {
        await displays.rejectPairing(pairingCode);
        setState({ pairingCode: '' });
        toastMessage.successToastWithClose('Pairing rejected.');
      });
    },

    async clearSession(): Promise<void> {
      // Read before the question is asked. The id in the message is thus the one that gets
      // cleared, whatever is loaded while the dialog stands open.
      const { session, stationId } = getState();
      const sessionId = session?.sessionId;
      // Matches both null and undefined, but lets an id of 0 through.
      if (sessionId == null) return;
      const isConfirmed = await askToConfirm({
        title: 'Clear customer display?',
        message: `Clear active session ${sessionId}?`,
        confirm: 'Clear',
        destructive: true,
      });
      if (!isConfirmed) return;
      await whileBusy('Could not clear the active display session.', async () => {
        const left = await customerDisplayRepository.clearSession(sessionId);
        // The answer belongs to the station from before the dialog. If another was chosen since,
        // its session must not be overwritten.
        if (stationId === getState().stationId) setState({ session: left });
        toastMessage.successToastWithClose('Customer display session cleared.');
      });
    },

    async launch(): Promise<void> {
      const { stationId, screenId } = getState();
      const { storeId } = authStore.getState();
      if (!storeId || !stationId) return;
      await tellScreenStatus('Could not launch native display.', async () => {
        // Asks the service for the session instead of taking the one in the state, which may have
        // changed since the last load.
        const session = await customerDisplayRepository.fetchActiveSession(storeId, stationId);
        return (await nativeCustomerDisplay.show(session, screenId ?? undefined))
          ? 'Native display launched for the active session.'
          : 'Native display could not be launched on this device.';
      });
    },

    dismiss: () =>
      tellScreenStatus('Could not dismiss native display.', async () =>
        (await nativeCustomerDisplay.dismiss()) ? 'Native display dismissed.' : 'No native display was dismissed.',
      ),

    // Sends the opposite of the `active` that the caller passed in, then loads so that the list
    // shows what the service has stored.
    toggleDevice: ({ id, active }: PairedDisplay) =>
      attempt('Could not update the display.', async () => {
        await displays.updateDevice(id, { active: !active });
        await load();
      }),

    async removeDevice(display: PairedDisplay): Promise<void> {
      const isConfirmed = await askToConfirm({
        title: 'Remove display?',
        message: displayTitle(display),
        confirm: 'Remove',
        cancel: 'Keep',
        destructive: true,
      });
      if (!isConfirmed) return;
      await attempt('Could not remove the display.', async () => {
        await displays.deleteDevice(display.id);
        await load();
      });
    },

    start(): Stop {
      void load();
      const stop = authStore.subscribe((now, before) => {
        // The auth store tells of other changes too, and those must not empty the page.
        if (now.storeId === before.storeId) return;
        // Without the null station, `read` would keep the former store's station and ask for its
        // displays in the new store.
        setState({ stations: [], stationId: null, devices: [], session: null });
        void load();
      });
      return () => {
        stop();
        // A load may still be running when the page closes; cancelling keeps its answers out of
        // the state.
        loads.cancel();
      };
    },
  };
}

/**
 * What a section of the page is given: the flow to act on and the state to draw.
 */
export interface DisplaySettings {
  readonly flow: ReturnType<typeof createDisplaySettingsFlow>;
  readonly state: DisplaySettingsState;
}
