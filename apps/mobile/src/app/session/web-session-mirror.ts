import { sessionRepository } from '@brivel/api';
import {
  authStore,
  connectivityStore,
  createWriteChain,
  finishAll,
  forgetLeftRegister,
  isProductionOfflineRuntime,
  lockNativeRegister,
  setActiveCashierSession,
  workspaceStore,
} from '@brivel/core';
import type { WebSessionUpdate } from '@brivel/records';
import { clearMobileSession } from './sign-out';

/** Forgets cashier, station and drawer, at once and in storage. The account stays. */
export async function resetNativeRecoveryWorkspace(): Promise<void> {
  workspaceStore.setState({
    selectedCashierId: null,
    selectedStationId: null,
    selectedDrawerId: null,
    isWorkspaceReady: false,
  });
  setActiveCashierSession({
    cashierId: null,
    cashierName: null,
    cashierRole: null,
    stationId: null,
    stationName: null,
    drawerId: null,
    drawerName: null,
  });
  await finishAll([
    workspaceStore.clearWorkspace(),
    forgetLeftRegister(),
    sessionRepository.setActingCashier(null),
    sessionRepository.setSelectedStation(null),
    sessionRepository.setActiveDrawer(null),
  ]);
}

async function applyProfile(update: WebSessionUpdate): Promise<void> {
  const { profileId, profileName = null, profileRole = null, businessType, selectedStoreId } = update;
  if (businessType !== undefined) authStore.setBusinessType(businessType);
  if (selectedStoreId !== undefined) await authStore.setStoreId(selectedStoreId);
  if (!profileId || profileId <= 0) return;
  const storeId = selectedStoreId ?? null;
  authStore.setProfile({ id: profileId, name: profileName ?? '', role: profileRole ?? '', storeId, businessType });
  setActiveCashierSession({ profileId, profileName, profileRole });
}

/** Keeps the device signed in as whoever is signed in to the web register. Its steps never overlap. */
export function createWebSessionMirror() {
  const inTurn = createWriteChain();
  let mirroredLogin: string | null = null;

  async function mirror(update: WebSessionUpdate): Promise<void> {
    const tenant = update.tenantSlug.trim();
    const token = update.token.trim();
    if (!isProductionOfflineRuntime() || !tenant || !token) return;

    const { loginIdentity, profileId } = update;
    const held = authStore.getState();
    const isOtherPerson =
      held.tenantSlug !== tenant ||
      (!!loginIdentity && loginIdentity !== mirroredLogin) ||
      (profileId != null && held.profileId !== null && profileId !== held.profileId);
    if (loginIdentity) mirroredLogin = loginIdentity;

    // A page that names no sign-in leaves only the token to go by: a new one may be another person's.
    const preserveLogin = !isOtherPerson && (!!loginIdentity || held.token === token);
    await authStore.setAuth(token, tenant, { preserveLogin });
    await applyProfile(update);
  }

  return {
    mirrorWebSession: (update: WebSessionUpdate): Promise<void> => inTurn(() => mirror(update)),

    /** For the page's work, which is done as whoever the page has last named. A sign-out before that may take seconds. */
    webSessionMirrored: (): Promise<void> => inTurn(async () => undefined),

    clearMirroredWebSession: (): Promise<void> =>
      inTurn(async () => {
        if (!isProductionOfflineRuntime()) return;
        mirroredLogin = null;
        await clearMobileSession();
      }),

    /** Offline the workspace stays, since no other could be chosen. */
    prepareNativeRecoveryWorkspace: (): Promise<void> =>
      inTurn(async () => {
        lockNativeRegister();
        if (connectivityStore.isConnected()) await resetNativeRecoveryWorkspace();
      }),
  };
}

export const { mirrorWebSession, webSessionMirrored, clearMirroredWebSession, prepareNativeRecoveryWorkspace } =
  createWebSessionMirror();
