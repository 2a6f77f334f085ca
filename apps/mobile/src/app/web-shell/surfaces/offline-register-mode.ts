import { askToConfirm, createStore, tell } from '@brivel/core';
import { closeOfflineEpisode, nativeOfflineReturnBlocker } from '@brivel/offline';
import { prepareNativeRecoveryWorkspace } from '../../session';

export interface OfflineRegisterState {
  /** The device's own register stands in for the web register. */
  readonly isOn: boolean;
  readonly isReturning: boolean;
  readonly isReviewOpen: boolean;
}

/** The way from the web register to the device's own, and back once no sale's outcome is in doubt. */
export function createOfflineRegisterMode() {
  const store = createStore<OfflineRegisterState>({ isOn: false, isReturning: false, isReviewOpen: false });

  async function open(): Promise<void> {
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
      const blocker = await nativeOfflineReturnBlocker();
      if (blocker) return void tell('Review device work', blocker);
      await closeOfflineEpisode();
      store.setState({ isOn: false, isReviewOpen: false });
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
