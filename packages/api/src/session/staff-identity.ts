import type { UserRecord } from '../domains';

export function staffName(user: UserRecord | null | undefined): string | null {
  if (!user) return null;
  return user.employeeName || `${user.firstName ?? ''} ${user.lastName ?? ''}`.trim() || null;
}

/** The service names a role in three ways. A `userRole` that is there decides, even when it is empty. */
export function staffRole(user: UserRecord | null | undefined): string | null {
  if (!user) return null;
  if (user.userRole == null) return user.role || null;
  return (typeof user.userRole === 'string' ? user.userRole : user.userRole.userRole) || null;
}
