import { brivelApi } from '@brivel/api';
import {
  authStore,
  createLatest,
  createStore,
  getActiveCashierSession,
  subscribeActiveCashierSession,
  useStore,
} from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { useIsFocused } from '@react-navigation/native';
import { useLayoutEffect } from 'react';
import { useFlowInstance } from '../../common';

export interface ItemRemoveAccess {
  readonly allowed: boolean;
  readonly loading: boolean;
}

const UNKNOWN: ItemRemoveAccess = { allowed: false, loading: true };

function whoAsks(): string {
  const { tenantSlug, profileId, storeId, token } = authStore.getState();
  return JSON.stringify([tenantSlug, profileId, storeId, token, getActiveCashierSession().cashierId]);
}

async function mayRemoveItems(): Promise<boolean> {
  try {
    const reply = await brivelApi.client.get('staff-permissions/me', { domain: 'auth', skipCache: true });
    return asRecord(asRecord(reply).permissions).SAVED_ORDER_ITEM_REMOVE === true;
  } catch {
    // A right that can't be confirmed isn't held.
    return false;
  }
}

/** Whether whoever stands at the register may remove lines of a saved order. Start it each time the screen comes into view. */
export function createItemRemoveAccess() {
  const { getState, setState, subscribe } = createStore(UNKNOWN);
  const checks = createLatest();

  async function check(): Promise<void> {
    const isCurrent = checks.begin();
    setState(UNKNOWN);
    const allowed = await mayRemoveItems();
    if (isCurrent()) setState({ allowed, loading: false });
  }

  function start(): Stop {
    let askedFor: string | null = null;
    function follow() {
      if (askedFor === whoAsks()) return;
      askedFor = whoAsks();
      void check();
    }
    const stops = [authStore.subscribe(follow), subscribeActiveCashierSession(follow), checks.cancel];
    follow();
    return () => {
      for (const stop of stops) stop();
      setState(UNKNOWN);
    };
  }

  return { getState, subscribe, start };
}

/** No caller in the app. */
export function useSavedOrderItemRemoveAccess(): ItemRemoveAccess {
  const access = useFlowInstance(createItemRemoveAccess);
  const isFocused = useIsFocused();
  useLayoutEffect(() => (isFocused ? access.start() : undefined), [access, isFocused]);
  return useStore(access, (whole) => whole);
}
