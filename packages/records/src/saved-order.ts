import type { CannabisRecord } from './cannabis-profile';

// A saved order keeps every member that the service sent, so each of these records is open.

export type SavedOrderLine = {
  /** The order detail id; 0 when the line has none. */
  id: number;
  name: string;
  productName: string;
  quantity: number;
  unitPrice: number;
  totalPrice: number;
  orderDetailsVariantModels: Record<string, unknown>[];
  orderDetailsAddOnModelList: Record<string, unknown>[];
  modifiers?: string[];
  productId?: number | null;
  lineType?: string | null;
  basePrice?: number | null;
  originalUnitPrice?: number | null;
  productMessage?: string | null;
  notes?: string | null;
  productCannabisModel?: CannabisRecord | null;

  // All six null means no discount.
  priceAfterCoupon?: number | null;
  discountedPrice?: number | null;
  discountAmount?: number | null;
  discountName?: string | null;
  discountType?: string | null;
  discountValue?: number | null;

  [member: string]: unknown;
};

export type SavedOrderPayment = {
  id?: number;
  amount?: number | null;
  refundAmount?: number | null;
  paymentType?: string | null;
  tipAmount?: number | null;
  refundedTipAmount?: number | null;
  tipSource?: string | null;
  processingFee?: number | null;
  cashierId?: number | null;
  cashierName?: string | null;
  splitCheckId?: number | string | null;
  createdDate?: number | string | null;
  [member: string]: unknown;
};

export type SavedOrder = {
  id: number;
  items: SavedOrderLine[];
  subTotal: number;
  orderPayments: SavedOrderPayment[];
  /** The order-level discount in dollars. */
  discount: number;
  couponModel?: Record<string, unknown> | null;
  storeId?: number | null;
  paid?: boolean | null;
  deleted?: boolean | null;
  status?: string | null;
  totalAmount?: number | null;
  tax?: number | null;
  exciseTax?: number | null;
  tip?: number | null;
  tips?: number | null;
  taxExempt?: boolean | null;
  taxIncluded?: boolean | null;
  orderType?: string | null;
  orderTypeModel?: { id?: number; kind?: string | null; type?: string | null } | null;
  orderChannel?: string | null;
  orderSource?: string | null;
  tableNumber?: string | number | null;
  orderCheckoutDataList?: { fieldName?: string | null; fieldValue?: string | null }[] | null;
  createdDate?: number | string | null;
  customerName?: string | null;
  businessType?: string | null;
  cannabisGapSale?: boolean | null;
  [member: string]: unknown;
};
