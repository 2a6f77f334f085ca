import { isValidEmail } from '@brivel/core';

export type UsernameType = 'empty' | 'mobile' | 'email';

const MIN_ACCOUNT_LENGTH = 6;

export function getUsernameType(account: string): UsernameType {
  const text = account.trim();
  if (!text) return 'empty';
  return /^[0-9]+$/.test(text) ? 'mobile' : 'email';
}

export function isLandingUsernameValid(account: string, type: UsernameType): boolean {
  const text = account.trim();
  if (text.length < MIN_ACCOUNT_LENGTH) return false;
  if (type === 'mobile') return /^[0-9]{10}$/.test(text);
  return type === 'email' && isValidEmail(text);
}

/** What requests carry. The country code is never typed; it is added here. */
export function getAuthIdentifier(account: string, type: UsernameType): string {
  return type === 'mobile' ? `1${account.trim()}` : account.trim();
}

export interface TypedAccount {
  readonly type: UsernameType;
  readonly isValid: boolean;
  readonly identifier: string;
  /** Where a one-time code goes. */
  readonly channel: 'phone' | 'email';
}

export function describeAccount(account: string): TypedAccount {
  const type = getUsernameType(account);
  return {
    type,
    isValid: isLandingUsernameValid(account, type),
    identifier: getAuthIdentifier(account, type),
    channel: type === 'mobile' ? 'phone' : 'email',
  };
}
