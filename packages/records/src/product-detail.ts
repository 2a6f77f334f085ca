import type { CannabisRecord } from './cannabis-profile';
import type { ProductPricing } from './product';

// Catalog records are the service's own JSON, copied and never pruned: fields that aren't named here travel along.

/** Dollar prices for five fixed weights. A weight without a positive price isn't offered. */
export interface PriceTier {
  id?: number;
  name?: string;
  active?: boolean;
  oneGram?: number | null;
  threeAndHalfGrams?: number | null;
  sevenGrams?: number | null;
  fourteenGrams?: number | null;
  twentyEightGrams?: number | null;
  [field: string]: unknown;
}

/** The three switches by which a product, a group or an option is taken off sale. */
export interface CatalogAvailability {
  active?: boolean;
  catalogActive?: boolean | null;
  snoozeActiveUntil?: string | null;
}

export interface ProductVariantModel extends CatalogAvailability {
  id?: number;
  variantName?: string;
  name?: string;
  [field: string]: unknown;
}

/** An option of a variant group: flat, or a link (whose `id` is the link's) around a `variantModel`. */
export interface ProductVariant extends ProductVariantModel {
  pvgId?: number;
  variantModel?: ProductVariantModel | null;
  defaultSelected?: boolean;
  variantPrice?: number | null;
  price?: number | null;
}

export interface ProductVariantGroup extends CatalogAvailability {
  /** 0 for the one "Options" group that is made up for a product without groups. */
  id?: number;
  variantName?: string;
  name?: string;
  /** Defined once for the whole menu. */
  global?: boolean;
  multiSelected?: boolean;
  minSelections?: number | null;
  maxSelections?: number | null;
  /** Prices all of the product's choices by the two topping fields. */
  special?: boolean;
  maxIncludedToppings?: number | null;
  pricePerExtraTopping?: number | null;
  variantList?: ProductVariant[] | null;
  productVariants?: ProductVariant[] | null;
  [field: string]: unknown;
}

/** An add-on: flat, or a link around an `addOnModel`. */
export interface ProductAddOn extends CatalogAvailability {
  id?: number;
  addOnName?: string;
  name?: string;
  addOnPrice?: number | null;
  price?: number | null;
  addOnDescription?: string | null;
  loyaltyPointsRequired?: number | null;
  menuId?: number;
  defaultSelected?: boolean;
  addOnModel?: ProductAddOn | null;
  [field: string]: unknown;
}

export interface ProductAddOnGroup extends CatalogAvailability {
  id?: number;
  name?: string;
  multiSelected?: boolean;
  minSelections?: number | null;
  maxSelections?: number | null;
  productAddOns?: ProductAddOn[] | null;
  [field: string]: unknown;
}

/** A product's link to variants of the menu. */
export interface ProductVariantMapping {
  groupVariantMappingId?: number;
  variantPrice?: number | null;
  price?: number | null;
  defaultSelected?: boolean;
  measurements?: { variantId?: number; variantPrice?: number | null; defaultSelected?: boolean }[] | null;
  [field: string]: unknown;
}

export interface ProductDetailCategory {
  id?: number;
  menuId?: number;
  name?: string;
  active?: boolean;
  [field: string]: unknown;
}

export interface ReviewedMenuMetadata {
  source?: string;
  reviewedAt?: number;
  allergens?: string[];
  dietaryTags?: string[];
}

/** A product with all that selling it may need: options, weight prices and cannabis facts. Amounts are dollars. */
export interface ProductDetail extends CatalogAvailability {
  id: number;
  name?: string;
  shortDescription?: string | null;
  menuId?: number;
  categoryModel?: ProductDetailCategory | null;
  imageLink?: string | null;
  tempImageUrl?: string | null;
  productImages?: { imageLink?: string | null; [field: string]: unknown }[] | null;
  productImageList?: { imageLink?: string | null; [field: string]: unknown }[] | null;
  /** Milliseconds since the epoch, as a number or in digits, or a date and time. */
  createdDate?: number | string | null;
  reviewedMenuMetadata?: ReviewedMenuMetadata | null;
  controlledTags?: { id?: number; [field: string]: unknown }[] | null;
  allowedOrderTypeIds?: number[] | null;
  dineInOnly?: boolean;

  basePrice?: number | null;
  price?: number | null;
  cashPrice?: number | null;
  cardPrice?: number | null;
  explicitCardPrice?: number | null;
  pricing?: ProductPricing | null;
  medicalPrice?: number | null;
  discountPercentage?: number | null;
  freeItem?: boolean;
  soldByWeight?: boolean | null;
  saleUnit?: string | null;
  priceTierId?: number | null;
  priceTierModel?: PriceTier | null;
  priceTierModelList?: PriceTier[] | null;

  productVariantGroups?: ProductVariantGroup[] | null;
  variantsCount?: number;
  variantMappings?: ProductVariantMapping[] | null;
  productAddOnList?: ProductAddOn[] | null;
  productAddOnGroups?: ProductAddOnGroup[] | null;
  addonsCount?: number;
  addOnIds?: (number | string)[] | null;

  cannabisClassification?: string | null;
  productCannabisModel?: CannabisRecord | null;
  /** The older name of `productCannabisModel`. */
  productCannabis?: CannabisRecord | null;
  /** The stock count kept on the product itself. */
  quantity?: number | null;
  /** Absent or "SALES" is the sales floor; no other room holds stock that may be sold. */
  stockRoom?: string | null;

  /** Set by a reorder: the product has options that someone should look over. */
  __reorderOptionsNeedReview?: boolean;
  /** Set by a reorder that could not confirm the product's options with the service. */
  __historyGraphUnverified?: boolean;

  [field: string]: unknown;
}
