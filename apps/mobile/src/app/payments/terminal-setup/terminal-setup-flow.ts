/*
 * Runs the pairing of a Square Terminal with one store and keeps the screen’s whole state in a
 * single store object. Loading restores the saved pairing code and asks for the Square status side
 * by side; the environment it brings decides whether a code may be generated. Generating and
 * syncing both end in one step that shows the new pairing and then saves it for later visits.
 * Refusals and failures of these actions land in the one error field, which the next load or
 * accepted action clears.
 */
import {
  brivelApi,
  readSquareDeviceCode,
  readSquareStatus,
  readSquareTerminalDevices,
  type SquareTerminalDevice,
} from '@brivel/api';
import { createLatest, createStore, getActiveCashierSession, holdSignIn, randomBase36 } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import { toastMessage } from '@brivel/ui';
import { loadPairingCheckpoint, savePairingCheckpoint, type SquarePairingCheckpoint } from './pairing-checkpoint';
import type { HardwareCapabilities } from './platform-capabilities';
import { diagnoseTerminal } from './terminal-diagnostics';

export interface TerminalSetupState {
  readonly generating: boolean;
  readonly syncing: boolean;
  readonly diagnosing: boolean;
  readonly pairing: SquarePairingCheckpoint | null;
  /**
   * Null until a status has arrived, and generating a code is refused as long as it is.
   */
  readonly environment: string | null;
  readonly statusMessage: string | null;
  /**
   * Filled only when the environment is SANDBOX, and left empty when the list cannot be fetched.
   */
  readonly virtualDevices: readonly SquareTerminalDevice[];
  readonly error: string | null;
  readonly diagnostics: readonly string[];
}

export const NO_STORE_TO_PAIR = 'Select a store before pairing a terminal.';
const PRODUCTION_ONLY =
  'Physical Square Terminal pairing codes require Square Production. Sandbox Terminal checkout uses a virtual device.';
const NOT_PAIRED_YET =
  'Not paired yet. On Square Terminal, choose Use a device code and enter this code, then check again.';

/**
 * The time and a random part make each call’s key a new one: station 7 at clock value 1000 gives
 * “mobile-square-device-7-1000-” and a random tail. A second press therefore counts as a new
 * request, not as a repeat of the first.
 */
export function createPairingIdempotencyKey(stationId: number): string {
  return `mobile-square-device-${stationId}-${device.clock.now()}-${randomBase36()}`;
}

/** The checkpoint is a convenience: without it a new code is asked for. */
function withoutCheckpoint(error: unknown): null {
  // Logging and returning null lets one handler serve both reading and saving: for a failed read,
  // null means that no pairing was stored.
  device.log.warn('The terminal’s pairing code could not be kept on this device.', error);
  return null;
}

/** For one store. Another store gets a flow of its own, so no late answer can land in its screen. */
export function createTerminalSetupFlow(storeId: number | null, hardware: HardwareCapabilities) {
  const store = createStore<TerminalSetupState>({
    generating: false,
    syncing: false,
    diagnosing: false,
    pairing: null,
    environment: null,
    statusMessage: null,
    virtualDevices: [],
    error: null,
    diagnostics: [],
  });
  // Each load gets its own check from here and asks it after every wait, so an answer that was
  // overtaken or cancelled changes nothing.
  const loads = createLatest();
  // Taken when the flow is created, so a reply that comes after the sign-in has changed can be
  // told apart before it is saved.
  const isSameSignIn = holdSignIn();
  const fail = (error: string) => store.setState({ error });

  async function restorePairing(id: number, isCurrent: () => boolean): Promise<void> {
    const pairing = await loadPairingCheckpoint(id).catch(withoutCheckpoint);
    // A code may have been generated while the checkpoint was being read. That one is newer, so
    // the stored one fills the state only if it is still empty.
    if (isCurrent() && !store.getState().pairing) store.setState({ pairing });
  }

  async function loadStatus(id: number, isCurrent: () => boolean): Promise<void> {
    try {
      const { environment, message } = readSquareStatus(await brivelApi.square.getStatus(id));
      if (!isCurrent()) return;
      store.setState({ environment, statusMessage: message });
      if (environment !== 'SANDBOX') return;
      // Without the list the screen advises to set the device up and come back, which asks again.
      const virtualDevices = await brivelApi.square.listTerminalDevices(id).then(readSquareTerminalDevices, () => []);
      if (isCurrent()) store.setState({ virtualDevices });
    } catch (error) {
      // An overtaken load must not put its error over the state of the newer one.
      if (isCurrent()) fail(errorMessage(error, 'Could not load Square status.'));
    }
  }

  // With no store it only clears the error. Both halves catch their own failures, so nothing needs
  // to wait for the pair, and each fills its own fields in whatever order the answers come.
  function load(): void {
    const isCurrent = loads.begin();
    store.setState({ error: null });
    if (storeId) void Promise.all([restorePairing(storeId, isCurrent), loadStatus(storeId, isCurrent)]);
  }

  // The state comes first and the save is not awaited: the code shows at once, and a failed save
  // costs only the restore on a later visit.
  function keep(id: number, pairing: SquarePairingCheckpoint): void {
    store.setState({ pairing });
    if (isSameSignIn()) savePairingCheckpoint(id, pairing).catch(withoutCheckpoint);
  }

  async function generateCode(): Promise<void> {
    // Read at each press and not kept with the flow, so the code is made for the station that is
    // active now.
    const { stationId, stationName } = getActiveCashierSession();
    if (!storeId) return fail(NO_STORE_TO_PAIR);
    // A status that is still loading or could not be loaded leaves the environment null, and is
    // refused here like the sandbox.
    if (store.getState().environment !== 'PRODUCTION') return fail(PRODUCTION_ONLY);
    if (!stationId) return fail('Select an active station before pairing a terminal.');

    store.setState({ generating: true, error: null });
    try {
      const reply = await brivelApi.square.createDeviceCode(storeId, {
        stationId,
        displayName: stationName?.trim() || `Brivel Station ${stationId}`,
        idempotencyKey: createPairingIdempotencyKey(stationId),
      });
      const { deviceCodeId, code, pairBy, status } = readSquareDeviceCode(reply);
      // Without the code there is nothing to type in, and without its id there is nothing to check
      // later. Throwing leads to the catch below, which leaves an earlier pairing in place.
      if (!deviceCodeId.trim() || !code.trim()) throw new Error('Square returned an unexpected device code response.');
      const pairingStatus = status || 'UNPAIRED';
      keep(storeId, { deviceCodeId, deviceCode: code, pairBy: pairBy || null, pairedDeviceId: null, pairingStatus });
    } catch (error) {
      fail(errorMessage(error, 'Could not generate a Square device code.'));
    }
    // Reached after success and failure alike, since the catch does not return.
    store.setState({ generating: false });
  }

  async function syncPairStatus(): Promise<void> {
    const { pairing } = store.getState();
    if (!storeId) return fail('Select a store before syncing pair status.');
    if (!pairing) return fail('Generate a Square device code before checking pair status.');

    store.setState({ syncing: true, error: null });
    try {
      const answer = readSquareDeviceCode(await brivelApi.square.getDeviceCode(storeId, pairing.deviceCodeId));
      // Upper case makes the comparisons below independent of the reply’s spelling: “paired”
      // becomes PAIRED, and an empty status becomes UNPAIRED.
      const pairingStatus = answer.status.toUpperCase() || 'UNPAIRED';
      // The id also serves as the sign of being paired, so it must not be empty then: PAIRED
      // without a device id gives the word “paired”, and any other status gives null.
      const pairedDeviceId = pairingStatus === 'PAIRED' ? answer.deviceId || 'paired' : null;
      // The spread carries over the code and its id, and the old deadline stays if the reply has
      // none.
      keep(storeId, { ...pairing, pairBy: answer.pairBy || pairing.pairBy, pairedDeviceId, pairingStatus });
      if (pairedDeviceId) toastMessage.successToastWithClose('Square Terminal paired.');
      else if (pairingStatus === 'EXPIRED') fail('This Square device code expired. Generate a new code to continue.');
      else fail(NOT_PAIRED_YET);
    } catch (error) {
      fail(errorMessage(error, 'Could not sync Square Terminal pair status.'));
    }
    store.setState({ syncing: false });
  }

  async function runDiagnostics(): Promise<void> {
    if (!storeId) return fail('Select a store before running terminal diagnostics.');
    store.setState({ diagnosing: true, error: null });
    // No catch is needed, because rejected lookups come back as lines of text; the next line then
    // ends the busy state.
    const diagnostics = await diagnoseTerminal(storeId, hardware, store.getState().pairing);
    store.setState({ diagnostics, diagnosing: false });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    hasStore: Boolean(storeId),
    generateCode,
    syncPairStatus,
    runDiagnostics,
    load,
    // Hands back the cancel function for the caller to run on leaving. It stops late answers of a
    // load, while a code that is being generated or synced is still kept.
    start() {
      load();
      return loads.cancel;
    },
  };
}

export type TerminalSetupFlow = ReturnType<typeof createTerminalSetupFlow>;
