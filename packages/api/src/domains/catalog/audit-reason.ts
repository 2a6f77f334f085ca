import { trimmedText } from '@brivel/core/values';

export const CATALOG_BULK_EDIT_DEFAULT_REASON = 'Catalog bulk edit';

const MAX_REASON_LENGTH = 160;

/** The reason for a change of price or stock as the audit log takes it, or null when it is blank or too long. */
export function auditReason(text: string): string | null {
  const reason = trimmedText(text);
  return reason && reason.length <= MAX_REASON_LENGTH ? reason : null;
}
