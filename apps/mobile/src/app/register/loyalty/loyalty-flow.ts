/*
 * Holds one guest's balance, the reward rows and the rewards priced for a cart. `askBalance` fills
 * the first two, and its caller passes the rows on to `preview`, which fills the options. Each of
 * the two counts its own requests, so a newer call replaces an older one of the same kind without
 * disturbing the other.
 */
import type { RewardRow } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { buildLoyaltyPreviewRequest, guestCrmRepository } from '@brivel/guests';
import type { CartLineItem, LoyaltyRedemption } from '@brivel/records';
import { roundPlainCurrency, type LoyaltyRewardOption } from '@brivel/sale-rules';

export interface RewardChoice extends LoyaltyRedemption {
  readonly eligible: boolean;
  readonly reason?: string;
}

interface LoyaltyState {
  readonly balance: number | null;
  readonly rewards: readonly RewardRow[];
  readonly options: readonly RewardChoice[];
  // One flag for each conversation: with a shared one, a preview that was overtaken would leave it set for good.
  readonly isAskingBalance: boolean;
  readonly isPreviewing: boolean;
}

export interface LoyaltyGuest {
  readonly id: number;
  readonly loyaltyPoints: number | null;
}

interface PreviewInput {
  readonly customerId: number;
  readonly customerPoints: number;
  readonly cart: readonly CartLineItem[];
  readonly rewards: readonly RewardRow[];
  readonly businessType: string;
}

/**
 * The service's two amounts become a single discount, rounded after adding: 0.1 and 0.2 give 0.3.
 * The id is turned from text into a number, as a redemption has it.
 */
function choiceOf({ rewardId, discountAmount, pennySaleAmount, ...option }: LoyaltyRewardOption): RewardChoice {
  return {
    ...option,
    rewardId: Number(rewardId),
    discountAmount: roundPlainCurrency(discountAmount + pennySaleAmount),
  };
}

/** One guest's points and what they would buy on this cart. No failure is an error: the sale goes on without a reward. */
export function createLoyaltyFlow(knownPoints: number | null) {
  const store = createStore<LoyaltyState>({
    balance: knownPoints,
    rewards: [],
    options: [],
    isAskingBalance: false,
    isPreviewing: false,
  });
  const balances = createLatest();
  const previews = createLatest();

  async function askBalance(guest: LoyaltyGuest, storeId: number | null): Promise<void> {
    const isCurrent = balances.begin();
    store.setState({ isAskingBalance: true });
    // Each request catches its own failure, so a missing balance doesn't cost the guest the
    // rewards, nor the other way round.
    const [answer, rewards] = await Promise.all([
      guestCrmRepository.fetchLoyaltyBalance(guest.id, storeId).catch(() => null),
      guestCrmRepository.fetchRewards().catch(() => []),
    ]);
    // An overtaken call leaves the flag alone, because the newer one still needs it set.
    if (!isCurrent()) return;
    // Balance and rewards are stored in one step, so that a preview isn't asked with the new
    // rewards and the old points. Without a fetched balance the guest's known points stand.
    store.setState({ balance: answer?.balance ?? guest.loyaltyPoints, rewards, isAskingBalance: false });
  }

  async function preview(input: PreviewInput): Promise<void> {
    // Begun before the check for an empty cart, so that even a call that asks nothing outdates a
    // preview under way.
    const isCurrent = previews.begin();
    if (input.cart.length === 0 || input.rewards.length === 0)
      return store.setState({ options: [], isPreviewing: false });
    store.setState({ isPreviewing: true });
    const reply = await guestCrmRepository.previewLoyaltyCheckout(buildLoyaltyPreviewRequest(input)).catch(() => null);
    // Only the first few are shown.
    const options = reply?.rewardOptions.map(choiceOf).sort((a, b) => Number(b.eligible) - Number(a.eligible)) ?? [];
    if (isCurrent()) store.setState({ options, isPreviewing: false });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    askBalance,
    preview,
    stop() {
      balances.cancel();
      previews.cancel();
    },
  };
}
