import { authStore } from '../account/auth-store';
import { getActiveCashierSession } from '../register/cashier-session';
import { getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive } from './active-scope';
import { isDemoScope, type OfflineRuntimeScope } from './scope-holder';

/** Who and where, taken before asynchronous work starts and checked after each wait. */
export interface OfflineOwner {
  readonly scope: OfflineRuntimeScope;
  readonly ownerKey: string;
  /** False once the scope, the login, the cashier, the station or the drawer has changed. A renewed token is fine. */
  readonly isCurrent: () => boolean;
  /** Fails like a cancellation, with an error named "AbortError". */
  readonly assertCurrent: () => void;
}

function currentRegister(): string {
  const { cashierId, stationId, drawerId } = getActiveCashierSession();
  return JSON.stringify([cashierId, stationId, drawerId]);
}

export function captureOfflineOwner(): OfflineOwner {
  const scope = getActiveOfflineRuntimeScope();
  const { token, loginIdentity } = authStore.getState();
  const register = currentRegister();
  const wasSignedIn = Boolean(scope.ownerKey && token && loginIdentity);

  function isCurrent(): boolean {
    const sameLogin = isDemoScope(scope) || (wasSignedIn && authStore.getState().loginIdentity === loginIdentity);
    return sameLogin && isOfflineRuntimeScopeActive(scope) && currentRegister() === register;
  }

  return {
    scope,
    ownerKey: `${scope.ownerKey ?? scope.key}:register:${register}`,
    isCurrent,
    assertCurrent() {
      if (isCurrent()) return;
      throw Object.assign(new Error('The signed-in offline workspace changed.'), { name: 'AbortError' });
    },
  };
}
