import type { ProductDetail } from './product-detail';

/** A variant that no rule names is charged separately. */
export type OfferTreatment = 'INCLUDED' | 'CHARGED_SEPARATELY' | 'EXCLUDED';

export type OfferModifierRule = { groupId: number; variantId: number; treatment: OfferTreatment };

export type OfferAddonRule = { addonId: number; treatment: OfferTreatment };

/** What may be chosen with one offered product. */
export type OfferProductChoice = {
  productId: number;
  /** The variant group in which the line must hold exactly one of `toppingIds`, which is free. */
  toppingGroupId?: number | null;
  toppingIds?: number[];
  modifierRules?: OfferModifierRule[];
  requiredModifierGroups?: number[];
  addonRules?: OfferAddonRule[];
};

export type MarketingOfferTerms = Partial<OfferProductChoice> & {
  price?: number;
  storeIds?: number[];
  outsideSchedule?: boolean;
  channels?: ('IN_STORE' | 'WEBSITE_PICKUP')[];
  /** 0 means unlimited. */
  maxUsesPerGuest?: number;
  customerWording?: string | null;
  /** Counted from the e-mail's delivery; used when no dates are set. */
  validityDays?: number;
  /** "YYYY-MM-DD"; both dates or neither. */
  startDate?: string | null;
  endDate?: string | null;
  /** Daily hours as "HH:MM". */
  startsAt?: string | null;
  endsAt?: string | null;
  /** 1 is Monday, 7 Sunday. */
  days?: number[];
  timezone?: string;
  /** Absent or empty means any. */
  allowedOrderTypes?: string[];
  minimumQualifyingSpend?: number | null;
  qualifyingProductIds?: number[];
  /** Links offers that one scan redeems together. */
  redemptionGroup?: string | null;
  /** Every eligible unit gets the offer price, not one a ticket. */
  quantityEach?: boolean;
  additionalProductIds?: number[];
  productChoices?: OfferProductChoice[];
};

/** One guest's personal offer. */
export type MarketingOffer = {
  code: string;
  customerId: number;
  productId: number;
  productName: string;
  /** Dollars for one unit before charged extras; 0 means free. */
  price: number;
  /** Epoch milliseconds. */
  expiresAt: number;
  /** -1 means unlimited. */
  remainingUses: number;
  outsideSchedule?: boolean;
  eligibleProductIds?: number[];
  terms?: MarketingOfferTerms;
};

export type EmailOfferCustomer = {
  id: number;
  firstName?: string | null;
  lastName?: string | null;
  emailId?: string | null;
  mobileNumber?: string | null;
};

/** A scheduled special that is cheaper than the offer. */
export type OfferPriceAdvisory = {
  type: 'CHEAPER_LINKED_SPECIAL';
  comparisonBasis: 'BASE_PRICE';
  productId: number;
  specialProductId: number;
  specialProductName: string;
  specialPrice: number;
  offerPrice: number;
  storeId: number;
  orderTypeId?: number | null;
};

export type OfferChoiceProduct = { productId: number; name: string; available: boolean };

/** The service's answer to an offer code. */
export type EmailOfferResolution = {
  offer: MarketingOffer;
  customer: EmailOfferCustomer;
  product: ProductDetail;
  /** Every offer of the same redemption group, this one included. */
  relatedOffers?: EmailOfferResolution[];
  priceAdvisories?: OfferPriceAdvisory[];
  manualCode?: string;
  productChoices?: OfferChoiceProduct[];
};
