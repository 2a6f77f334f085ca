/*
 * Tells which catalog the register is showing and whether those at the register may edit it. A
 * load takes a `CatalogPlace` when it begins and has `isAtPlace` compare it after its waits, each
 * time with a place derived afresh from the session and the snapshot.
 */
import { mobilePlatformAdapter } from '@brivel/api';
import { canEditCatalog } from '@brivel/catalog';
import { authStore, getActiveCashierSession } from '@brivel/core';
import type { BootstrapSnapshot } from '@brivel/records';
import type { Cell } from '../cell';
import { menuIdOf, storeIdOf } from '../state/store-facts';

/** Whose catalog it is. */
export interface CatalogPlace {
  readonly tenantName: string;
  readonly storeId: number;
  readonly menuId: number;
}

type SnapshotRef = Readonly<Cell<BootstrapSnapshot | null>>;

/** Null without a store or a menu. */
export function catalogPlace({ current: snapshot }: SnapshotRef): CatalogPlace | null {
  const storeId = storeIdOf(snapshot);
  const menuId = menuIdOf(snapshot);
  if (storeId === null || menuId === null) return null;
  return { tenantName: mobilePlatformAdapter.getSession().tenantName ?? '', storeId, menuId };
}

export function isAtPlace(snapshotRef: SnapshotRef, { tenantName, storeId, menuId }: CatalogPlace): boolean {
  const here = catalogPlace(snapshotRef);
  // When no place can be made, `here` is null and the first comparison fails, so the ids are read
  // only from a place that exists.
  return here?.tenantName === tenantName && here.storeId === storeId && here.menuId === menuId;
}

export function mayEditCatalog(): boolean {
  const { profileRole } = authStore.getState();
  return canEditCatalog({ profileRole, actingCashierRole: getActiveCashierSession().cashierRole });
}
