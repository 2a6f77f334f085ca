import type { CannabisComplianceProfile, CannabisRecord } from './cannabis-profile';
import type { MarketingOfferTerms } from './marketing-offer';
import type { PriceTier } from './product-detail';

export type CartLineType = 'product' | 'custom' | 'bundle_parent' | 'bundle_child';

export type DiscountMode = 'percent' | 'fixed';

export interface LineDiscount {
  /** Why it was given. The order calls it `discountName`. */
  label: string;
  mode: DiscountMode;
  /** A percentage or dollars, by `mode`. */
  value: number;
  /** A fixed discount comes off every unit instead of off the whole line. */
  perUnit?: boolean;
}

/** The one discount of a whole ticket. */
export interface CartDiscount {
  label: string;
  mode: DiscountMode;
  /** A percentage or dollars, by `mode`. */
  value: number;
  /** The total that the cashier asked for, tip and taxes included. */
  totalIncludingTax?: number;
  /** Ties `totalIncludingTax` to the subtotal and rates that it was worked out for. */
  taxInclusiveBasisKey?: string;
  /** The line discounts under which this discount was reviewed. */
  productDiscountKey?: string;
}

export interface CartLineVariant {
  variantId: number;
  name: string;
  /** Dollars added to each unit of the line. */
  price: number;
  groupId?: number;
  defaultSelected?: boolean;
}

export interface CartLineAddon {
  addonId: number;
  name: string;
  unitPrice: number;
  /** Missing or 0 counts as 1. */
  quantity?: number;
}

/** One line of a ticket. Amounts are dollars. */
export interface CartLineItem {
  /** Unique within the ticket, and never changed. */
  lineId: string;
  /** 0 on a keypad line; the bundle's id on a bundle parent. */
  productId: number;
  categoryId: number;
  name: string;
  /** Above 0; fractional for weighed goods. */
  quantity: number;
  lineType: CartLineType;

  /** The price of one unit as it was added. What the guest pays for it is `computeCartLineUnitPrice`. */
  unitPrice: number;
  /** The price of one unit before variants and add-ons. */
  basePrice?: number;
  /** The list price that a bundle or a deal replaced. */
  originalUnitPrice?: number;
  adultUseUnitPrice?: number;
  medicalUnitPrice?: number | null;
  priceTierId?: number | null;
  priceTier?: PriceTier | null;
  saleUnit?: string | null;

  dineInOnly?: boolean;
  allowedOrderTypeIds?: number[];
  variants?: CartLineVariant[];
  addons?: CartLineAddon[];
  lineNote?: string;

  lineDiscount?: LineDiscount;
  /** Overrides all other pricing of the line. */
  discountedUnitPrice?: number;
  /** Counts only without `discountedUnitPrice`. */
  discountedLineTotal?: number;

  bundleId?: number;
  parentLineId?: string;
  /** On a bundle parent: the price of the whole bundle. The register's parents have none; their children carry it. */
  bundleFixedPrice?: number;
  /** One unit's share of the bundle's or the deal's price. */
  allocatedUnitPrice?: number;
  /** Begins with "auto-" on a line that an automatic deal has priced. */
  bundleGroupId?: string;
  bundleSlotId?: number;
  bundleOptionId?: number;
  bundleQuotedTotal?: number;
  /** What one unit lies above or below a deal's exact rate, so that the deal's lines add up to the cent. */
  automaticRoundingAdjustment?: number;

  marketingOfferCode?: string;
  /** The offer prices every unit; without it the line's quantity is fixed. */
  marketingOfferQuantityEach?: boolean;
  /** Kept so that an edit can be repriced without the service. */
  marketingOfferTerms?: MarketingOfferTerms;

  /** The saved order's line that this one was rebuilt from. */
  originalOrderDetailId?: number;

  /** As the service gave it. Ask `cannabisProductClassification`, which also weighs the other fields. */
  cannabisClassification?: string | null;
  productCannabisModel?: CannabisRecord | null;
  /** The older name of `productCannabisModel`. */
  productCannabis?: CannabisRecord | null;
  complianceProfile?: CannabisComplianceProfile | null;
  exciseTaxable?: boolean;
  cannabisBarcodeId?: string;
  cannabisQuantityPerUnit?: number;
  cannabisComplianceRoute?: string;
  cannabisComplianceQuantity?: number;
}
