/*
 * Lets React components follow the connectivity store and whether the app is in front.
 */
import { device } from '@brivel/device';
import { useSyncExternalStore } from 'react';
import { useStore } from '../use-store';
import { connectivityStore, type ConnectivityState } from './connectivity-store';
import { isAppInForeground } from './foreground';

export function useConnectivityStore<Selected>(select: (state: ConnectivityState) => Selected): Selected {
  return useStore(connectivityStore, select);
}

/**
 * Defined outside the hook to keep one identity, since React subscribes again whenever it is given
 * a different function.
 */
const subscribeToAppState = (listener: () => void) => device.appState.subscribe(listener);

export function useAppForeground(): boolean {
  return useSyncExternalStore(subscribeToAppState, isAppInForeground);
}
