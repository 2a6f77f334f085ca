import { authStore, getActiveCashierSession, isAdminOrManagerRole, type ActiveCashierSession } from '@brivel/core';
import { isPositiveId, trimmedText } from '@brivel/core/values';
import type { PrintTemplateScope } from '../templates/template.types';
import { assertScope } from './print-cache';

type Cashier = Pick<ActiveCashierSession, 'cashierId' | 'cashierRole'>;
type Role = string | null | undefined;

export function verifiedNativeCashierRole(
  { cashierId, cashierRole }: Cashier,
  expectedId?: number | null,
): string | null {
  return isPositiveId(cashierId) && cashierId === (expectedId ?? cashierId) ? trimmedText(cashierRole) || null : null;
}

/** Whoever stands at the register counts, even on a device that an owner signed in. */
export function nativePrintManagementRole(profileRole: Role, session: Cashier): string | null {
  return isPositiveId(session.cashierId) ? verifiedNativeCashierRole(session) : profileRole || null;
}

export const canManageNativePrintTemplates = (profileRole: Role, session: Cashier): boolean =>
  isAdminOrManagerRole(nativePrintManagementRole(profileRole, session));

/** Throws unless a manager acts. The answer throws in turn once that person or the scope is another. */
export function holdManager(scope: PrintTemplateScope): () => void {
  function identity(): string {
    const { cashierId, cashierRole } = getActiveCashierSession();
    return JSON.stringify([authStore.getState().profileRole, cashierId, cashierRole]);
  }
  const first = identity();
  function guard(): void {
    assertScope(scope);
    if (
      identity() !== first ||
      !canManageNativePrintTemplates(authStore.getState().profileRole, getActiveCashierSession())
    ) {
      throw new Error('An active manager, owner, or admin must review this printing change.');
    }
  }
  guard();
  return guard;
}
