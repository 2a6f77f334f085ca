import { cannabisCartChangeBlockingViolation, type CannabisViolationCode } from '@brivel/cannabis';
import { toastMessage } from '@brivel/ui/messages';
import type { RegisterCore } from '../register-core';
import type { RestaurantPosCannabisCompliance } from '../view-model/compliance.types';

/** A guest's profile arrives in parts, and the first may lack the date of birth. */
const SETTLED_MS = 1000;

/** The state is still being asked about the patient, and the limits beside the cart follow that. */
export const OPEN_QUESTIONS: ReadonlySet<CannabisViolationCode> = new Set([
  'MEDICAL_CARD_INVALID',
  'MEDICAL_BALANCE_UNAVAILABLE',
]);

/**
 * Says why the ticket's guest can't be sold its cart. A change of the cart is refused with its reason. A change of the
 * guest is not, nor is what the state refuses or can't be asked: they would only leave Charge grey.
 */
export function tellOfUnsellableCart(
  { reactor, getState }: RegisterCore,
  getCompliance: () => RestaurantPosCannabisCompliance | null,
): void {
  function obstacle(): string | null {
    const { isFocused, ticket, complianceNotice } = getState();
    const compliance = isFocused && ticket.selectedGuest ? getCompliance() : null;
    if (!compliance || compliance.checkoutAllowed) return null;
    const { local, quote, blockedMessage } = compliance;
    const violation = cannabisCartChangeBlockingViolation(local);
    if (violation && !OPEN_QUESTIONS.has(violation.code)) return violation.message;
    return complianceNotice ?? (quote && quote.status !== 'ALLOWED' ? blockedMessage : null);
  }

  // The state is asked anew whenever its refusal runs out, which may be every few seconds.
  let told: string | null = null;
  reactor.react(
    () => [getState().isFocused, getState().ticket.selectedGuest?.id, getState().ticket.cart],
    () => void (told = null),
  );
  reactor.react(
    () => [obstacle()],
    (run, [text]) => {
      if (text === null || text === told) return;
      run.after(SETTLED_MS, () => {
        told = text;
        toastMessage.warningToastWith10Seconds(text);
      });
    },
  );
}
