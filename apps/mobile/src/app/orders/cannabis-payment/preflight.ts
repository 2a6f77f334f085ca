import { brivelApi, cannabisCheckoutStatusMessage, type CannabisComplianceDomain, hasHttpStatus } from '@brivel/api';
import { evaluateCannabisGuestId, restoreOrderGuest } from '@brivel/cannabis';
import { orderContextRepository } from '@brivel/catalog';
import { positiveIdOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CannabisComplianceStatus } from '@brivel/records';
import { readOrderAtState, resolveCannabisComplianceProvider, sentDispenses } from '@brivel/regulator';
import { cannabisDispenseFailureAllowsGap } from '@brivel/sale-rules';

/** The state holds the sale under a ticket; the store alone tracks it; or the state gets it later. */
export type CannabisPaymentOutcome = 'RLD' | 'LOCAL_ONLY' | 'GAP';

type Compliance = Pick<
  CannabisComplianceDomain,
  'capabilities' | 'status' | 'checkoutSavedOrder' | 'convertOrderToGapFallback'
>;

interface PaidOrder {
  readonly id: number;
  readonly storeId?: number | null;
}

type Status = CannabisComplianceStatus | null | undefined;

/** What all these answers say of the order alike. A stale or partial answer thus never lets a payment through. */
function agreedOutcome(orderId: number, ...answers: Status[]): CannabisPaymentOutcome | null {
  const allAre = (status: string, ticket: number | null) =>
    answers.every(
      (answer) =>
        Number(answer?.orderId) === orderId &&
        answer?.status === status &&
        (answer.retailDispenseTicketId || null) === ticket,
    );
  const ticket = answers[0]?.retailDispenseTicketId;
  if (ticket) return allAre('COMPLETE', ticket) ? 'RLD' : null;
  if (allAre('GAP_PENDING', null)) return 'GAP';
  const isLocal = answers.every((answer) => answer?.captureMode?.toUpperCase() === 'LOCAL_ONLY');
  return isLocal && allAre('COMPLETE', null) ? 'LOCAL_ONLY' : null;
}

async function confirmGapSale(compliance: Compliance, orderId: number): Promise<CannabisPaymentOutcome> {
  const converted = await compliance.convertOrderToGapFallback(orderId);
  const outcome = agreedOutcome(orderId, converted, await compliance.status(orderId));
  if (outcome === 'GAP' || outcome === 'RLD') return outcome;
  throw new Error('The saved order compliance outcome is not confirmed. Payment was not recorded.');
}

/** Settles a saved order with the regulator, as must be done before its money is taken. A finished one is only read. */
export async function prepareCannabisOrderPayment(
  compliance: Compliance,
  { id, storeId }: PaidOrder,
): Promise<CannabisPaymentOutcome> {
  if (!storeId) throw new Error('Select the order store before taking payment.');
  const capabilities = await compliance.capabilities(storeId);
  if (resolveCannabisComplianceProvider(capabilities) === 'BLOCKED') {
    throw new Error('Complete DAV2I setup before taking payment.');
  }
  const current = await readOrderAtState(id, compliance.status);
  if (current.held === 'gap') return confirmGapSale(compliance, id);
  const settled = agreedOutcome(id, current.status);
  if (settled) return settled;

  const allowsGap = (failure: unknown) =>
    capabilities.gapSalesEnabled === true && cannabisDispenseFailureAllowsGap(failure);
  let answer: Status;
  try {
    answer = await sentDispenses.follow(id, () => compliance.checkoutSavedOrder(id));
  } catch (error) {
    if (allowsGap(error)) return confirmGapSale(compliance, id);
    throw error;
  }
  if (answer?.status === 'FAILED' && allowsGap({ responseJson: { code: answer.errorCode } })) {
    return confirmGapSale(compliance, id);
  }

  const after: Status = await compliance.status(id);
  const outcome = agreedOutcome(id, answer, after);
  if (outcome === 'RLD' || outcome === 'LOCAL_ONLY') return outcome;
  const reason = cannabisCheckoutStatusMessage(after?.status, after?.errorMessage || answer?.errorMessage || null);
  throw new Error(`${reason} Payment was not recorded.`);
}

/** By the register's rule. Since the order was placed a licence may have expired, or been renewed. */
async function assertGuestMayBuy(order: PaidOrder): Promise<void> {
  const { selectedGuest } = restoreOrderGuest(order);
  const guestId = positiveIdOf(selectedGuest?.id);
  if (guestId === null) return;
  const guest = await orderContextRepository.getGuestById(guestId).catch((error: unknown) => {
    if (hasHttpStatus(error, 404)) return null;
    throw error;
  });
  // Of a guest who was deleted meanwhile, there is only what the order kept.
  const identity = evaluateCannabisGuestId(guest?.rawGuest ?? selectedGuest, device.clock.now());
  if (!identity.eligible) throw new Error(identity.reason);
}

/** Takes the whole order, which names its guest. */
export async function preflightSavedCannabisOrderPayment(order: PaidOrder): Promise<CannabisPaymentOutcome> {
  await assertGuestMayBuy(order);
  return prepareCannabisOrderPayment(brivelApi.cannabisCompliance, order);
}
