/*
 * Gathers what guided help needs from the stores for session, account, workspace, connectivity and
 * language, and hands it to `useGuidedHelp`. The identifiers are folded into one scope, which is
 * given both to the guides and to the device actions they run. The device id may arrive after the
 * first draw, so the hook starts with a placeholder id and counts as offline until a real one is
 * there.
 */
import { brivelApi } from '@brivel/api';
import {
  activeLanguage,
  apiRuntimeConfig,
  canUseGuidedAi,
  getActiveOfflineRuntimeScope,
  getInstallDeviceId,
  peekInstallDeviceId,
  useActiveCashierSession,
  useAuthStore,
  useConnectivityStore,
  useTranslation,
  useWorkspaceStore,
  type Language,
} from '@brivel/core';
import { device } from '@brivel/device';
import type { GuidanceAction } from '@brivel/records';
import { useEffect, useMemo, useState } from 'react';
import { bundledGuidanceCatalog } from './built-in/catalog';
import { runMobileGuidanceDeviceAction } from './device-tests/device-actions';
import type { GuidanceScope } from './sessions/scope';
import type { GuidanceStorage } from './sessions/stored-progress';
import { useGuidedHelp } from './sessions/use-guided-help';

/** Stands for the device's id until that is known. The service is not asked under it. */
const UNPRIMED = 'unprimed';

const storage: GuidanceStorage = {
  get: (key) => device.storage.getItem(key),
  set: (key, text) => device.storage.setItem(key, text),
};

export function useGuidanceLocale(): Language {
  // Draws again when the language changes.
  useTranslation();
  return activeLanguage();
}

/**
 * Starts from the id already at hand, if any, and draws again once the asynchronous lookup
 * answers. A failed lookup leaves the state as it was.
 */
function useInstallDeviceId(): string | null {
  const [id, setId] = useState(peekInstallDeviceId);
  useEffect(() => {
    // Without an id the guides still work, as they do offline.
    getInstallDeviceId().then(setId, () => undefined);
  }, []);
  return id;
}

/** Guided help for whoever is signed in at this register. Each screen has its own. */
export function useMobileGuidance() {
  const { tenantSlug, profileId, profileRole, storeId, businessType } = useAuthStore((account) => account);
  const cashier = useActiveCashierSession();
  const selectedStationId = useWorkspaceStore((workspace) => workspace.selectedStationId);
  const isConnected = useConnectivityStore((state) => state.networkConnected && state.serverReachable);
  const installId = useInstallDeviceId();
  const locale = useGuidanceLocale();

  // Cashiers who share a profile stay apart: profile 12 gives "12:3" for cashier 3 and
  // "12:profile" when no cashier is active.
  const userId = `${profileId ?? 0}:${cashier.cashierId ?? 'profile'}`;
  const stationId = cashier.stationId ?? selectedStationId;
  // `||` rather than `??`, so that an empty id also falls through to the next source.
  const deviceId = cashier.deviceId || installId || UNPRIMED;
  // Memoised so that the scope stays the same object between draws while these five values are
  // unchanged.
  const scope = useMemo<GuidanceScope>(
    () => ({
      tenant: `${apiRuntimeConfig.baseUrl}:${getActiveOfflineRuntimeScope().key}:${tenantSlug || 'unknown'}`,
      userId,
      storeId,
      stationId,
      deviceId,
      runtime: 'android',
      channel: 'mobile',
    }),
    [tenantSlug, userId, storeId, stationId, deviceId],
  );
  // A working connection isn't enough: under the placeholder id this stays false.
  const online = isConnected && deviceId !== UNPRIMED;
  const runDeviceAction = (action: GuidanceAction) => runMobileGuidanceDeviceAction(action, scope, undefined, locale);

  return {
    ...useGuidedHelp({
      api: brivelApi.guidance,
      storage,
      scope,
      online,
      bundledCatalog: bundledGuidanceCatalog,
      runDeviceAction,
    }),
    scope,
    online,
    businessType: businessType || 'unknown',
    runDeviceAction,
    roleAllowsAi: canUseGuidedAi(profileRole) || canUseGuidedAi(cashier.cashierRole),
  };
}

export type MobileGuidance = ReturnType<typeof useMobileGuidance>;
