import { asRecord, numberOr, recordsIn, statedNumber, textOf } from '@brivel/core/values';
import type { LoyaltyRewardOption } from '@brivel/sale-rules';
import type { Id } from '../../paths';

/** A reward as the back office stores it. Numbers may come as texts, and lists of ids as "3, 5". */
export type RewardRow = {
  readonly [
    Member in
      | 'id'
      | 'name'
      | 'discountType'
      | 'itemPercentage'
      | 'itemAmount'
      | 'rewardAmount'
      | 'pointsRequired'
      | 'active'
      | 'productIds'
      | 'categoryIds'
      | 'maximumDiscountAmount'
      | 'thresholdAmount'
      | 'buyQuantity'
      | 'getQuantity'
  ]?: unknown;
};

export interface LoyaltyBalance {
  /** Null when the service names none, which is not a balance of 0. */
  readonly balance: number | null;
}

export interface LoyaltyPreviewReply {
  readonly rewardOptions: LoyaltyRewardOption[];
}

export interface LoyaltyReservationRequest {
  readonly customerId: number;
  readonly storeId: number | null;
  readonly orderId: number;
  readonly rewardId: number;
  readonly pointsRequired: number;
  readonly discountAmount: number;
  readonly pennySaleAmount: number;
  /** The same for every try at one order and reward. */
  readonly reservationKey: string;
  readonly actorUserId: Id | null;
}

export function readRewardRows(reply: unknown): RewardRow[] {
  return recordsIn(reply);
}

export function readLoyaltyBalance(reply: unknown): LoyaltyBalance {
  return { balance: statedNumber(asRecord(reply).balance) };
}

export function readLoyaltyPreview(reply: unknown): LoyaltyPreviewReply {
  const rewardOptions = recordsIn(asRecord(reply).rewardOptions).map((option) => ({
    rewardId: textOf(option.rewardId),
    rewardName: textOf(option.rewardName),
    eligible: option.eligible === true,
    pointsRequired: numberOr(option.pointsRequired, 0),
    discountAmount: numberOr(option.discountAmount, 0),
    pennySaleAmount: numberOr(option.pennySaleAmount, 0),
    ...(option.reason != null && { reason: textOf(option.reason) }),
  }));
  return { rewardOptions };
}
