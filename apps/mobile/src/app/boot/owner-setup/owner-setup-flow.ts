import { brivelApi, type OwnerSetupRequest, type OwnerSetupStatus } from '@brivel/api';
import { authStore, createStore, currentTexts, isValidAdminPin, tokenKey } from '@brivel/core';
import { asRecord, errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { ownerSetupTexts } from './owner-setup-texts';
import { refreshNativeOwnerProfile } from './refresh-owner-profile';

export interface OwnerSetupState extends OwnerSetupRequest {
  /** Null while it is unknown. */
  readonly status: OwnerSetupStatus | null;
  readonly busy: boolean;
  readonly error: string | null;
}

const NO_PINS = { pin: '', confirmPin: '' };
const BLANK: OwnerSetupState = { ...NO_PINS, firstName: '', lastName: '', status: null, busy: false, error: null };

const texts = () => currentTexts(ownerSetupTexts);

export function canSaveOwner({ firstName, lastName, pin, confirmPin }: OwnerSetupRequest): boolean {
  return firstName.trim() !== '' && lastName.trim() !== '' && isValidAdminPin(pin) && pin === confirmPin;
}

export function createOwnerSetupFlow(initialStatus: OwnerSetupStatus | null) {
  const store = createStore(BLANK);
  let isPrefilled = false;
  /** Raised when the account changes or the screen is left: replies to earlier requests are dropped. */
  let generation = 0;

  function showStatus(status: OwnerSetupStatus | null): void {
    if (!status || isPrefilled) return store.setState({ status });
    isPrefilled = true;
    store.setState({ status, firstName: status.firstName ?? '', lastName: status.lastName ?? '' });
  }

  function begin(): () => boolean {
    const startedIn = generation;
    store.setState({ busy: true, error: null });
    return () => generation === startedIn;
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
        generation++;
        isPrefilled = false;
        store.setState(BLANK);
      });
      return () => {
        generation++;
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
        const saved = await brivelApi.adminUserSetup.completeOwnerSetup(request);
        if (!isActive()) return;
        store.setState(NO_PINS);
        if (asRecord(saved).required !== false) throw new Error(texts().notReady);
        await moveOn(saved, isActive, onRefresh);
      } catch (error) {
        if (isActive()) store.setState({ ...NO_PINS, error: errorMessage(error, texts().saveFailed) });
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
        if (typeof asRecord(status).required !== 'boolean') throw new Error(texts().checkFailed);
        if (status.required) showStatus(status);
        else await moveOn(status, isActive, onRefresh);
      } catch (error) {
        if (isActive()) store.setState({ error: errorMessage(error, texts().checkFailed) });
      } finally {
        if (isActive()) store.setState({ busy: false });
      }
    },
  };
}
