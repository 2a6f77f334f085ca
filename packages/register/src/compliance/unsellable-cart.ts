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
 * Says why the cart can't be sold to the guest who has just been put on its ticket. A change of the cart is refused with
 * its reason; a change of the guest is not, and would only leave Charge grey.
 */
export function tellOfUnsellableCart(
  { reactor, getState }: RegisterCore,
  getCompliance: () => RestaurantPosCannabisCompliance | null,
): void {
  function obstacle(): string | null {
    const { isFocused, ticket } = getState();
    const compliance = isFocused && ticket.selectedGuest ? getCompliance() : null;
    if (!compliance || compliance.checkoutAllowed) return null;
    const violation = cannabisCartChangeBlockingViolation(compliance.local);
    return violation && !OPEN_QUESTIONS.has(violation.code) ? violation.message : null;
  }

  reactor.react(
    () => [obstacle()],
    (run, [text]) => {
      if (text !== null) run.after(SETTLED_MS, () => toastMessage.warningToastWith10Seconds(text));
    },
  );
}
