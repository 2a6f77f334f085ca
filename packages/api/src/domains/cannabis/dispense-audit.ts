import type { CannabisComplianceAttempt, CannabisComplianceStatus } from '@brivel/records';

/** Whether the regulator ever issued a ticket for the order, also one that has been voided since. */
export function hasDispenseTicket({ retailDispenseTicketId, attempts }: CannabisComplianceStatus): boolean {
  return Boolean(retailDispenseTicketId) || (attempts ?? []).some(isCompletedDispense);
}

/** The attempts with what the action log knows of each; actions that match no attempt follow them. */
export function mergeActionsIntoAttempts(
  attempts: readonly CannabisComplianceAttempt[],
  actions: readonly CannabisComplianceAttempt[],
): CannabisComplianceAttempt[] {
  const merged = [...attempts];
  for (const action of actions) {
    const index = action.id == null ? -1 : merged.findIndex(({ id }) => id === action.id);
    const attempt = merged[index];
    if (!attempt) {
      merged.push(action);
      continue;
    }
    merged[index] = {
      ...attempt,
      ...action,
      requestPayload: action.requestPayload ?? attempt.requestPayload,
      responsePayload: action.responsePayload ?? attempt.responsePayload,
    };
  }
  return merged;
}

function isCompletedDispense({ operation, status, retailDispenseTicketId }: CannabisComplianceAttempt): boolean {
  return (
    operation?.toUpperCase() === 'DISPENSE' && status?.toUpperCase() === 'COMPLETE' && Boolean(retailDispenseTicketId)
  );
}
