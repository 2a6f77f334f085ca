// The shapes of the service's own loyalty preview. Amounts are dollars.

export type LoyaltyProgram = {
  enabled: boolean;
  pointsPerDollar: number;
  /** For the channel "online". Absent means 1. */
  directOrderingBonusMultiplier?: number | null;
  /** The most that one reward takes off. Absent or 0 means no cap. */
  maxRedemptionValue?: number | null;
};

export type LoyaltyPreviewLine = {
  id: string;
  productId: number | null;
  categoryId: number | null;
  name: string;
  quantity: number;
  /** After line discounts. */
  unitPrice: number;
  cannabis?: boolean;
  /** Earns no points and takes no reward. */
  excludedFromLoyalty?: boolean;
};

export type LoyaltyRewardType =
  | 'FREE_ITEM'
  | 'FIXED_AMOUNT'
  | 'BOGO'
  | 'COMBO'
  | 'THRESHOLD'
  | 'PRODUCT'
  | 'CATEGORY'
  | 'PERCENTAGE_DISCOUNT';

export type LoyaltyRewardRule = {
  id: string;
  name: string;
  type: LoyaltyRewardType;
  pointsRequired: number;
  active?: boolean;
  productIds?: readonly number[] | null;
  /** Count only without `productIds`. */
  categoryIds?: readonly number[] | null;
  percentOff?: number | null;
  amountOff?: number | null;
  /** 0 or less means no cap. */
  maxDiscountAmount?: number | null;
  thresholdAmount?: number | null;
  buyQuantity?: number | null;
  getQuantity?: number | null;
  /** In a cannabis store the guest still pays one cent, since nothing may be given away there. */
  cannabisPennyPricing?: boolean;
};

export type LoyaltyPreviewRequest = {
  customerId?: number | null;
  customerPoints: number;
  /** The register's is "pos". */
  channel: string;
  businessType?: string | null;
  program: LoyaltyProgram;
  lines: readonly LoyaltyPreviewLine[];
  /** In the order in which they are shown. */
  rewards: readonly LoyaltyRewardRule[];
};

export type LoyaltyRewardOption = {
  rewardId: string;
  rewardName: string;
  eligible: boolean;
  pointsRequired: number;
  discountAmount: number;
  /** What the guest still pays for an item that the reward makes free. */
  pennySaleAmount: number;
  /** Absent when eligible. */
  reason?: string;
};

export type LoyaltyCheckoutPreview = {
  eligibleSpend: number;
  pointsEarned: number;
  rewardOptions: LoyaltyRewardOption[];
};
