import type { SquarePaymentAttempt } from '@brivel/api';
import type {
  BootstrapSnapshot,
  CardRecognition,
  CashierCheckoutPayload,
  PaymentCapability,
  RestaurantPosTicket,
} from '@brivel/records';
import type { MobileTicketDraft } from '../ticket';

export type TerminalMode = 'card_present' | 'tap_to_pay';
export type CardPaymentMode = TerminalMode | 'manual_card';

export interface CheckoutRequest {
  readonly bootstrap: BootstrapSnapshot;
  readonly ticket: RestaurantPosTicket;
}

export interface CheckoutResult {
  readonly orderId: number;
  /** Null for saves and cash. */
  readonly paymentIntentId: string | null;
  /** "payment_ready" is a reader's payment, handed to the service. */
  readonly status: 'saved' | 'paid' | 'payment_ready';
  readonly message: string;
}

export interface PreparedCardBasis {
  readonly payload: CashierCheckoutPayload;
  readonly draft: MobileTicketDraft;
  readonly paymentCapability: PaymentCapability;
}

export interface PreparedConnectionToken extends PreparedCardBasis {
  readonly connectionToken: string | null;
}

export interface PreparedCardOrder extends PreparedCardBasis {
  readonly orderId: number;
}

export interface PreparedManualCard extends PreparedCardOrder {
  readonly clientSecret: string;
  readonly publishableKey: string;
}

export interface PreparedStripeTerminal extends PreparedCardOrder {
  readonly provider: 'stripe';
  readonly clientSecret: string;
  readonly locationId: string;
  readonly recognition?: CardRecognition;
}

export const SQUARE_CURRENCIES = ['AUD', 'CAD', 'EUR', 'GBP', 'JPY', 'USD'] as const;

export interface PreparedSquareTerminal extends PreparedCardOrder, SquarePaymentAttempt {
  readonly provider: 'square';
  readonly clientSecret: '';
  readonly squareEnvironment: string;
  readonly tipCents: number;
  /** Fees included; null when the quote names none. */
  readonly customerChargeTotalCents: number | null;
  readonly currency: (typeof SQUARE_CURRENCIES)[number];
}

export type PreparedCardCheckout =
  | PreparedConnectionToken
  | PreparedManualCard
  | PreparedStripeTerminal
  | PreparedSquareTerminal;
