/*
 * Ties a catalog view flow to a component: the effect starts it, and the function that `start`
 * returns closes it.
 */
import { useStore } from '@brivel/core';
import { useEffect, useMemo } from 'react';
import { type CannabisCatalogView, createCatalogViewFlow } from './catalog-view-flow';
import type { CatalogViewStorage } from './stored-view';
import type { CatalogViewApi } from './view-settings';

export function useCannabisCatalogView(
  api: CatalogViewApi,
  tenant: string | null | undefined,
  employeeId: number | null | undefined,
  enabled = true,
  loginScope = '',
  storage?: CatalogViewStorage,
): CannabisCatalogView {
  // `api` and `storage` are compared by reference, so new objects on each render would restart the
  // flow each time.
  const flow = useMemo(
    () => createCatalogViewFlow({ api, tenant, employeeId, enabled, loginScope, storage }),
    [api, tenant, employeeId, enabled, loginScope, storage],
  );
  useEffect(() => flow.start(), [flow]);
  return useStore(flow, (view) => view);
}
