import {
  brivelApi,
  CANNABIS_CHECKOUT_PENDING_MESSAGE,
  CANNABIS_CHECKOUT_READINESS_MESSAGE,
  cannabisCheckoutStatusMessage,
  isPendingComplianceStatus,
} from '@brivel/api';
import { asRecord, textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { CannabisComplianceStatus, CannabisDispenseRequest } from '@brivel/records';
import { cannabisDispenseFailureAllowsGap } from '@brivel/sale-rules';
import { resolveCannabisComplianceProvider } from '../provider';
import { isCannabisSaleEligiblePayload, medicalContext } from './sale-payload';
import { isAnswer, sentDispenses } from './sent-dispenses';

/** "RLD" has a regulator ticket, to be compensated when the payment fails. Null: the step doesn't apply. */
export type CannabisDispenseOutcome = 'RLD' | 'LOCAL_ONLY' | null;

export interface CannabisComplianceSubmission {
  readonly orderId: number;
  readonly storeId: number;
  /** A `CashierCheckoutPayload`, or any record of that shape. */
  readonly checkoutPayload: object;
}

/** Checkout locks the ticket to its saved order by these very words, as it does by the pending message. */
export const RLD_DISPENSE_UNCONFIRMED = 'RLD dispense could not be confirmed';

/** A reply may be empty, which confirms nothing. */
type Status = CannabisComplianceStatus | undefined;

const hasTicket = (status: Status) => status?.retailDispenseTicketId != null;
const statusError = (status: Status) => new Error(cannabisCheckoutStatusMessage(status?.status, status?.errorMessage));

function isGapPending(status: Status, orderId: number): boolean {
  return status?.status === 'GAP_PENDING' && status.orderId === orderId && !hasTicket(status);
}

function isLocalOnly(status: Status): boolean {
  return textOf(status?.captureMode).toUpperCase() === 'LOCAL_ONLY' && !hasTicket(status);
}

function dispenseRequestOf(payload: UnknownRecord): CannabisDispenseRequest {
  const { medical, cardId } = medicalContext(payload);
  const quoteId = trimmedText(payload.cannabisQuoteId);
  const cartHash = trimmedText(payload.cannabisCartHash);
  if (!quoteId || !cartHash)
    throw new Error('A current authoritative purchase-limit quote is required before payment.');
  return {
    quoteId,
    cartHash,
    saleMode: medical ? 'MEDICAL' : 'ADULT_USE',
    customerType: medical ? 'medical' : 'adult-use',
    medicalCannabisCardId: medical ? cardId : null,
    dispenseType: 'in-store',
    roomType: payload.cannabisRoomType === 'consumption' ? 'consumption' : 'retail',
  };
}

/** These words lock the ticket to its order: with another cart the state could get the sale a second time. */
function outcomeOpen(cause: unknown): never {
  throw new Error(CANNABIS_CHECKOUT_PENDING_MESSAGE, { cause });
}

const refused = (failure: object) => Object.assign(failure, { isDispenseRefused: true });

/** The state's system has refused the sale, so it holds nothing of it. Also when the failure got other words since. */
export function wasDispenseRefused(failure: unknown): boolean {
  const { isDispenseRefused, cause } = asRecord(failure);
  return isDispenseRefused === true || (cause != null && wasDispenseRefused(cause));
}

const readStatus = (orderId: number): Promise<Status> =>
  brivelApi.cannabisCompliance.status(orderId).catch(outcomeOpen);

async function dispense(orderId: number, request: CannabisDispenseRequest): Promise<CannabisComplianceStatus> {
  const reply = await sentDispenses
    .follow(orderId, () => brivelApi.cannabisCompliance.dispense(orderId, request))
    .catch((error: unknown) => (isAnswer(error) ? Promise.reject(refused(asRecord(error))) : outcomeOpen(error)));
  if (reply?.status === 'COMPLETE') return reply;
  // Only a definite failure carries its code. A pending dispense may yet go through, so it must never become a gap sale.
  throw reply?.status === 'FAILED'
    ? refused(Object.assign(statusError(reply), { code: reply.errorCode }))
    : statusError(reply);
}

/** A completed reply counts only when the service's own record of the order says the same. */
async function confirm(orderId: number, reply: CannabisComplianceStatus): Promise<CannabisDispenseOutcome> {
  const status = await readStatus(orderId);
  if (status?.status === 'COMPLETE' && status.orderId === orderId && reply.orderId === orderId) {
    if (isLocalOnly(reply) && isLocalOnly(status)) return 'LOCAL_ONLY';
    if (hasTicket(reply) && status.retailDispenseTicketId === reply.retailDispenseTicketId) return 'RLD';
  }
  if (isPendingComplianceStatus(status?.status)) throw new Error(CANNABIS_CHECKOUT_PENDING_MESSAGE);
  throw new Error(`${RLD_DISPENSE_UNCONFIRMED}. Payment was not attempted; reconcile this order before retrying.`);
}

async function fallBackToGapSale(orderId: number): Promise<CannabisDispenseOutcome> {
  const gap: Status = await brivelApi.cannabisCompliance.convertOrderToGapFallback(orderId);
  if (gap?.status === 'COMPLETE') return confirm(orderId, gap);
  if (!isGapPending(gap, orderId)) throw statusError(gap);
  if (isGapPending(await readStatus(orderId), orderId)) return 'LOCAL_ONLY';
  throw new Error('Gap fallback could not be confirmed. Payment was not attempted.');
}

/** Dispenses a saved order to the regulator. No tender may be recorded unless this has answered. */
export async function submitCannabisComplianceBeforePayment({
  orderId,
  storeId,
  checkoutPayload,
}: CannabisComplianceSubmission): Promise<CannabisDispenseOutcome> {
  const payload = asRecord(checkoutPayload);
  if (payload.testMode === true || payload.cannabisGapSale === true || !isCannabisSaleEligiblePayload(payload))
    return null;

  const capabilities = await brivelApi.cannabisCompliance.capabilities(storeId);
  if (resolveCannabisComplianceProvider(capabilities) === 'BLOCKED')
    throw new Error(CANNABIS_CHECKOUT_READINESS_MESSAGE);

  return dispense(orderId, dispenseRequestOf(payload)).then(
    (reply) => confirm(orderId, reply),
    (error: unknown) => {
      if (capabilities.gapSalesEnabled !== true || !cannabisDispenseFailureAllowsGap(error)) throw error;
      return fallBackToGapSale(orderId);
    },
  );
}

/** The regulator has heard of the sale before the payment; nothing is sent to it afterwards. */
export function submitCannabisComplianceAfterPayment(_submission: CannabisComplianceSubmission): Promise<void> {
  return Promise.resolve();
}
