import { isFiniteNumber } from '@brivel/core/values';
import type { LoyaltyPreviewRequest } from '@brivel/sale-rules';
import type { ApiClient } from '../../client';
import { Endpoint, path, withQuery, type Id } from '../../paths';
import { mutation, NO_BODY, NO_CACHE, operations, serviceCalls, type RequestBody, type ServiceCalls } from '../support';
import type { LoyaltyProgram } from './program';
import type { LoyaltyReservationRequest } from './redeeming';

/** Sent unchanged. Its key is part of the body, not the request's header. */
export interface LoyaltyEarnRequest {
  readonly source?: string | null;
  readonly customerId?: Id | null;
  readonly storeId?: Id | null;
  readonly orderId?: Id | null;
  readonly pointsEarned?: number | null;
  readonly eligibleSpend?: number;
  readonly idempotencyKey?: string;
  readonly actorUserId?: Id | null;
}

export type LoyaltyAwardResult =
  | { method: 'DIRECT'; entry: unknown }
  | { method: 'RECONCILED'; reconciliation: unknown };

export function createLoyaltyDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings', ...NO_CACHE });

  const enrollCustomerAtPos = (calls: ServiceCalls, customerId: Id, storeId: Id) =>
    calls.put(
      Endpoint.LOYALTY_CUSTOMER_ENROLLMENT(customerId),
      { storeId, enrolled: true },
      mutation('enrollLoyaltyCustomerAtPos'),
    );
  const reconcileOrder = (calls: ServiceCalls, orderId: Id) =>
    calls.post(Endpoint.LOYALTY_ORDER_RECONCILE(orderId), NO_BODY, mutation('reconcileLoyaltyOrder'));

  /** A customer who earns at a register is enrolled at that store first. */
  async function earnPoints(calls: ServiceCalls, request: LoyaltyEarnRequest): Promise<unknown> {
    const { source, customerId, storeId, pointsEarned } = request;
    if (source?.toUpperCase() === 'POS' && isPositive(customerId) && isPositive(storeId) && isPositive(pointsEarned)) {
      await enrollCustomerAtPos(calls, customerId, storeId);
    }
    return calls.post(Endpoint.LOYALTY_POINTS_EARN, request, mutation('earnLoyaltyPoints'));
  }

  /** When earning fails, the service can still work the points out from the saved order. */
  async function awardPosOrderPoints(request: LoyaltyEarnRequest): Promise<LoyaltyAwardResult> {
    const calls = api.forThisSignIn();
    try {
      return { method: 'DIRECT', entry: await earnPoints(calls, request) };
    } catch (earnError) {
      const orderId = Number(request.orderId);
      if (!isPositive(orderId)) throw earnError;
      try {
        return { method: 'RECONCILED', reconciliation: await reconcileOrder(calls, orderId) };
      } catch {
        // The first failure is the one that says why there are no points.
        throw earnError;
      }
    }
  }

  return operations({
    // Redeeming
    /** Read the reply with `readRewardRows`. */
    fetchRewards: () => api.get('reward/getAll', { skipCache: false }),
    redeemAssignedOffer: (assignmentId: Id, orderId: Id) =>
      api.post(
        path`customer-growth/offers/${assignmentId}/redeem`,
        { orderId },
        mutation('redeemAssignedCustomerGift'),
      ),
    /** Read the reply with `readLoyaltyPreview`. */
    previewCheckout: (request: LoyaltyPreviewRequest) =>
      api.post(Endpoint.LOYALTY_CHECKOUT_PREVIEW, request, mutation('previewLoyaltyCheckout')),
    reserveRedemption: (request: LoyaltyReservationRequest) =>
      api.post<{ redemptionId: Id }>(
        Endpoint.LOYALTY_REDEMPTION_RESERVE,
        request,
        mutation('reserveLoyaltyRedemption'),
      ),
    commitRedemption: (redemptionId: Id, body: RequestBody = {}) =>
      api.post(Endpoint.LOYALTY_REDEMPTION_COMMIT(redemptionId), body, mutation('commitLoyaltyRedemption')),
    cancelRedemption: (redemptionId: Id, body: RequestBody = {}) =>
      api.post(Endpoint.LOYALTY_REDEMPTION_CANCEL(redemptionId), body, mutation('cancelLoyaltyRedemption')),

    // Points
    enrollCustomerAtPos: (customerId: Id, storeId: Id) => enrollCustomerAtPos(api, customerId, storeId),
    earnPoints: (request: LoyaltyEarnRequest) => earnPoints(api.forThisSignIn(), request),
    reconcileOrder: (orderId: Id) => reconcileOrder(api, orderId),
    awardPosOrderPoints,
    adjustPoints: (request: RequestBody) =>
      api.post(Endpoint.LOYALTY_POINTS_ADJUST, request, mutation('adjustLoyaltyPoints')),
    reversePoints: (request: RequestBody) =>
      api.post(Endpoint.LOYALTY_POINTS_REVERSE, request, mutation('reverseLoyaltyPoints')),
    /** Read the reply with `readLoyaltyBalance`. */
    fetchBalance: (customerId: Id, storeId?: Id | null) =>
      api.get(withQuery(Endpoint.LOYALTY_BALANCE(customerId), { storeId })),
    fetchLoyaltyLedger: (customerId: Id) => api.get(Endpoint.LOYALTY_LEDGER(customerId)),
    fetchSummary: () => api.get(Endpoint.LOYALTY_SUMMARY),

    // The program
    fetchLoyaltyProgram: (storeId?: Id | null) =>
      api.get<LoyaltyProgram>(withQuery(Endpoint.LOYALTY_PROGRAM, { storeId })),
    updateLoyaltyProgram: (program: LoyaltyProgram) =>
      api.put(
        withQuery(Endpoint.LOYALTY_PROGRAM, { storeId: program.storeId }),
        program,
        mutation('updateLoyaltyProgram'),
      ),
    fetchLoyaltyEarningRules: (storeId?: Id | null) => api.get(withQuery('loyalty/earning-rules', { storeId })),
    replaceLoyaltyEarningRules: (rules: RequestBody, storeId?: Id | null) =>
      api.put(withQuery('loyalty/earning-rules', { storeId }), rules, mutation('replaceLoyaltyEarningRules')),

    // What customers see of it
    fetchLoyaltyRewardOptions: () => api.get('loyalty/experience/reward-options'),
    fetchLoyaltyTargets: () => api.get('loyalty/experience/targets'),
    fetchLoyaltyExperience: (storeId?: Id | null) => api.get(withQuery('loyalty/experience/config', { storeId })),
    saveLoyaltyExperience: (experience: RequestBody) =>
      api.put('loyalty/experience/draft', experience, mutation('saveLoyaltyExperienceDraft')),
    publishLoyaltyExperience: (experience: RequestBody) =>
      api.post('loyalty/experience/publish', experience, mutation('publishLoyaltyExperience')),
    fetchLoyaltyCharacterTheme: () => api.get('loyalty/visual-theme'),
    updateLoyaltyCharacterTheme: (theme: RequestBody) =>
      api.put('loyalty/visual-theme', theme, mutation('updateLoyaltyCharacterTheme')),
    importLoyaltyVisualAsset: (gamificationAssetId: Id) =>
      api.post('loyalty/visual-assets/import', { gamificationAssetId }, mutation('importLoyaltyVisualAsset')),
  });
}

function isPositive(value: unknown): value is number {
  return isFiniteNumber(value) && value > 0;
}
