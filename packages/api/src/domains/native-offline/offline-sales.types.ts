import type { CannabisSaleMode, CashierCheckoutPayload } from '@brivel/records';
import type { Id } from '../../paths';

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

/** The order of an offline sale, without its credentials. */
export type OfflineSalePayload = Omit<
  CashierCheckoutPayload,
  'saleAuthorizationToken' | 'discountAuthorizationToken' | 'managerOverrideToken'
> & { readonly currencyCode: string };

/** What the service needs to judge a cash sale after the fact. */
export interface NativeCashEvidence {
  readonly currencyCode: string;
  readonly captureMode: 'OFFLINE_DEFERRED';
  readonly schemaVersion: 1;
  readonly saleMode: CannabisSaleMode;
  readonly customerId: number | null;
  readonly customer: object | null;
  readonly medicalCardId: string | null;
  /** Null unless the sale is medical; absent when the card's expiry can't be read. */
  readonly medicalCardExpiresAt?: string | null;
  readonly medicalUnits: number;
  readonly balanceAuthoritative: false;
  readonly cachedRemainingUnits: number | null;
  readonly cachedUsedUnits: number | null;
  readonly balanceCheckedAt: number | null;
  /** Dollars. */
  readonly tipAmount: number;
  readonly receiptSnapshot: Omit<OfflineSalePayload, 'currencyCode'>;
}

/** The authorization and the fee terms under which a card was taken. */
export interface NativeCardEvidence {
  readonly episode: OfflineEpisode;
  readonly grantId: Id;
  readonly deviceId: string;
  readonly stationId: number | null;
  readonly businessType: 'restaurant';
  readonly currencyCode: string;
  readonly processingFeeCents: number;
  readonly applicationFeeCents: number;
  readonly feePolicyVersion: Id;
  readonly policySnapshotId: Id | null;
}

interface OfflineSale {
  readonly clientSaleId: string;
  readonly capturedAt: number;
  readonly amountCents: number;
  /** Fixed when the sale is captured, so that every upload of it is the same request. */
  readonly idempotencyKey: string;
  readonly payload: OfflineSalePayload;
}

export interface NativeCashSale extends OfflineSeller, OfflineSale {
  readonly activationId: string;
  readonly grantId: Id;
  readonly cashTenderedCents: number;
  readonly changeDueCents: number;
  readonly evidence: NativeCashEvidence;
}

export interface NativeCashReceipt {
  readonly clientSaleId: string;
  /** "CASH_RECORDED" once the service holds the cash. */
  readonly financialStatus: string;
  /** A higher one replaces a stored receipt. */
  readonly revision: number;
  /** "PENDING", "SUBMITTING", "UNKNOWN", "REJECTED" and "REVIEW_REQUIRED" may still change; any other is final. */
  readonly complianceStatus: string;
  readonly lastErrorCode?: string | null;
  readonly orderId?: number | null;
}

export interface NativeCardSaleRecord extends OfflineEpisode, OfflineSale {
  readonly stripePaymentIntentId: string;
  readonly paymentCorrelationId: string;
  readonly evidence: NativeCardEvidence;
  readonly currencyCode: string;
  readonly processingFeeCents: number;
}

export interface NativeCardReceipt {
  /** "CARD_RECORDED" once the service holds the payment. */
  readonly financialStatus: string;
  readonly orderId?: number | null;
  readonly lastErrorCode?: string | null;
}
