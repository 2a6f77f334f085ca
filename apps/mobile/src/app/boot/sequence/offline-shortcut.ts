import { authStore, connectivityStore, createLatest, createStore, workspaceStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { preparedOfflineOperator } from '@brivel/offline';

function identityKey(): string {
  const { tenantSlug, loginIdentity, storeId } = authStore.getState();
  return JSON.stringify([tenantSlug, loginIdentity, storeId]);
}

/**
 * Without a connection no step can be checked, so a register that was prepared online goes straight to selling. Inside
 * the web register's host it stays there when the connection returns.
 */
export function createOfflineShortcut(recoverySurface: boolean) {
  const store = createStore({ isOn: false });
  const lookups = createLatest();
  let preparedFor: string | null = null;
  let inputs = '';

  const publish = () => store.setState({ isOn: preparedFor === identityKey() });

  async function lookUp(isCurrent: () => boolean): Promise<void> {
    // A device that can't tell takes the ordinary steps, like one that was never prepared.
    const operator = await preparedOfflineOperator().catch(() => null);
    if (!operator || !isCurrent()) return;
    workspaceStore.setState({
      selectedStationId: operator.stationId ?? null,
      selectedDrawerId: operator.drawerId,
      isWorkspaceReady: true,
    });
    preparedFor = identityKey();
    publish();
  }

  function follow(): void {
    const { isAuthenticated } = authStore.getState();
    const connected = connectivityStore.isConnected();
    const now = JSON.stringify([isAuthenticated, connected, identityKey()]);
    if (now === inputs) return;
    inputs = now;

    const isCurrent = lookups.begin();
    if (!isAuthenticated || (connected && !recoverySurface)) preparedFor = null;
    else if (!connected) void lookUp(isCurrent);
    publish();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    start(): Stop {
      const subscriptions = [authStore.subscribe(follow), connectivityStore.subscribe(follow)];
      inputs = '';
      follow();
      return () => {
        lookups.cancel();
        for (const stop of subscriptions) stop();
      };
    },
  };
}
