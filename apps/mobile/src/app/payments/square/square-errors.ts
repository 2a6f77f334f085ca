/*
 * Puts Square's failures and payment statuses into the few forms that the checkout flow acts on:
 * an Error with readable text and a code, and one of four outcomes.
 */
import { asRecord } from '@brivel/core/values';

export const SQUARE_DISABLED_MESSAGE = 'Square reader payments are not available in this version of Brivel.';

/**
 * Codes with wording of their own. For others the message of the thrown Error is kept.
 */
const MESSAGES = new Map([
  ['SDK_DISABLED', SQUARE_DISABLED_MESSAGE],
  ['AUTHENTICATION_ERROR', 'Square authorization expired. Reconnect Square and try again.'],
  ['NOT_AUTHORIZED', 'This device is not authorized for Square payments.'],
  ['CARD_DECLINED', 'The card was declined. Ask for another payment method.'],
]);

/** The failure in words for the cashier. Its code is empty where it had none. */
export function squareFriendlyError(error: unknown): Error & { readonly code: string } {
  const given = asRecord(error);
  // The first string wins, so code goes before errorCode: { errorCode: 'CARD_DECLINED' } gives
  // "CARD_DECLINED".
  const code = [given.code, given.errorCode].find((value) => typeof value === 'string') ?? '';
  const ownMessage = error instanceof Error ? error.message : 'Square could not complete this action.';
  return Object.assign(new Error(MESSAGES.get(code) ?? ownMessage), { code });
}

/**
 * A status not listed here becomes an error, so an unfamiliar one can't count as paid.
 */
export function squareVerificationDisposition(status: string): 'complete' | 'pending' | 'declined' | 'error' {
  if (status === 'COMPLETED') return 'complete';
  if (status === 'PENDING_UPLOAD' || status === 'PROCESSING') return 'pending';
  return ['DECLINED', 'FAILED', 'CANCELED'].includes(status) ? 'declined' : 'error';
}
