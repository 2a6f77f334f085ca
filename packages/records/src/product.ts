import type { CannabisRecord } from './cannabis-profile';

export type PriceDisplayMode = 'DUAL_PRICING' | 'CASH_ONLY';

/** How the store shows prices to the buyer. */
export type PricingPolicy = {
  displayMode: PriceDisplayMode;
  showCardPrices: boolean;
  cardPriceStrategy: string;
  defaultCardSurchargeBps: number | null;
  disclaimer: string;
};

export type ProductPricing = {
  /** Dollars. For a product priced only by weight tiers, the tier price that its card shows. */
  cashPrice: number;
  cardPrice: number | null;
  displayMode: PriceDisplayMode;
  source: string | null;
  surchargeBps: number | null;
  disclaimer: string;
};

/** A product as the register sells it. Prices are dollars. */
export type PosProduct = {
  id: number;
  name: string;
  /** Epoch milliseconds, as a number or digits, or a date-time text. */
  createdDate?: number | string | null;
  freeItem?: boolean | null;
  /** 0 when the product has no category. */
  categoryId: number;
  description: string;
  dineInOnly?: boolean | null;
  allowedOrderTypeIds?: number[] | null;
  special?: boolean | null;
  linkedSpecialProductIds?: number[] | null;
  /** The service's day records, unread. */
  workingDayModels?: unknown[] | null;
  /** Never a tier price: a product priced only by weight sells at 0 until its weight is chosen. */
  price: number;
  adultUsePrice: number;
  medicalPrice: number | null;
  cashPrice: number;
  cardPrice: number | null;
  pricing: ProductPricing;
  imageUrl?: string | null;
  stockRoom: string;
  /** False too for a product outside the sales floor. */
  active: boolean;
  quantity: number | null;
  catalogActive: boolean | null;
  snoozeActiveUntil: string | number | null;
  cannabisClassification?: string | null;
  productCannabisModel: CannabisRecord | null;
  /** The older name of `productCannabisModel`. */
  productCannabis: CannabisRecord | null;
};

export type PosCategory = {
  id: number;
  name: string;
  activeProductsCount?: number | null;
  parentCategoryId?: number | null;
  /** `Number.MAX_SAFE_INTEGER` when the service gives none, so that it sorts last. */
  sequence: number;
};
