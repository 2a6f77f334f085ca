/*
 * Reads a compliance record and its attempts into the facts that the audit shows. The functions
 * keep no state and leave the record as it was. The search for a ticket relies on the newest-first
 * order made here.
 */
import { numberOr, parseJson, trimmedText } from '@brivel/core/values';
import type { CannabisComplianceAttempt, CannabisComplianceStatus } from '@brivel/records';

type Attempt = CannabisComplianceAttempt;

export const inWords = (status: string): string => status.replaceAll('_', ' ');

export const isDispense = (attempt: Attempt): boolean => trimmedText(attempt.operation).toUpperCase() === 'DISPENSE';

export function latestFirst({ attempts }: CannabisComplianceStatus): Attempt[] {
  // Sorting a copy leaves the caller's array in its order. An attempt without a usable id counts
  // as 0, behind the positive ids.
  return [...(attempts ?? [])].sort((a, b) => numberOr(b.id, 0) - numberOr(a.id, 0));
}

/** A voided sale's record has lost its ticket, which its dispense still names. */
export function ticketOf(compliance: CannabisComplianceStatus): number | null {
  const dispensed = latestFirst(compliance).find(
    (attempt) =>
      isDispense(attempt) &&
      trimmedText(attempt.status).toUpperCase() === 'COMPLETE' &&
      attempt.retailDispenseTicketId != null,
  );
  return compliance.retailDispenseTicketId ?? dispensed?.retailDispenseTicketId ?? null;
}

export function attemptTime({ completedAt, submittedAt }: Attempt): string {
  // An empty completion time also falls through to the submission time.
  const moment = completedAt || submittedAt;
  return moment ? new Date(moment).toLocaleString() : 'Awaiting submission';
}

/** JSON is indented, any other text stays as it is. Null when there is nothing. */
export function formatApiPayload(payload: unknown): string | null {
  if (typeof payload === 'object' && payload !== null) return JSON.stringify(payload, null, 2);
  const text = trimmedText(payload);
  // Text that holds JSON is printed afresh, so '{"a":1}' becomes three lines.
  const parsed = parseJson(text);
  return parsed === undefined ? text || null : JSON.stringify(parsed, null, 2);
}
