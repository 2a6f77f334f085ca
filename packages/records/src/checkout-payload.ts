import type { CannabisRecord } from './cannabis-profile';
import type { CannabisRoomType, CannabisSaleMode } from './cannabis-sale';
import type { GuestRecord } from './guest';

/** One answer of the order type's checkout form. */
export type CheckoutRow = { fieldName: string; fieldValue: string };

/** An order line as the service receives it. What isn't set is absent, never null. */
export type LegacyOrderDetail = {
  id?: number;
  productId?: number;
  productName: string;
  productMessage?: string;
  marketingOfferCode?: string;
  basePrice: number;
  originalUnitPrice?: number;
  quantity: number;
  orderDetailsAddOnModelList: { addonId: number; addonName: string; addonPrice: number; defaultSelected: boolean }[];
  orderDetailsVariantModels: {
    childVariantId: number;
    childVariantName: string;
    variantPrice: number;
    groupId?: number;
    defaultSelected: boolean;
  }[];
  restaurantSeats?: number[];
  bundleId?: number;
  bundleGroupId?: string;
  bundleSlotId?: number;
  bundleOptionId?: number;
  bundleQuotedTotal?: number;
  allocatedUnitPrice?: number;
  priceAfterCoupon?: number;
  discountedPrice?: number;
  discountAmount?: number;
  discountName?: string;
  discountType?: 'percentage' | 'amount';
  discountValue?: number;
  cannabisClassification?: string;
  productCannabisModel?: CannabisRecord;
  barcodeId?: string;
  cannabisQuantityPerUnit?: number;
};

export type GuestSelection = 'SELECTED' | 'ANONYMOUS' | 'NONE';

/** The guest's record, if the order has a guest, and how the guest was chosen. */
export type OrderCustomer = Partial<GuestRecord> & { guestSelection: GuestSelection };

/** Who receives a delivery, and where. */
export type DeliveryContact = {
  customerName: string;
  mobileNumber: string;
  line1: string;
  line2: string;
  city: string;
  state: string;
  postalCode: string;
  instructions: string;
  /** Both are NaN while the address has not been located. */
  latitude: number;
  longitude: number;
};

export type DeliveryPaymentMode = 'PREPAID' | 'CASH_ON_DELIVERY';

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
  orderDetailsModelList: LegacyOrderDetail[];
  orderTypeModel: { id: number | null; type?: string };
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
  customer: OrderCustomer;
  customerName?: string | null;
  emailId?: string | null;
  mobileNumber?: string | null;
  customerType?: 'Medical' | 'Adult Use';
  medicalGuest?: boolean;
  mmjStateIDNumber?: string | null;

  // Of a delivery.
  deliveryContact?: DeliveryContact;
  deliveryAddress?: string;
  paymentMode?: DeliveryPaymentMode;

  // Of a ticket that is saved rather than paid.
  orderStatusModel?: { status: string };
  kdsTicketState?: 'COMMITTED' | 'PROVISIONAL';
  kdsSource?: 'CASHIER_SAVE' | 'CASHIER_AUTOSEND';
  savePending?: boolean;
};
