import type { CannabisPurchaseEvaluation } from '@brivel/cannabis';
import type { CannabisSaleMode, PurchaseLimitQuote } from '@brivel/records';
import type { CannabisInventoryRouting } from '@brivel/regulator';

/** Whether a dispensary may sell the cart, and on whose word. */
export interface RestaurantPosCannabisCompliance {
  readonly mode: CannabisSaleMode;
  readonly providerLabel: string;
  /** This cart is sold under the gap fallback. Not the store's capability. */
  readonly gapSalesEnabled: boolean;
  readonly local: CannabisPurchaseEvaluation;
  readonly quote: PurchaseLimitQuote | null;
  readonly quotePending: boolean;
  /** The first reason not to sell. */
  readonly blockedMessage: string | null;
  readonly checkoutAllowed: boolean;
  readonly inventoryRouting: CannabisInventoryRouting;
  readonly routingNotice: string | null;
  readonly allCannabisLinesLocalOnly: boolean;
  /** Medical sales only. */
  readonly medicalVerification: {
    readonly current: boolean;
    readonly cardType: string | null;
    readonly checkedAt: number | null;
  } | null;
}

export type RegisterCannabisCompliance = RestaurantPosCannabisCompliance;
