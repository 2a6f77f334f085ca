import type { Id } from '../../paths';
import type { RequestBody } from '../support';

/** Who sells offline, and at which register. */
export interface OfflineSeller {
  readonly deviceId: string;
  readonly storeId: number;
  readonly cashierId: number;
  readonly stationId: number | null;
  /** In lower case. */
  readonly businessType: string;
}

export interface OfflineGrantRequest extends OfflineSeller {
  readonly pin: string;
}

export interface OfflineCardFeePolicy {
  readonly policyVersion: Id;
  readonly maxOfflineAmountCents: number;
  readonly applicationFeeRequired: boolean;
  readonly platformFeeBps: number;
  readonly smallOrderThresholdCents: number;
  readonly smallFixedCents: number;
  readonly largeFixedCents: number;
  readonly surchargeCents: number;
}

/** The service's leave for one operator to sell without a connection. */
export interface OfflineGrant {
  readonly grantId: Id;
  /** Goes back with every upload of this grant's sales. */
  readonly authorizationToken: string;
  readonly expiresAt: number;
  readonly currencyCode?: string | null;
  readonly offlineCardFeePolicy?: OfflineCardFeePolicy | null;
}

/** One stretch of selling offline, which the cashier has acknowledged. */
export interface OfflineEpisode extends OfflineSeller {
  readonly activationId: string;
  readonly grantId: Id;
  readonly acknowledgementVersion: number;
  readonly acknowledgedAt: number;
}

interface OfflineSale {
  readonly clientSaleId: string;
  readonly capturedAt: number;
  readonly amountCents: number;
  /** Fixed when the sale is captured, so that every upload of it is the same request. */
  readonly idempotencyKey: string;
  /** The order, without credentials. */
  readonly payload: RequestBody;
  readonly evidence: RequestBody;
}

export interface NativeCashSale extends OfflineSeller, OfflineSale {
  readonly activationId: string;
  readonly grantId: Id;
  readonly cashTenderedCents: number;
  readonly changeDueCents: number;
}

export interface NativeCashReceipt {
  readonly clientSaleId: string;
  /** "CASH_RECORDED" once the service holds the cash. */
  readonly financialStatus: string;
  /** A higher one replaces a stored receipt. */
  readonly revision: number;
  readonly complianceStatus: 'PENDING' | 'SUBMITTING' | 'UNKNOWN' | 'REJECTED' | 'REVIEW_REQUIRED' | 'ACCEPTED';
  readonly lastErrorCode?: string | null;
  readonly orderId?: number | null;
}

export interface NativeCardSaleRecord extends OfflineEpisode, OfflineSale {
  readonly stripePaymentIntentId: string;
  readonly paymentCorrelationId: string;
  readonly currencyCode: string;
  readonly processingFeeCents: number;
}

export interface NativeCardReceipt {
  /** "CARD_RECORDED" once the service holds the payment. */
  readonly financialStatus: string;
  readonly orderId?: number | null;
  readonly lastErrorCode?: string | null;
}
