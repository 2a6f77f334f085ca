import { brivelApi, hasHttpStatus, sessionRepository, SHARED_PIN_RECOVERY_POLICY, wasRefused } from '@brivel/api';
import { actingCashierId, authStore, connectivityStore, getNativeRegisterAccess } from '@brivel/core';
import { failureMessage, isRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { waitWhile } from './abandoning';
import { acceptEmployee } from './accept-employee';
import type { GateCore, GateRun } from './gate-core';
import {
  type Approval,
  ENTER_PIN_AGAIN,
  NO_CREDENTIALS,
  NO_RECOVERY,
  type RecoveryUser,
  type RecoveryWindow,
} from './gate-state';
import { approvalProblem, recoveryUsersOf } from './recovery-rules';

const WINDOW_MS = 300_000;
const NAMES_TIMEOUT_MS = 10_000;
const NAMES_NOT_LOADED = 'Your store names could not be loaded. Reconnect and try again.';
const MAYBE_SAVED =
  'It is not known whether your new PIN was saved. Enter your new PIN. If it is refused, enter your existing one.';
const RECOVERY_UPDATING = 'PIN recovery is updating. Please wait a moment, then verify your existing PIN again.';

async function fetchNames(storeId: number): Promise<RecoveryUser[]> {
  const businessType = trimmedText(authStore.getState().businessType).toLowerCase() || 'restaurant';
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(NAMES_NOT_LOADED)), NAMES_TIMEOUT_MS);
  });
  try {
    // Fresh, or reloading would never find a name that was added a moment ago.
    const read = sessionRepository.fetchCashiers(storeId, businessType, { skipCache: true });
    const users = await Promise.race([read, tooLate]);
    if (!Array.isArray(users)) throw new Error(NAMES_NOT_LOADED);
    return recoveryUsersOf(users);
  } finally {
    clearTimeout(timer);
  }
}

/** Older data holds PINs that several employees share. Each picks their name, and a manager vouches for a new PIN. */
export function createPinRecovery(gate: GateCore) {
  const { getState, setState } = gate;
  const isWindowOpen = () => getState().recoveryWindow?.isOpen() === true;
  const canBegin = () => !gate.isRunning() && connectivityStore.isConnected() && getState().feature !== null;

  function openWindow(notice: string): void {
    const holds = gate.hold();
    const { revision } = getNativeRegisterAccess();
    const operatorId = actingCashierId();
    const recoveryWindow: RecoveryWindow = {
      expiresAt: device.clock.now() + WINDOW_MS,
      isOpen: () =>
        getState().recoveryWindow === recoveryWindow &&
        holds() &&
        connectivityStore.isConnected() &&
        revision === getNativeRegisterAccess().revision &&
        operatorId === actingCashierId() &&
        device.clock.now() < recoveryWindow.expiresAt,
    };
    setState({ ...NO_RECOVERY, recoveryWindow, step: 'choose', pin: '', notice });
  }

  // While a run holds, no other can open a window of its own.
  const ownsWindow = (run: GateRun) => run.holds() && isWindowOpen();

  async function loadRecoveryUsers(run: GateRun): Promise<void> {
    const loaded = await fetchNames(run.storeId).then(
      (recoveryUsers) => ({ recoveryUsers }),
      (error: unknown) => ({ error: failureMessage(error, 'Could not load your store names.') }),
    );
    if (ownsWindow(run)) setState(loaded);
  }

  async function chooseRecovery(): Promise<void> {
    if (!canBegin()) return;
    if (!isWindowOpen()) return gate.reset({ notice: ENTER_PIN_AGAIN });
    await gate.runAlone(loadRecoveryUsers, showFailure);
  }

  function showFailure(error: unknown): void {
    gate.reset({ error: failureMessage(error, 'PIN verification failed.') });
  }

  async function verifySelected(pin: string): Promise<void> {
    const { selectedUser } = getState();
    if (!selectedUser || !isWindowOpen()) return;

    async function identify(run: GateRun, userId: number): Promise<void> {
      const wait = waitWhile(() => ownsWindow(run));
      const user = await wait(brivelApi.workforce.identifyPin(run.storeId, pin, userId));
      if (user.id !== userId) throw new Error('Choose your correct name and verify its existing PIN again.');
      if (user.requiresPinChange !== true) return acceptEmployee(gate, run, user, pin);
      if (user.pinChangeAuthorizationRequired !== true || user.sharedPinRecoveryPolicy !== SHARED_PIN_RECOVERY_POLICY) {
        return setState({ pendingChange: null, pin: '', error: RECOVERY_UPDATING });
      }
      setState({
        ...NO_CREDENTIALS,
        step: 'approval',
        pendingChange: { user, pin },
        pin: '',
        notice:
          'Create your own unique PIN. An owner or manager must authorize this change with a unique PIN or their account password.',
      });
    }

    await gate.runAlone(
      (run) => identify(run, selectedUser.id),
      (error) => {
        if (!isWindowOpen()) return showFailure(error);
        setState({
          pin: '',
          error: 'Your existing PIN could not be verified for this name. Choose the correct name or try again.',
        });
      },
    );
  }

  async function saveUniquePin(): Promise<void> {
    const state = getState();
    const { pendingChange, managerId, managerMode, credential, newPin, confirmation } = state;
    if (!pendingChange || !canBegin()) return;
    const userId = pendingChange.user.id;
    if (!isWindowOpen() || userId !== state.selectedUser?.id) {
      return gate.reset({ notice: 'Your verification expired. Enter your existing PIN again.' });
    }
    const problem = approvalProblem(state);
    if (problem || managerId === null) return setState({ error: problem ?? '' });

    let saved: 'no' | 'maybe' | 'yes' = 'no';
    await gate.runAlone(
      async (run) => {
        const wait = waitWhile(() => ownsWindow(run));
        const change = brivelApi.workforce.changeSharedPin({
          storeId: run.storeId,
          userId,
          oldPin: pendingChange.pin,
          pin: newPin,
          confirmPin: confirmation,
          managerUserId: managerId,
          ...(managerMode === 'pin' ? { managerPin: credential } : { managerPassword: credential }),
        });
        await wait(
          change.then(
            () => (saved = 'yes'),
            (error: unknown) => {
              if (wasRefused(error)) throw error;
              saved = 'maybe';
            },
          ),
        );
        // Without an answer the new PIN itself tells whether it was saved. The old one may no longer count.
        const user = await wait(brivelApi.workforce.identifyPin(run.storeId, newPin, userId));
        if (!isRecord(user) || user.id !== userId || user.requiresPinChange === true) {
          throw new Error('Your new PIN could not be confirmed. Enter it again to continue.');
        }
        saved = 'yes';
        await acceptEmployee(gate, run, user, newPin);
      },
      (failure) => {
        let error = failureMessage(
          failure,
          'Your unique PIN could not be saved. Verify your existing PIN again before retrying.',
        );
        if (hasHttpStatus(failure, 404)) error = RECOVERY_UPDATING;
        if (saved === 'maybe') error = MAYBE_SAVED;
        if (saved === 'yes') gate.reset({ error, notice: 'Your PIN was saved. Enter your new PIN again to continue.' });
        else if (getState().step !== 'approval') gate.reset({ error });
        else setState({ ...NO_CREDENTIALS, step: 'selected', pendingChange: null, pin: '', notice: '', error });
      },
    );
  }

  return {
    async startRecovery(): Promise<void> {
      if (!canBegin()) return;
      gate.abandonRuns();
      openWindow(
        'Choose your name, then verify your existing PIN. A shared PIN also needs independent manager authorization.',
      );
      await chooseRecovery();
    },

    /** Within the run that met the ambiguous PIN. */
    recoverAmbiguousPin(run: GateRun): Promise<void> {
      openWindow('This PIN belongs to more than one person. Choose your name, then verify your existing PIN.');
      return loadRecoveryUsers(run);
    },

    chooseName(selectedUser: RecoveryUser): void {
      if (gate.isRunning()) return;
      if (!isWindowOpen()) return gate.reset({ notice: ENTER_PIN_AGAIN });
      setState({ step: 'selected', selectedUser, pendingChange: null, pin: '', error: '', notice: '' });
    },

    /** What one manager has typed is not left for the next. */
    chooseApprover: (choice: Partial<Pick<Approval, 'managerId' | 'managerMode'>>) =>
      setState({ ...choice, credential: '', error: '' }),
    typeApproval: (typed: Partial<Pick<Approval, 'credential' | 'newPin' | 'confirmation'>>) => setState(typed),

    chooseRecovery,
    verifySelected,
    saveUniquePin,
  };
}

export type PinRecovery = ReturnType<typeof createPinRecovery>;
