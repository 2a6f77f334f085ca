import { toastMessage } from '@brivel/ui/messages';

interface Evaluation {
  readonly violations: readonly { readonly code: string; readonly message: string }[];
}

const edibleViolation = ({ violations }: Evaluation) =>
  violations.find(({ code }) => code === 'ADULT_EDIBLE_LIMIT_EXCEEDED');

/** This limit refuses no cart change but blocks the checkout, so the cashier is told once, when it is crossed. */
export function notifyAdultEdibleLimitTransition(previous: Evaluation, next: Evaluation): void {
  const message = edibleViolation(next)?.message;
  if (message && !edibleViolation(previous)) toastMessage.errorToastWith15Seconds(`Checkout blocked. ${message}`);
}
