import { probeApiReachability } from '@brivel/api';
import {
  apiRuntimeConfig,
  askToConfirm,
  authStore,
  connectivityStore,
  createExclusive,
  createStore,
  getActiveCashierSession,
  getActiveOfflineRuntimeScope,
  lockNativeRegister,
  tell,
} from '@brivel/core';
import {
  closeOfflineEpisode,
  nativeOfflineReturnBlocker,
  preparedOfflineOperator,
  runningOperationBlocker,
} from '@brivel/offline';
import { customerDisplayRepository, nativeCustomerDisplay } from '../../customer-display';
import { prepareNativeRecoveryWorkspace } from '../../session';

export interface OfflineRegisterState {
  /** The device's own register stands in for the web register. */
  readonly isOn: boolean;
  readonly isReturning: boolean;
  readonly isReviewOpen: boolean;
}

/** Else they keep the last ticket: the page has no control over them. */
async function clearGuestsScreens(): Promise<void> {
  const { storeId } = authStore.getState();
  const { stationId } = getActiveCashierSession();
  await nativeCustomerDisplay.update(null);
  const session = storeId && stationId ? await customerDisplayRepository.fetchActiveSession(storeId, stationId) : null;
  if (session?.sessionId != null) await customerDisplayRepository.clearSession(session.sessionId);
}

/** The way from the web register to the device's own, and back once no sale's outcome is in doubt. */
export function createOfflineRegisterMode() {
  const store = createStore<OfflineRegisterState>({ isOn: false, isReturning: false, isReviewOpen: false });
  const openings = createExclusive();

  async function open(): Promise<void> {
    // The service may take seconds to answer, and staff press again.
    const release = openings.take();
    if (!release) return;
    // In its first half minute the device hasn't noticed an outage, in which nobody could be prepared.
    const canOpen =
      (await preparedOfflineOperator().catch(() => null)) ||
      (connectivityStore.isConnected() && (await probeApiReachability(apiRuntimeConfig.baseUrl)));
    release();
    if (store.getState().isOn) return;
    if (!canOpen) {
      return tell(
        'Offline register is not prepared',
        'Once the line is back, open the offline register and enter your PIN, so that it can sell in the next outage.',
      );
    }
    try {
      await prepareNativeRecoveryWorkspace();
      store.setState({ isOn: true });
    } catch {
      await tell('Register could not open', 'Brivel could not clear the previous register session. Please try again.');
    }
  }

  async function leave(): Promise<void> {
    const { isOn, isReturning } = store.getState();
    if (!isOn || isReturning) return;
    store.setState({ isReturning: true });
    try {
      // Only the page can renew a sign-in that has expired, and without one no sale can be read.
      const hasOwner = getActiveOfflineRuntimeScope().ownerKey;
      const blocker = hasOwner ? await nativeOfflineReturnBlocker() : runningOperationBlocker();
      if (blocker) return void tell('Review device work', blocker);
      await closeOfflineEpisode();
      store.setState({ isOn: false, isReviewOpen: false });
      // Cashier, station and drawer stay: a card whose answer was lost is recorded under them from behind the page.
      lockNativeRegister();
      // Nobody waits for them, nor needs to hear of a failure.
      clearGuestsScreens().catch(() => undefined);
    } catch {
      void tell('Offline session could not close', 'Device work was retained. Please try again.');
    } finally {
      store.setState({ isReturning: false });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    open,
    openReview: (): void => store.setState({ isReviewOpen: true }),
    closeReview: (): void => store.setState({ isReviewOpen: false }),

    async confirmReturn(): Promise<void> {
      const isConfirmed = await askToConfirm({
        title: 'Return to main app?',
        message: 'Save or complete the current sale first. Unsaved cart items do not transfer between registers.',
        confirm: 'Return to main app',
        cancel: 'Stay here',
      });
      if (isConfirmed) await leave();
    },
  };
}

export type OfflineRegisterMode = ReturnType<typeof createOfflineRegisterMode>;
