import type { SquareMobileSdkSession } from '@brivel/api';
import { SQUARE_DISABLED_MESSAGE } from './square-errors';

export interface SquareReader {
  readonly id: string | number;
  readonly name?: string | null;
  readonly status?: { readonly status?: string | null } | null;
  readonly batteryStatus?: { readonly percent?: number | null } | null;
  readonly isBlinkable?: boolean;
  readonly isForgettable?: boolean;
}

export interface SquarePaymentRequest {
  /** Without the tip. */
  readonly amountCents: number;
  readonly tipCents: number;
  readonly applicationFeeCents: number;
  readonly currency: string;
  readonly paymentAttemptId: string;
  readonly referenceId: string;
  readonly orderId: number;
  readonly allowOffline: boolean;
}

export interface SquarePaymentResult {
  /** Square keeps it on the device until it can be sent. */
  readonly offline: boolean;
  readonly squarePaymentId?: string | null;
  readonly offlinePaymentLocalId?: string | null;
}

/** Square's readers and Tap to Pay. A failure carries a `code` or an `errorCode`. */
export interface SquareMobilePaymentsService {
  authorize(session: SquareMobileSdkSession): Promise<void>;
  getReaders(): Promise<readonly SquareReader[]>;
  /** Answers the way to end the observation. */
  observeReaders(onChange: () => void): Promise<() => void>;
  pairReader(): Promise<void>;
  showSettings(): Promise<void>;
  showMockReader(): Promise<void>;
  hideMockReader(): Promise<void>;
  blinkReader(readerId: string): Promise<void>;
  forgetReader(readerId: string): Promise<void>;
  usesMagstripeReader(readers: readonly SquareReader[]): Promise<boolean>;
  takePayment(request: SquarePaymentRequest): Promise<SquarePaymentResult>;
  cancelPayment(): Promise<void>;
}

const disabled = () => Promise.reject(Object.assign(new Error(SQUARE_DISABLED_MESSAGE), { code: 'SDK_DISABLED' }));

/** This app is built without Square's SDK, and every operation says so. */
export const squareMobilePaymentsService: SquareMobilePaymentsService = {
  authorize: disabled,
  getReaders: disabled,
  observeReaders: disabled,
  pairReader: disabled,
  showSettings: disabled,
  showMockReader: disabled,
  hideMockReader: disabled,
  blinkReader: disabled,
  forgetReader: disabled,
  usesMagstripeReader: disabled,
  takePayment: disabled,
  cancelPayment: disabled,
};
