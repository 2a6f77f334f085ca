import { restoreProductionApiRuntime } from '../account/api-runtime';
import { authStore, SIGNED_OUT_ACCOUNT, type AuthProfile } from '../account/auth-store';
import {
  APP_VERSION_UNKNOWN_LABEL,
  BRIVEL_MOBILE_APP_VERSION,
  setMobileAppVersionMetadata,
} from '../device-state/app-version';
import { connectivityStore, INITIAL_CONNECTIVITY } from '../device-state/connectivity-store';
import { forgetInstallDeviceId } from '../device-state/install-id';
import { clearLocalDemoSession } from '../local-demo/local-demo-session';
import { productionOfflineRuntimeScope } from '../owner-scope/active-scope';
import { DEVICE_ENTRIES } from '../owner-scope/device-entries';
import { setActiveOfflineRuntimeScope } from '../owner-scope/scope-holder';
import { lockNativeRegister, setNativeRegisterInactivitySeconds, unlockNativeRegister } from '../register/access-lock';
import { resetActiveCashierSession } from '../register/cashier-session';
import { EMPTY_WORKSPACE, workspaceStore } from '../register/workspace-store';

/** Empties what the process holds in memory and leaves storage alone: use it before a test, or to play a restart. */
export function resetCoreState(): void {
  clearLocalDemoSession();
  restoreProductionApiRuntime();
  authStore.setState({ ...SIGNED_OUT_ACCOUNT, isHydrated: false });
  setActiveOfflineRuntimeScope(productionOfflineRuntimeScope());
  workspaceStore.setState(EMPTY_WORKSPACE);
  resetActiveCashierSession();
  connectivityStore.setState(INITIAL_CONNECTIVITY);
  forgetInstallDeviceId();
  setMobileAppVersionMetadata({ appVersion: BRIVEL_MOBILE_APP_VERSION, latestAppVersion: APP_VERSION_UNKNOWN_LABEL });
  // Only an unlock drops the operations that a test left running.
  unlockNativeRegister('', null);
  lockNativeRegister();
  setNativeRegisterInactivitySeconds(300);
}

/** Signs an owner in with a profile and a store, so that an owner's scope is active, and waits until that is stored. */
export async function signInForTest(account: Partial<AuthProfile & { token: string; tenant: string }> = {}) {
  const { token = 'test-token', tenant = 'acme', ...given } = account;
  const profile = { id: 12, name: 'Jo Owner', role: 'OWNER', storeId: 3, businessType: 'restaurant', ...given };
  await authStore.setAuth(token, tenant);
  authStore.setProfile(profile);
  await authStore.setStoreId(profile.storeId);
}

/** Whose entry of the device it is. Undefined when the list lacks it. */
export function ownerOfEntry(name: string): string | undefined {
  const owners = Object.entries<readonly string[]>(DEVICE_ENTRIES);
  return owners.find(([, lines]) => lines.some((line) => name.startsWith(line)))?.[0];
}
