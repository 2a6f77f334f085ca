import type { PosCategory, PosProduct, PricingPolicy } from './product';

/** Mostly a number, but the service also knows ids such as "patio-2". */
export type TableId = number | string;

export type PosTable = {
  id: TableId;
  label: string;
  seats: number;
  shape?: string | null;
  size?: string | number | null;
  x?: number | null;
  y?: number | null;
  rotation?: number | null;
  width?: number | null;
  height?: number | null;
  /** 0 when the table stands in no room. */
  roomId: number;
};

export type PosOrderType = {
  id: number;
  rawType: string;
  kind?: string | null;
  label: string;
  active: boolean;
};

/** One field of an order type's checkout form. */
export type CheckoutField = {
  id: number;
  fieldName: string;
  fieldType: string;
  required: boolean;
  numOnly: boolean;
  defaultValue: string;
  options: string[];
};

/** A payment method of the store. Its abilities are inferred from its title: several, or none. */
export type PaymentCapability = {
  id: number;
  rawLabel: string;
  label: string;
  active: boolean;
  supportsCash: boolean;
  supportsCardPresent: boolean;
  supportsManualCard: boolean;
  supportsTapToPay: boolean;
};

/** The selected store as the register sees it. */
export type StoreContext = {
  id: number;
  name: string;
  address?: string | null;
  menuId: number | null;
  businessType: string;
  currencyCode: string;
  /** A fraction: 0.0825 is 8.25 %. */
  taxRate: number;
  /** Not part of the start data; totals and receipts honour it where it is set. */
  exciseTaxRate?: number;
  taxIncluded: boolean;
  tables: PosTable[];
  orderTypes: PosOrderType[];
  paymentCapabilities: PaymentCapability[];
  pricingPolicy: PricingPolicy;
};

/**
 * What a store was opened without, since the service didn't answer. The register can sell without the "details", such as
 * its tables, and without the "changes" since the device's copy was made. The "terms" are taxes, order types, payment
 * methods and whether it is a dispensary: products show, but nothing may be sold.
 */
export type UnreadPart = 'changes' | 'details' | 'terms';

/** The register's start data. */
export type BootstrapSnapshot = {
  restaurantName: string;
  businessType: string;
  timezone?: string | null;
  /** Null without a selected store. */
  storeContext: StoreContext | null;
  categories: PosCategory[];
  initialProducts: PosProduct[];
  /** Set by the register when `initialProducts` is the whole catalog. */
  initialProductsComplete?: boolean;
  unread?: UnreadPart;
  stripeProcessingFeeEnabled: boolean;
  pricingPolicy: PricingPolicy;
};
