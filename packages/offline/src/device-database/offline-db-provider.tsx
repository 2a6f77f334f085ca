import { type OfflineRuntimeScope, productionOfflineRuntimeScope, useStore } from '@brivel/core';
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { createDeviceDatabase, type DeviceDatabaseState, OPENING } from './device-database';

interface OfflineDbValue extends DeviceDatabaseState {
  readonly retry: () => void;
}

export const OfflineDbContext = createContext<OfflineDbValue>({ ...OPENING, retry: () => undefined });

export interface OfflineDbProviderProps {
  /** Keep the record identical between renders: another one opens the database again. */
  readonly scope?: OfflineRuntimeScope;
  readonly fallback?: ReactNode;
  readonly failureFallback?: ReactNode;
  readonly deferChildrenUntilReady?: boolean;
  readonly children?: ReactNode;
}

/** Holds the scope's database open for the views below it. */
export function OfflineDbProvider({
  scope = productionOfflineRuntimeScope(),
  fallback = null,
  failureFallback = fallback,
  deferChildrenUntilReady = true,
  children,
}: OfflineDbProviderProps) {
  const database = useMemo(() => createDeviceDatabase(scope), [scope]);
  useEffect(() => {
    void database.open();
    return database.close;
  }, [database]);

  const state = useStore(database, (whole) => whole);
  const value = useMemo(() => ({ ...state, retry: () => void database.open() }), [state, database]);
  const cover = state.status === 'failed' ? failureFallback : fallback;

  return (
    <OfflineDbContext.Provider value={value}>
      {deferChildrenUntilReady && !state.ready ? cover : children}
    </OfflineDbContext.Provider>
  );
}

/** No caller in the app. */
export const useOfflineDb = () => useContext(OfflineDbContext).db;
export const useOutboxProcessor = () => useContext(OfflineDbContext).processor;
export const useOutboxReady = () => useContext(OfflineDbContext).ready;
export const useOfflineDbStatus = (): Pick<OfflineDbValue, 'ready' | 'status' | 'retry'> =>
  useContext(OfflineDbContext);
