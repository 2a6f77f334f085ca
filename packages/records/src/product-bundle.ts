export type BundlePricingMode = 'FIXED' | 'VOLUME_TIER' | 'THRESHOLD_RATE' | 'SUM_MINUS_PERCENT';

/** Picked by the cashier, or applied to matching lines by itself. */
export type BundleDealType = 'BUNDLE' | 'AUTOMATIC_QUANTITY';

export type BundlePriceTier = {
  id?: number;
  minQuantity: number;
  /** The price of one unit; under `THRESHOLD_RATE`, of `minQuantity` units together. */
  unitPrice: number;
};

export type BundleSlotOption = {
  id: number;
  productId?: number;
  /** Counts when there is no `productId`. */
  categoryId?: number;
  /** Units of the product that one pick adds. */
  quantity: number;
  priceAdjustment: number;
};

export type BundleSlot = {
  id: number;
  name: string;
  minSelections: number;
  maxSelections: number;
  options: BundleSlotOption[];
};

export type BundleProductRule = { productId: number; minQty?: number; maxQty?: number };

export type BundleCategoryRule = { categoryId: number };

/** A deal of the menu. The menu's list gives a summary; rules, picture and description come with the detail. */
export type ProductBundle = {
  id: number;
  name: string;
  fixedPrice: number;
  requiredQuantity: number;
  active: boolean;
  pricingMode?: BundlePricingMode;
  dealType?: BundleDealType;
  priceTiers?: BundlePriceTier[];
  slots?: BundleSlot[];
  discountBps?: number;
  menuId?: number;
  imageLink?: string;
  description?: string;
  storeId?: number | null;
  onlineEnabled?: boolean;
  productRules?: BundleProductRule[];
  categoryRules?: BundleCategoryRule[];
};
