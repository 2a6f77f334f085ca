import type { CartLineItem } from './cart';
import type { PosGuest } from './guest';

export type CannabisSaleMode = 'ADULT_USE' | 'MEDICAL';

export type CannabisRoomType = 'retail' | 'consumption';

/** The cannabis view of a register ticket. Without a mode it is adult use; without a room, retail. */
export type CannabisTicketContext = {
  cart: readonly CartLineItem[];
  selectedGuest?: PosGuest | null;
  cannabisSaleMode?: CannabisSaleMode;
  cannabisRoomType?: CannabisRoomType;
};

export type PurchaseLimitQuoteLine = {
  lineId: string;
  productId: number;
  inventoryId: string;
  quantity: number;
};

export type PurchaseLimitQuoteRequest = {
  saleMode: CannabisSaleMode;
  customerId: number | null;
  medicalVerificationId: string | null;
  cartRevision: string;
  fulfillmentMode: 'PICKUP';
  roomType: CannabisRoomType;
  lines: PurchaseLimitQuoteLine[];
};

export type PatientBalance = {
  authoritative?: boolean;
  /** Epoch milliseconds. */
  checkedAt?: number | null;
  /** Medical units, as numbers or numeric texts. */
  beforeUnits?: number | string | null;
  projectedUnits?: number | string | null;
};

/** The service's verdict on one revision of a cart. The dispense must name its id and hash. */
export type PurchaseLimitQuote = {
  quoteId: string;
  cartHash: string;
  /** Epoch milliseconds. */
  expiresAt: number;
  cartRevision: string;
  saleMode: string;
  /** Only "ALLOWED" lets the cart be sold. */
  status: string;
  violations?: { code: string; message: string }[] | null;
  provider?: string | null;
  patientBalance?: PatientBalance | null;
  totals?: { medicalUnits?: number | string | null } | null;
};

export type CannabisDispenseRequest = {
  quoteId: string;
  cartHash: string;
  cartRevision?: string;
  saleMode: CannabisSaleMode;
  customerType: 'medical' | 'adult-use';
  medicalCannabisCardId: string | null;
  dispenseType: 'in-store';
  roomType: CannabisRoomType;
};

/** One submission of an order to the regulator. */
export type CannabisComplianceAttempt = {
  /** A higher id is a later attempt. */
  id?: number | string;
  operation?: string | null;
  status?: string | null;
  errorMessage?: string | null;
  retailDispenseTicketId?: number | null;
  submittedAt?: number | string | null;
  completedAt?: number | string | null;
  requestPayload?: unknown;
  responsePayload?: unknown;
};

/** Where an order stands with the regulator. */
export type CannabisComplianceStatus = {
  orderId: number;
  /** Open text: "COMPLETE", "FAILED", "GAP_PENDING", "VOIDED", or pending, such as "UNKNOWN" and "SUBMITTING". */
  status: string;
  /** "LOCAL_ONLY" means recorded without a regulator ticket. */
  captureMode?: string | null;
  retailDispenseTicketId?: number | null;
  errorCode?: string | null;
  errorMessage?: string | null;
  attempts?: CannabisComplianceAttempt[] | null;

  // What the state's system holds of the sale.
  providerOrderNumber?: string | null;
  providerBarcode?: string | null;
  /** Dollars, taxes included. */
  grandTotalAmount?: number | null;
  totalItems?: number | null;
  /** Only counted, and only without `totalItems`. */
  items?: unknown[] | null;
  roomType?: string | null;
  /** "web" for an order that was placed online. */
  orderSource?: string | null;
};
