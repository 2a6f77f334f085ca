import { createStore } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { nativeOverlayPermission } from './native-overlay-permission';
import {
  isOverlayPostPinPromptPending,
  markOverlayPermissionDenied,
  markOverlayPermissionDismissed,
  markOverlayPermissionGranted,
  markOverlayPermissionPrompted,
  readOverlayPermissionPreference,
  type OverlayPromptMode,
} from './overlay-permission-storage';

export type OverlayCardState = 'checking' | 'hidden' | 'ready' | 'opening' | 'granted' | 'denied';

/** The card is shown, or the person comes back from the settings page. */
type Moment = 'display' | 'return';

async function cardAt(moment: Moment, mode: OverlayPromptMode): Promise<OverlayCardState> {
  const { granted } = await nativeOverlayPermission.getStatus();
  if (granted) {
    await markOverlayPermissionGranted(mode);
    return moment === 'return' ? 'granted' : 'hidden';
  }

  const dueMode = (await isOverlayPostPinPromptPending()) ? 'postPin' : 'setup';
  if (mode !== dueMode) return 'hidden';
  if (moment === 'return') {
    await markOverlayPermissionDenied(mode);
    return 'denied';
  }
  const { dismissedAt, deniedAt, grantedAt } = await readOverlayPermissionPreference(mode);
  return dismissedAt || deniedAt || grantedAt ? 'hidden' : 'ready';
}

/** At worst the question comes once more. */
const warnOfUnsavedAnswer = (error: unknown) => device.log.warn('The overlay answer could not be saved.', error);

export function createOverlayPromptFlow(mode: OverlayPromptMode) {
  const { getState, subscribe, setState } = createStore<{ readonly card: OverlayCardState }>({ card: 'checking' });
  let awaitsReturn = false;

  async function check(moment: Moment): Promise<void> {
    awaitsReturn = false;
    // The permission is optional, so a failed check asks nothing.
    setState({ card: await cardAt(moment, mode).catch(() => 'hidden' as const) });
  }

  return {
    getState,
    subscribe,

    start(): Stop {
      void check('display');
      return device.appState.subscribe((status) => {
        if (status === 'active' && awaitsReturn) void check('return');
      });
    },

    async openSettings(): Promise<void> {
      setState({ card: 'opening' });
      await markOverlayPermissionPrompted(mode).catch(warnOfUnsavedAnswer);
      awaitsReturn = true;
      if (await nativeOverlayPermission.openSettings()) return;
      awaitsReturn = false;
      setState({ card: 'ready' });
    },

    async dismiss(): Promise<void> {
      await markOverlayPermissionDismissed(mode).catch(warnOfUnsavedAnswer);
      setState({ card: 'hidden' });
    },

    close: (): void => setState({ card: 'hidden' }),
  };
}
