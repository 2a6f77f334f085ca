import {
  activateDemoApiRuntime,
  authStore,
  clearLocalDemoSession,
  installLocalDemoSession,
  isLocalDemoActive,
  resetActiveCashierSession,
  restoreProductionApiRuntime,
  setActiveCashierSession,
  workspaceStore,
} from '@brivel/core';
import { quiesceLocalDemoNetwork } from '../network/boundary';
import type { MobileDemoSession } from './mobile-demo-session';

const CASHIER_NAME = 'Demo Cashier';
const STATION_NAME = 'Demo Register';
const DRAWER_NAME = 'Demo Drawer';

/** Fills the account, the workspace and the cashier session with the demo's identity, in memory only. */
export function activateDemoSession({ auth, workspace, businessType }: MobileDemoSession): void {
  const { storeId, cashierId, stationId, drawerId, cashierRole: role = 'ADMIN' } = workspace;
  const profile = { profileId: cashierId, profileName: CASHIER_NAME, profileRole: role };

  resetActiveCashierSession();
  authStore.setState({
    ...profile,
    token: auth.accessToken,
    tenantSlug: auth.tenantName,
    // Without one the token names the sign-in. An inherited one would pass cached replies and an unlock through a reset.
    loginIdentity: null,
    storeId,
    businessType,
    publicMobileSignup: false,
    isAuthenticated: true,
    isHydrated: true,
  });
  workspaceStore.setState({
    selectedCashierId: cashierId,
    selectedStationId: stationId,
    selectedDrawerId: drawerId,
    cashiers: [{ id: cashierId, label: CASHIER_NAME, meta: role }],
    stations: [{ id: stationId, label: STATION_NAME }],
    drawers: [{ id: drawerId, label: DRAWER_NAME }],
    isWorkspaceReady: true,
  });
  setActiveCashierSession({
    ...profile,
    cashierId,
    cashierName: CASHIER_NAME,
    cashierRole: role,
    drawerId,
    drawerName: DRAWER_NAME,
    stationId,
    stationName: STATION_NAME,
  });
}

/** Switches the process to the demo, also from a demo of the other kind. For the app's root, after it set the scope. */
export function activateDemoRuntimeSession(session: MobileDemoSession): void {
  if (session.runtime === 'local' && session.localSession) {
    quiesceLocalDemoNetwork();
    installLocalDemoSession(session.localSession);
    // The router answers the service's paths, which the demo service's address need not have.
    restoreProductionApiRuntime();
  } else {
    activateDemoApiRuntime();
    if (isLocalDemoActive()) clearLocalDemoSession();
  }
  activateDemoSession(session);
}
