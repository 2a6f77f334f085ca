import { brivelApi } from '@brivel/api';
import {
  connectivityStore,
  isLocalDemoActive,
  signInKey,
  subscribeToForeground,
  useAuthStore,
  useConnectivityStore,
} from '@brivel/core';
import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';

/**
 * Whether the store uses the time clock, and it can be reached. Until that is known it counts as off; a later read that
 * fails changes nothing.
 */
export function useEmployeeManagementFeature(storeId: number | null | undefined) {
  const signIn = useAuthStore(signInKey);
  const runs = useAuthStore(({ tenantSlug, token }) => Boolean(storeId && tenantSlug && token));
  const isInReach = useConnectivityStore(() => connectivityStore.isConnected() || isLocalDemoActive());
  const queryKey = ['mobile-employee-management-feature', signIn, storeId];
  const {
    data: feature,
    isError,
    isPending,
    refetch,
  } = useQuery({
    queryKey,
    queryFn: runs && storeId ? () => brivelApi.workforce.employeeManagementFeature(storeId) : skipToken,
    staleTime: 0,
    refetchInterval: 60_000,
    retry: false,
  });

  useEffect(() => {
    if (!runs) return undefined;
    // Joins a read that another caller has just begun.
    return subscribeToForeground(() => void refetch({ cancelRefetch: false }));
  }, [runs, refetch]);

  return {
    enabled: runs && isInReach && feature?.enabled === true,
    loading: runs && isPending,
    error: isError,
    feature,
    refresh: refetch,
    queryKey,
  };
}
