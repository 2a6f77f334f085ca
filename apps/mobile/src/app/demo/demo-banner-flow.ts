import { createStore } from '@brivel/core';
import { claimAutomaticDemoExit, showDemoResetFailure, type MobileDemoSession } from '@brivel/demo';
import { device, type Stop } from '@brivel/device';

const TICK_MS = 1000;

export interface DemoControls {
  readonly session: MobileDemoSession;
  readonly onExit: () => void;
  /** Fails when the demo could not be reset. */
  readonly onReset: () => Promise<void>;
}

export interface DemoBannerState {
  readonly now: number;
  readonly exiting: boolean;
  readonly resetting: boolean;
}

/** A reset or an exit that succeeds stays shown as running: the switch that follows takes the banner away. */
export function createDemoBannerFlow({ session, onExit, onReset }: DemoControls) {
  const store = createStore<DemoBannerState>({ now: device.clock.now(), exiting: false, resetting: false });
  const isBusy = (): boolean => store.getState().exiting || store.getState().resetting;

  function leave(): void {
    store.setState({ exiting: true });
    onExit();
  }

  function tick(): void {
    const now = device.clock.now();
    store.setState({ now });
    // A reset gives it new time. Left meanwhile, the real register would be taken into the new demo once that is ready.
    if (!isBusy() && claimAutomaticDemoExit(session, now)) leave();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    start(): Stop {
      tick();
      const timer = setInterval(tick, TICK_MS);
      return () => clearInterval(timer);
    },

    exit(): void {
      if (!isBusy()) leave();
    },

    async reset(): Promise<void> {
      if (isBusy()) return;
      store.setState({ resetting: true });
      try {
        await onReset();
      } catch (error) {
        store.setState({ resetting: false });
        await showDemoResetFailure(error);
      }
    },
  };
}
