import type { CannabisRoomType, CannabisSaleMode } from './cannabis-sale';

/** One answer of the order type's checkout form. */
export type CheckoutRow = { fieldName: string; fieldValue: string };

/** The order that the register sends to be saved or paid. Amounts are dollars. */
export type CashierCheckoutPayload = {
  /** Present when the ticket has been saved before. */
  id?: number;
  clientOrderKey?: string;
  businessType: string;
  exciseTax: number;
  tips: number;
  /** The loyalty discount and the cart discount together. */
  discount: number;
  customDiscountAmount: number;
  rewardId?: number;
  rewardAmount?: number;
  totalAmount: number;
  tax: number;
  taxExempt: boolean;
  orderDetailsModelList: Record<string, unknown>[];
  orderTypeModel: { id: number; type?: string };
  paid: boolean;
  storeId: number;
  storeName: string;
  storeAddress: string;
  type: string;
  cashierId: number | null;
  cashierName: string | null;
  drawerId: number | null;
  orderCheckoutDataList?: CheckoutRow[];
  cannabisGapSale: boolean;
  cannabisSaleMode: CannabisSaleMode;
  cannabisQuoteId: string | null;
  cannabisCartHash: string | null;
  cannabisRoomType: CannabisRoomType;
  sendToKds: boolean;
  testMode: boolean;
  saleAuthorizationId: number | null;
  saleAuthorizationToken: string | null;
  saleFingerprint: string | null;
  discountType: string | null;
  discountRateBps: number | null;
  discountFingerprint: string | null;
  discountSubtotalCents: number | null;
  discountAuthorizationId: number | null;
  discountAuthorizationToken: string | null;
  managerOverrideId: number | null;
  managerOverrideToken: string | null;

  // From a personal device.
  orderSource?: string;
  deviceId?: string | null;
  stationId?: number | null;

  orderMessage?: string;
  tableNumber?: string;

  customerId: number | null;
  /** The guest's record, if there is one, with `guestSelection`. */
  customer: Record<string, unknown>;
  customerName?: string | null;
  emailId?: string | null;
  mobileNumber?: string | null;
  customerType?: 'Medical' | 'Adult Use';
  medicalGuest?: boolean;
  mmjStateIDNumber?: string | null;

  // Of a delivery.
  deliveryContact?: Record<string, unknown>;
  deliveryAddress?: string;
  paymentMode?: 'PREPAID' | 'CASH_ON_DELIVERY';

  // Of a ticket that is saved rather than paid.
  orderStatusModel?: { status: string };
  kdsTicketState?: 'COMMITTED' | 'PROVISIONAL';
  kdsSource?: 'CASHIER_SAVE' | 'CASHIER_AUTOSEND';
  savePending?: boolean;
};
