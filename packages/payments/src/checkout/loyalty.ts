import { brivelApi } from '@brivel/api';
import { actingCashierId } from '@brivel/core';
import { isFiniteNumber, numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import { guestCrmRepository } from '@brivel/guests';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { readLoyaltyGiftAssignment, roundPlainCurrency, withoutNoise } from '@brivel/sale-rules';
import { wasSoldForCash } from '../balance';
import { buildCashierCheckoutPayload, buildCheckoutDataList, calculateMobileTicketDraft } from '../ticket';

/** Takes the ticket's reward from the guest: a gift is redeemed, points are reserved and then spent. */
export async function reserveAndCommitLoyaltyRedemption(
  orderId: number,
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): Promise<void> {
  const reward = ticket.loyaltyRedemption;
  const customerId = ticket.selectedGuest?.id;
  if (ticket.testMode || !reward || !customerId || !isFiniteNumber(reward.rewardId)) return;

  const giftId = readLoyaltyGiftAssignment(buildCheckoutDataList(ticket));
  if (giftId !== null) {
    await guestCrmRepository.redeemAssignedOffer(giftId, orderId);
    return;
  }

  const { rewardId, pointsRequired, discountAmount } = reward;
  const { redemptionId } = await guestCrmRepository.reserveRedemption({
    customerId,
    storeId: snapshot.storeContext?.id ?? null,
    orderId,
    rewardId,
    pointsRequired,
    discountAmount,
    pennySaleAmount: 0,
    reservationKey: `mobile-pos-${orderId}-${rewardId}-${pointsRequired}`,
    actorUserId: actingCashierId(),
  });
  await guestCrmRepository.commitRedemption(redemptionId, orderId);
}

/** Never fails: the sale is paid by now, and points can be made good later. */
export async function earnLoyaltyForOrder(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  orderId: number,
  tip?: Promise<unknown> | null,
): Promise<void> {
  const customerId = ticket.selectedGuest?.id;
  if (ticket.testMode || !customerId || numberOr(orderId, 0) <= 0) return;

  try {
    const { discount, storeId } = buildCashierCheckoutPayload(snapshot, ticket);
    const eligibleSpend = roundPlainCurrency(calculateMobileTicketDraft(snapshot, ticket).subtotal - discount);
    if (eligibleSpend <= 0) return;

    const program = await brivelApi.loyalty.fetchLoyaltyProgram(storeId);
    const pointsPerDollar = program?.enabled ? numberOr(program.pointsPerDollar, 0) : 0;
    // 4.35 at 100 points a dollar is 435, though the product is 434.99999999999994.
    const pointsEarned = Math.floor(withoutNoise(eligibleSpend * pointsPerDollar));
    if (pointsEarned <= 0) return;

    // A refused tip fails the sale, and the next try gives the points.
    await tip;
    await brivelApi.loyalty.awardPosOrderPoints({
      customerId,
      storeId,
      orderId,
      eligibleSpend,
      pointsEarned,
      source: 'POS',
      idempotencyKey: `mobile-pos:${orderId}:earn`,
      actorUserId: actingCashierId(),
    });
  } catch (error) {
    device.log.warn(`No loyalty points were awarded for order #${orderId}.`, error);
  }
}

/**
 * For an order that is found paid: a lost answer kept the guest from their points. They go by the order, so none are given
 * twice. Sold otherwise than the ticket has it, the order may be another guest's, or the points too many.
 */
export async function earnLoyaltyForLostCash(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  orderId: number,
): Promise<void> {
  try {
    const { totalAmount } = buildCashierCheckoutPayload(snapshot, ticket);
    if (await wasSoldForCash(orderId, totalAmount)) await earnLoyaltyForOrder(snapshot, ticket, orderId);
  } catch (error) {
    device.log.warn(`No loyalty points were awarded for order #${orderId}.`, error);
  }
}
