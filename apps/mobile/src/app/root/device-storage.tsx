import { productionOfflineRuntimeScope, useAuthStore, useWorkspaceStore } from '@brivel/core';
import { OfflineDbProvider, useOfflineDbStatus } from '@brivel/offline';
import { Button, EmptyState, PosEntryShell, useTheme } from '@brivel/ui';
import { useMemo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { scopeOf, type Owner } from './owner-switch';

/** Holds the owner's database open. */
export function DeviceStorage({ owner, children }: { readonly owner: Owner; readonly children: ReactNode }) {
  // A demo's scope is a new record at every call, and another record would open the database again.
  const demoScope = useMemo(() => owner && scopeOf(owner), [owner]);
  const accountScope = useAuthStore(productionOfflineRuntimeScope);
  return (
    <OfflineDbProvider scope={demoScope ?? accountScope} deferChildrenUntilReady={false}>
      <StorageGate>{children}</StorageGate>
    </OfflineDbProvider>
  );
}

/** Only the register waits for the database. The steps before it stay as they are while a late profile opens another. */
function StorageGate({ children }: { readonly children: ReactNode }) {
  const { ready, status } = useOfflineDbStatus();
  const isRegisterOpen = useWorkspaceStore((workspace) => workspace.isWorkspaceReady);
  if (status === 'failed') return <StorageFailure />;
  return isRegisterOpen && !ready ? <PosEntryShell phase="preparing-offline" /> : children;
}

function StorageFailure() {
  const { retry } = useOfflineDbStatus();
  return (
    <View role="alert" style={[styles.fill, { backgroundColor: useTheme().bg }]}>
      <EmptyState
        icon="warning"
        tone="danger"
        title="Device storage needs attention"
        message="Brivel could not verify saved orders and payments on this device. Sales are paused to protect pending work. Keep the app installed and its data intact."
      >
        <Button label="Retry device preparation" onPress={retry} />
      </EmptyState>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
