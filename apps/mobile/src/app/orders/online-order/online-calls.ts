import { brivelApi } from '@brivel/api';
import { asRecord, numberOr, recordsIn, statedNumber, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { OnlineOrderState, OrderAmendmentChange } from './online-state';

/** A commit sends the very request that was previewed. */
export interface OrderAmendmentRequest {
  readonly expectedRevision: number;
  readonly operationId: string;
  readonly reason: string;
  readonly customerAgreement?: string;
  readonly changes: readonly OrderAmendmentChange[];
}

export interface OrderAmendmentPreview {
  /** As it would be after the change, as is the order. */
  readonly state: OnlineOrderState;
  readonly order: { readonly orderDetailsModelList: readonly { quantity: number; productName: string }[] };
  readonly deltaCents: number;
  readonly withinAllowance: boolean;
}

export interface OrderAmendmentRecord {
  readonly revision: number;
  readonly reason: string;
  readonly deltaCents: number;
}

export type FinalizeAction = 'PREPARED' | 'PICKUP' | 'DELIVERY';

const ORDERS = { domain: 'orders' } as const;
const FRESH = { ...ORDERS, skipCache: true } as const;

const statedFlag = (value: unknown) => (typeof value === 'boolean' ? value : undefined);

function readState(reply: unknown): OnlineOrderState {
  const state = asRecord(reply);
  const { status, captureBefore } = state;
  // An answer without a status would pass for an order that the online workflow manages.
  if (typeof status !== 'string' || !status) throw new Error('The online order’s state could not be read.');
  return {
    status,
    revision: numberOr(state.revision, 0),
    amendmentEligible: statedFlag(state.amendmentEligible),
    marketplace: state.marketplace === true,
    workflowManaged: statedFlag(state.workflowManaged),
    captureBefore: typeof captureBefore === 'number' ? captureBefore : textOf(captureBefore) || null,
    allowSubstitutions: state.allowSubstitutions === true,
    allowNoteExtras: state.allowNoteExtras === true,
    currentTotalCents: numberOr(state.currentTotalCents, 0),
    extraLimitCents: numberOr(state.extraLimitCents, 0),
    paymentMessage: textOf(state.paymentMessage) || undefined,
    handoffReady: state.handoffReady === true,
  };
}

export const newOnlineOperationId = (): string => device.randomUUID();

export async function fetchOnlineOrderState(orderId: number): Promise<OnlineOrderState> {
  return readState(await brivelApi.client.get(`order/${orderId}/online-state`, FRESH));
}

export async function fetchOrderAmendments(orderId: number): Promise<OrderAmendmentRecord[]> {
  return recordsIn(await brivelApi.client.get(`order/${orderId}/amendments`, FRESH)).map((entry) => ({
    revision: numberOr(entry.revision, 0),
    reason: textOf(entry.reason),
    deltaCents: statedNumber(entry.deltaCents) ?? numberOr(entry.totalCents, 0) - numberOr(entry.previousTotalCents, 0),
  }));
}

export async function previewOrderAmendment(
  orderId: number,
  request: OrderAmendmentRequest,
): Promise<OrderAmendmentPreview> {
  const reply = asRecord(await brivelApi.client.post(`order/${orderId}/amendments/preview`, request, ORDERS));
  const orderDetailsModelList = recordsIn(asRecord(reply.order).orderDetailsModelList).map((line) => ({
    quantity: numberOr(line.quantity, 0),
    productName: textOf(line.productName),
  }));
  return {
    state: readState(reply.state),
    order: { orderDetailsModelList },
    deltaCents: numberOr(reply.deltaCents, 0),
    withinAllowance: reply.withinAllowance === true,
  };
}

export async function commitOrderAmendment(orderId: number, request: OrderAmendmentRequest): Promise<void> {
  const options = { ...ORDERS, idempotencyKey: request.operationId };
  await brivelApi.client.post(`order/${orderId}/amendments`, request, options);
}

/** Lets the service take the final payment. Sent again with the same operation id, it is the same request. */
export async function finalizeOnlineOrder(
  orderId: number,
  expectedRevision: number,
  operationId: string,
  action: FinalizeAction,
): Promise<OnlineOrderState> {
  const options = { ...ORDERS, idempotencyKey: operationId };
  const body = { expectedRevision, operationId, action };
  return readState(await brivelApi.client.post(`order/${orderId}/finalize`, body, options));
}
