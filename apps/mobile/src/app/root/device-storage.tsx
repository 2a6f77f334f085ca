import { OfflineDbProvider, useOfflineDbStatus } from '@brivel/offline';
import { Button, EmptyState, PosEntryShell, useTheme } from '@brivel/ui';
import { useMemo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { scopeOf, type Owner } from './owner-switch';

/** Holds its children back until the owner's database is open. It is built anew for every owner. */
export function DeviceStorage({ owner, children }: { readonly owner: Owner; readonly children: ReactNode }) {
  // A demo's scope is a new record at every call, and another record would open the database again.
  const scope = useMemo(() => scopeOf(owner), [owner]);
  return (
    <OfflineDbProvider
      scope={scope}
      fallback={<PosEntryShell phase="preparing-offline" />}
      failureFallback={<StorageFailure />}
    >
      {children}
    </OfflineDbProvider>
  );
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
