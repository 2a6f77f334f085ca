import { staffRole, type UserRecord } from '@brivel/api';
import { isPositiveId } from '@brivel/core/values';
import { type Approval, fullName, isWholePin, type RecoveryState, type RecoveryUser } from './gate-state';

const MANAGER_ROLES = new Set(['OWNER', 'ADMIN', 'ADMINISTRATOR', 'SUPER_ADMIN', 'MANAGER', 'STORE_MANAGER']);

/** Who may vouch for a change of PIN. */
export function isManager({ role }: RecoveryUser): boolean {
  const name = role.trim().toUpperCase();
  return MANAGER_ROLES.has(name.replace(/^ROLE_/, '').replace(/[\s-]+/g, '_'));
}

export const recoveryName = (user: RecoveryUser): string => fullName(user) || `Employee #${user.id}`;

export function recoveryUsersOf(users: readonly UserRecord[]): RecoveryUser[] {
  return users
    .filter(({ id }) => isPositiveId(id))
    .map((user) => ({
      id: user.id,
      firstName: user.employeeName || user.firstName,
      lastName: user.employeeName ? null : user.lastName,
      role: staffRole(user) || 'Employee',
    }));
}

const isConfirmed = ({ newPin, confirmation }: Approval) => isWholePin(newPin) && newPin === confirmation;

const hasCredential = ({ managerMode, credential }: Approval) =>
  managerMode === 'pin' ? isWholePin(credential) : credential !== '';

export const isApprovalFilledIn = (approval: Approval): boolean =>
  approval.managerId !== null && isConfirmed(approval) && hasCredential(approval);

export function approvalProblem(state: RecoveryState): string | null {
  const manager = state.recoveryUsers.find(({ id }) => id === state.managerId);
  if (!manager || !isManager(manager)) return 'Choose the approving owner or manager.';
  if (!isConfirmed(state)) return 'Create and confirm the same six-digit PIN.';
  if (state.newPin === state.pendingChange?.pin) return 'Choose a different PIN from your shared PIN.';
  if (hasCredential(state)) return null;
  return state.managerMode === 'pin'
    ? 'Enter the approving manager’s unique six-digit PIN.'
    : 'Enter the approving manager’s account password.';
}
