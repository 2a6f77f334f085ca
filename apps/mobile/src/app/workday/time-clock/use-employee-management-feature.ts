import { brivelApi } from '@brivel/api';
import { subscribeToForeground, useAuthStore } from '@brivel/core';
import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';

/** Whether the store uses the time clock. Until that is known, and after a failed read, it counts as off. */
export function useEmployeeManagementFeature(storeId: number | null | undefined) {
  const tenantSlug = useAuthStore((account) => account.tenantSlug);
  const token = useAuthStore((account) => account.token);
  const runs = Boolean(storeId && tenantSlug && token);
  const queryKey = ['mobile-employee-management-feature', tenantSlug, token, storeId];
  const { data, isError, isPending, refetch } = useQuery({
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

  const feature = isError ? undefined : data;
  return {
    enabled: runs && feature?.enabled === true,
    loading: runs && isPending,
    error: isError,
    feature,
    refresh: refetch,
    queryKey,
  };
}
