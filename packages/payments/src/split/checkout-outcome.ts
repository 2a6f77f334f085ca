export type SquareCheckoutOutcome = 'completed' | 'stopped' | 'failed' | 'unresolved';

type Status = string | null | undefined;

const OUTCOMES = new Map<string, SquareCheckoutOutcome>([
  ['COMPLETED', 'completed'],
  ['CANCELED', 'stopped'],
  ['CANCELLED', 'stopped'],
  ['FAILED', 'failed'],
  ['DECLINED', 'failed'],
]);

export const squareCheckoutOutcome = (status: Status): SquareCheckoutOutcome =>
  OUTCOMES.get((status ?? '').trim().toUpperCase()) ?? 'unresolved';

/** A declined card is not enough: the terminal goes on asking for another until its checkout is stopped. */
export const squareCheckoutAllowsRetry = (status: Status): boolean => squareCheckoutOutcome(status) === 'stopped';

/** No caller in the app. */
export const squareCheckoutNeedsFailureRecovery = (status: Status): boolean =>
  ['failed', 'stopped'].includes(squareCheckoutOutcome(status));

export class SquareTerminalPaymentError extends Error {
  override readonly name = 'SquareTerminalPaymentError';
  /** The checkout was stopped, and nothing was paid. False means that the outcome is not confirmed. */
  readonly retryAllowed: boolean;

  constructor(message: string, retryAllowed: boolean) {
    super(message);
    this.retryAllowed = retryAllowed;
  }
}
