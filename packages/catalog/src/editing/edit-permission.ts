import { isAdminRole } from '@brivel/core';

export interface CatalogEditorRoles {
  readonly profileRole?: string | null;
  readonly actingCashierRole?: string | null;
}

/** Whether the catalog may be changed from this device: either role is an owner's, an admin's or a manager's. */
export function canEditCatalog({ profileRole, actingCashierRole }: CatalogEditorRoles): boolean {
  return isAdminRole(profileRole) || isAdminRole(actingCashierRole);
}
