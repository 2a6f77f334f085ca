import type { CashierCheckoutPayload } from '@brivel/records';
import type { HeaderRecord } from '../../client';

/** An order to be saved or paid. A kept one is sent again as it was stored. */
export type OrderBody = Partial<CashierCheckoutPayload>;

export interface OrderSaveOptions {
  readonly idempotencyKey?: string;
  readonly mayRetry?: () => Promise<boolean>;
  readonly extraHeaders?: HeaderRecord;
}

type CashPaymentType = 'cash' | 'DEBIT_READER';

/** In dollars. The service reads the tip and the change under two names each. */
export interface CashTenderPaymentModel {
  /** What was handed over. Undefined in a payment that was kept offline, which has `cashTendered` instead. */
  readonly amount: number | undefined;
  readonly totalAmount?: number;
  readonly paymentType?: CashPaymentType;
  readonly tips?: number;
  readonly tipAmount?: number;
  readonly tipSource?: CashPaymentType;
  readonly tax?: number;
  readonly exciseTax?: number;
  readonly processingFee?: number;
  readonly cashTendered?: number;
  readonly tenderedAmount?: number;
  readonly change?: number;
  readonly changes?: number;
  readonly cashierId?: number;
  readonly cashierName?: string;
}

/** In dollars. */
export interface CardPaymentModel {
  readonly amount: number;
  readonly paymentType?: 'card' | 'Mock Card Reader' | 'Mock Manual Card';
  readonly tipAmount?: number;
  readonly tipSource?: 'card';
  /** The register records no card fee of its own. */
  readonly processingFee?: 0;
  readonly paymentIntentId?: string;
  readonly stripePaymentIntentId?: string;

  // Recorded after its sale.
  readonly currency?: string;
  readonly offlineReconciled?: true;
  readonly metadata?: object;

  // In test mode.
  readonly provider?: 'TEST_MODE';
  readonly providerStatus?: 'succeeded';
  readonly paymentMethodType?: string;
  readonly providerMetadata?: string;
}
