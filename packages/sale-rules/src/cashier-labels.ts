// No caller in the app.
import { textOf, trimmedText } from '@brivel/core/values';

// Over the years an order has named its cashier by id, by user name and by e-mail address.

export interface CashierProfile {
  id?: number | string | null;
  userName?: string | null;
  emailId?: string | null;
}

export function cashierIdMatchesProfile(stored: unknown, profile: CashierProfile | null | undefined): boolean {
  const reference = trimmedText(stored);
  if (!reference || !profile) return false;
  return (
    reference === textOf(profile.id) ||
    reference === trimmedText(profile.userName) ||
    reference.toLowerCase() === trimmedText(profile.emailId).toLowerCase()
  );
}

export function formatStoredCashierLabel(stored: unknown): string {
  const reference = trimmedText(stored);
  if (!reference) return 'Unknown';
  if (/^\d+$/.test(reference)) return `Cashier #${reference}`;
  if (reference.toLowerCase() === 'admin') return 'Administrator';
  return reference.includes('@') ? reference : reference.charAt(0).toUpperCase() + reference.slice(1);
}

export function initialFromDisplayName(displayName: string | null | undefined): string {
  const [initial = '?'] = trimmedText(displayName);
  return initial.toUpperCase();
}
