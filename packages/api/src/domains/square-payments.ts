import { asRecord, numberOr, textOf } from '@brivel/core/values';

export interface SquareStatus {
  readonly ready: boolean;
  readonly takesMobileInPerson: boolean;
  readonly environment: string;
  /** Why the store isn't ready. */
  readonly message: string | null;
}

export function readSquareStatus(reply: unknown): SquareStatus {
  const { ready, capabilities, environment, message } = asRecord(reply);
  return {
    ready: Boolean(ready),
    takesMobileInPerson: asRecord(capabilities).mobileInPerson === true,
    environment: textOf(environment),
    message: textOf(message) || null,
  };
}

export interface SquarePaymentAttemptRequest {
  readonly orderId: number;
  readonly stationId: number;
  readonly channel: 'MOBILE_IN_PERSON';
  /** Without the tip. */
  readonly amountCents: number;
  readonly tipCents: number;
  readonly currency: string;
  readonly feeQuoteId: string | number | null;
}

export interface SquarePaymentAttempt {
  readonly paymentAttemptId: string;
  readonly referenceId: string;
  readonly applicationFeeCents: number;
}

export function readSquarePaymentAttempt(reply: unknown): SquarePaymentAttempt {
  const { paymentAttemptId, referenceId, applicationFeeCents } = asRecord(reply);
  return {
    paymentAttemptId: textOf(paymentAttemptId),
    referenceId: textOf(referenceId),
    applicationFeeCents: numberOr(applicationFeeCents, 0),
  };
}
