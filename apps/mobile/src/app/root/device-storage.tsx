import { productionOfflineRuntimeScope, useAuthStore, useWorkspaceStore } from '@brivel/core';
import { OfflineDbProvider, useOfflineDbStatus } from '@brivel/offline';
import { PosEntryShell } from '@brivel/ui';
import { useMemo, type ReactNode } from 'react';
import { NativeStorageBootFrame, useAndroidStartupFrame } from '../web-shell';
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

/**
 * The web register loads meanwhile, behind the start-up frame. Of the device's own screens only the register waits for
 * the database: the steps before it stay as they are while a late profile opens another.
 */
function StorageGate({ children }: { readonly children: ReactNode }) {
  const { ready, status } = useOfflineDbStatus();
  const isRegisterOpen = useWorkspaceStore((workspace) => workspace.isWorkspaceReady);
  if (useAndroidStartupFrame()) return <NativeStorageBootFrame>{children}</NativeStorageBootFrame>;
  if (status === 'failed') return <NativeStorageBootFrame />;
  return isRegisterOpen && !ready ? <PosEntryShell phase="preparing-offline" /> : children;
}
