import { brivelApi, wasRefused, type OwnerSetupRequest, type OwnerSetupStatus } from '@brivel/api';
import { authStore, createLatest, createStore, isValidAdminPin, tokenKey } from '@brivel/core';
import { asRecord, failureMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { refreshNativeOwnerProfile } from './refresh-owner-profile';

const CHECK_FAILED = 'Your owner profile could not be checked. Please try again.';

export interface OwnerSetupState extends OwnerSetupRequest {
  /** Null while it is unknown. */
  readonly status: OwnerSetupStatus | null;
  readonly busy: boolean;
  readonly error: string | null;
}

const NO_PINS = { pin: '', confirmPin: '' };
const BLANK: OwnerSetupState = { ...NO_PINS, firstName: '', lastName: '', status: null, busy: false, error: null };

export function canSaveOwner({ firstName, lastName, pin, confirmPin }: OwnerSetupRequest): boolean {
  return firstName.trim() !== '' && lastName.trim() !== '' && isValidAdminPin(pin) && pin === confirmPin;
}

/** The owner's account is made once. After a lost answer, every further try is refused. */
async function saveOrFindSaved(request: OwnerSetupRequest): Promise<OwnerSetupStatus> {
  const { completeOwnerSetup, ownerSetupStatus } = brivelApi.adminUserSetup;
  try {
    return await completeOwnerSetup(request);
  } catch (refusal) {
    const status = wasRefused(refusal) ? await ownerSetupStatus().catch(() => null) : null;
    if (status?.required !== false) throw refusal;
    return status;
  }
}

export function createOwnerSetupFlow(initialStatus: OwnerSetupStatus | null) {
  const store = createStore(BLANK);
  let isPrefilled = false;
  /** Cancelled when the account changes or the screen is left: replies to earlier requests are dropped. */
  const requests = createLatest();

  function showStatus(status: OwnerSetupStatus | null): void {
    if (!status || isPrefilled) return store.setState({ status });
    isPrefilled = true;
    store.setState({ status, firstName: status.firstName ?? '', lastName: status.lastName ?? '' });
  }

  function begin(): () => boolean {
    const isActive = requests.hold();
    store.setState({ busy: true, error: null });
    return isActive;
  }

  async function moveOn(status: OwnerSetupStatus, isActive: () => boolean, onRefresh: () => void): Promise<void> {
    await refreshNativeOwnerProfile(status.userId ?? null, isActive);
    if (isActive()) onRefresh();
  }

  showStatus(initialStatus);

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    showStatus,
    edit: (change: Partial<OwnerSetupRequest>): void => store.setState(change),

    start(): Stop {
      const stopWatching = authStore.subscribe((account, previous) => {
        if (tokenKey(account) === tokenKey(previous)) return;
        requests.cancel();
        isPrefilled = false;
        store.setState(BLANK);
      });
      return () => {
        requests.cancel();
        stopWatching();
      };
    },

    async save(onRefresh: () => void): Promise<void> {
      const state = store.getState();
      if (state.busy || !canSaveOwner(state) || !state.status?.required || !state.status.canComplete) return;
      const isActive = begin();
      try {
        const { firstName, lastName, pin, confirmPin } = state;
        const request = { firstName: firstName.trim(), lastName: lastName.trim(), pin, confirmPin };
        const saved = await saveOrFindSaved(request);
        if (!isActive()) return;
        store.setState(NO_PINS);
        if (asRecord(saved).required !== false)
          throw new Error('Your owner account is not ready yet. Check its status before continuing.');
        await moveOn(saved, isActive, onRefresh);
      } catch (error) {
        if (isActive())
          store.setState({
            ...NO_PINS,
            error: failureMessage(error, 'Could not save your owner account. Please try again.'),
          });
      } finally {
        if (isActive()) store.setState({ busy: false });
      }
    },

    async check(onRefresh: () => void): Promise<void> {
      if (store.getState().busy) return;
      const isActive = begin();
      store.setState(NO_PINS);
      try {
        const status = await brivelApi.adminUserSetup.ownerSetupStatus();
        if (!isActive()) return;
        if (typeof asRecord(status).required !== 'boolean') throw new Error(CHECK_FAILED);
        if (status.required) showStatus(status);
        else await moveOn(status, isActive, onRefresh);
      } catch (error) {
        if (isActive()) store.setState({ error: failureMessage(error, CHECK_FAILED) });
      } finally {
        if (isActive()) store.setState({ busy: false });
      }
    },
  };
}
