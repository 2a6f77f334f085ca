// The one shape in which receipts, kitchen tickets and labels read an order. Amounts are dollars, times epoch ms.
import type { DeliveryReceiptBreakdown } from './delivery-breakdown';

export interface AdminOrderPayload {
  /** Negative for an order kept on the device. */
  id?: number;
  deliveryReceiptBreakdown?: DeliveryReceiptBreakdown;
  orderNumber?: string;
  totalAmount?: number;
  originalTotalAmount?: number;
  paid?: boolean;
  deleted?: boolean;
  /** The sales tax: an amount on most orders, a rate in percent on some. */
  tax?: number;
  taxExempt?: boolean;
  cannabisSaleMode?: string;
  tips?: number;
  /** Not every service counts the coupon in it. */
  discount?: number;
  couponModel?: { couponCode: string };
  /** An amount or a rate, like `tax`. */
  exciseTax?: number;
  tableNumber?: number | string;
  tableModel?: { tableNumber: string };
  mobileNumber?: string;
  emailId?: string;
  orderMessage?: string;
  orderDetailsModelList?: AdminOrderLine[];
  orderPaymentModelList?: AdminOrderPayment[];
  orderTypeModel?: AdminOrderType;
  orderCheckoutDataList?: AdminOrderCheckoutRow[];
  guestModel?: { id?: number; firstName?: string; lastName?: string };
  customer?: AdminOrderCustomer;
  customerName?: string;
  storeName?: string;
  orderDate?: number;
  createdAt?: string;
  processingFee?: number;
  /** The change handed back. */
  changes?: number;
  cashierModel?: AdminOrderCashier;
  kitchenTicketTitle?: string;
  scheduledPickupAt?: number;
}

export interface AdminOrderType {
  id?: number;
  orderTypeName?: string;
  type?: string;
  kind?: string;
}

export interface AdminOrderCheckoutRow {
  fieldName?: string;
  fieldValue?: string;
}

/** The loyalty customer. */
export interface AdminOrderCustomer {
  loyaltyPoints?: number;
  firstName?: string;
  lastName?: string;
  mobileNumber?: string;
  phone?: string;
  email?: string;
  accountSetupRequired?: boolean;
  userOtherInfoModel?: { mobileNumber?: string };
}

export interface AdminOrderCashier {
  id?: number;
  firstName?: string;
  lastName?: string;
  employeeName?: string;
}

export interface AdminOrderLine {
  id?: number;
  lineType?: string;
  productId?: number;
  productName?: string;
  /** The unit price without modifiers. */
  basePrice?: number;
  /** The unit price before a price change. */
  originalUnitPrice?: number;
  /** Under a deal: the unit price with this line's odd cent. */
  allocatedUnitPrice?: number;
  /** Under a deal: what all its lines come to. */
  bundleQuotedTotal?: number;
  quantity?: number;
  discountedPrice?: number;
  priceAfterCoupon?: number;
  /** Taken off the whole line, not off each unit. */
  discountAmount?: number;
  discountName?: string;
  discountType?: string;
  discountValue?: number;
  productMessage?: string;
  restaurantService?: AdminOrderRestaurantService;
  /** What one check of a split order bears of this line. */
  splitAllocatedSubtotal?: number;
  barcodeId?: string;
  cannabisBarcodeId?: string;
  cannabisQuantityPerUnit?: number;
  orderDetailsVariantModels?: AdminOrderVariant[];
  orderDetailsAddOnModelList?: AdminOrderAddon[];
  categoryId?: number;
  kitchenLineSignature?: string;
  kitchenSentQuantity?: number;
  kitchenLastSentAt?: number;
  kitchenAction?: string;
  kitchenPreviousSentQuantity?: number;
  kitchenCurrentQuantity?: number;
  kitchenSendQuantity?: number;
  productModel?: { name?: string; medicalPrice?: number; categoryId?: number };
  productCannabisModel?: AdminOrderCannabisProduct;
}

/** Keeps every key of its source: compliance labels print from it. */
export interface AdminOrderCannabisProduct {
  [key: string]: unknown;
  barcodeId?: string;
  productId?: number;
}

export interface AdminOrderRestaurantService {
  seatNumber?: number;
  seatNumbers: number[];
  courseNumber?: number;
  held: boolean;
  allergyNote?: string;
  allergyAcknowledgedAt?: number;
  stations: { stationId: number; state: string }[];
}

export interface AdminOrderVariant {
  groupId?: number;
  variantPrice?: number;
  childVariantName?: string;
  defaultSelected?: boolean;
}

export interface AdminOrderAddon {
  addonPrice?: number;
  addonName?: string;
  defaultSelected?: boolean;
}

/** Writers name the tender and the change differently; all three names of each are kept, and the receipt chooses. */
export interface AdminOrderPayment {
  amount?: number;
  originalAmount?: number;
  correctedAmount?: number;
  /** Present only on a payment whose amount was corrected. */
  amountCorrectionAttemptId?: number;
  totalAmount?: number;
  paymentType?: string;
  processingFee?: number;
  cashTendered?: number;
  amountTendered?: number;
  tendered?: number;
  change?: number;
  changes?: number;
  changeDue?: number;
  refundAmount?: number;
  refundedTipAmount?: number;
  preRoundingAmount?: number;
  cashRoundingAmount?: number;
  cashRoundingApplied?: boolean;
}
