import type { CardRecognition } from '@brivel/records';
import type { TerminalMode } from '../checkout/checkout.types';
import type { StripePaymentIssue } from '../issues';

/** One card to be taken on a reader, or by Tap to Pay. */
export interface ReaderCharge {
  readonly mode: TerminalMode;
  readonly totalCents: number;
  /** How much of it is tip. */
  readonly tipCents?: number;
  /** The amount is the caller's own, such as a part of what the order owes, or a fee on top. */
  readonly chargesOwnAmount?: boolean;
  /** How many card payments the order lists already. Only the hosted page's charges need it. */
  readonly earlierCards?: number;
  /** Negative for a sale that is kept in the device's card ledger. */
  readonly orderId?: number | null;
  readonly storeId?: number | null;
  /** Of a PaymentIntent to resume. Without one the reader makes its own. */
  readonly clientSecret?: string | null;
  /** "USD" by default. */
  readonly currency?: string;
  /** The payment must not be stored offline, as for a delivery. */
  readonly requireOnline?: boolean;
  /** The card ledger's intent that this payment fulfils. */
  readonly nativeOfflineIntentId?: string | null;
  readonly nativeOfflineCorrelationId?: string | null;
  readonly locationId?: string | null;
  /** Reads the name of the hosted page's station. Without one the device's own station has its say. */
  readonly readPageStation?: () => Promise<string | null>;
  readonly platformFeeCents?: number | null;
  /** What Tap to Pay shows the customer. */
  readonly merchantDisplayName?: string;
}

export interface CardReaderInputs extends ReaderCharge {
  readonly autoStart?: boolean;
  readonly recognition?: CardRecognition | null;
  /**
   * Records the payment, or answers false to leave that to the queue, or "told" when the hosted page is to do it. When it
   * fails, the cashier is offered to call it again with the same id.
   */
  readonly onSuccess: (paymentIntentId: string, storedOffline: boolean) => unknown;
  readonly onDecline?: (issue: StripePaymentIssue) => void;
  readonly onError?: (issue: StripePaymentIssue) => void;
  readonly onClose: () => void;
}

export type CardReaderPhase = 'preflight' | 'discovering' | 'connecting' | 'processing' | 'success' | 'declined';

export interface ApprovedReaderPayment {
  /** The correlation id of a payment that was stored offline before it had an id. */
  readonly paymentIntentId: string;
  readonly storedOffline: boolean;
}

/** What the steps of a payment have of the sheet that runs them. */
export interface ReaderRun {
  readonly charge: ReaderCharge;
  /** False once the sheet is closed or somebody else stands at the register. */
  readonly isWanted: () => boolean;
  /** Ends a run that is no longer wanted, with a failure that nobody is shown. */
  readonly assertWanted: () => void;
  readonly show: (phase: CardReaderPhase, statusMessage: string) => void;
}
