import { textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { requireOrder } from '../commerce/orders/save-order';
import { type DemoOrder, type LocalDemoState, takeId } from '../commerce/state';
import type { RouteRequest } from '../routes';
import { complianceStore, type DemoLimitQuote, STATE_SYSTEM } from './compliance-store';
import { quoteSavedOrder } from './limit-quotes';

function pendingRecord(order: DemoOrder): UnknownRecord {
  return {
    orderId: order.id,
    storeId: 1,
    provider: STATE_SYSTEM,
    environment: 'LOCAL_DEMO',
    status: 'PENDING',
    attempts: [],
  };
}

function dispensedRecord(state: LocalDemoState, order: DemoOrder, quote: DemoLimitQuote): UnknownRecord {
  const now = device.clock.now();
  return {
    ...pendingRecord(order),
    status: 'COMPLETE',
    captureMode: 'LOCAL_ONLY',
    purchaseLimitQuoteId: quote.quoteId,
    cannabisQuoteId: quote.quoteId,
    purchaseLimitCartHash: quote.cartHash,
    cannabisCartHash: quote.cartHash,
    purchaseLimitCartRevision: quote.cartRevision,
    cannabisCartRevision: quote.cartRevision,
    retailDispenseTicketId: null,
    completedAt: now,
    roomType: quote.roomType,
    totalDollarAmount: order.subtotal,
    totalTaxAmount: order.tax + order.exciseTax,
    grandTotalAmount: order.totalAmount,
    attempts: [
      {
        id: takeId(state),
        operation: 'DISPENSE',
        status: 'COMPLETE',
        internalRequestId: `demo-dispense-${order.id}`,
        submittedAt: now,
        completedAt: now,
        responsePayload: JSON.stringify({ simulated: true }),
      },
    ],
  };
}

function countUnits(state: LocalDemoState, quoteId: string, direction: 1 | -1): void {
  const { quotes, quotePatients, medicalUsage } = complianceStore(state);
  const patientId = quotePatients.get(quoteId);
  const units = Number(quotes.get(quoteId)?.totals.medicalUnits ?? 0);
  if (patientId !== undefined) medicalUsage.set(patientId, (medicalUsage.get(patientId) ?? 0) + direction * units);
}

function dispense(request: RouteRequest, order: DemoOrder): UnknownRecord {
  const { state, body } = request;
  const { quotes, orders } = complianceStore(state);
  const known = orders.get(order.id);
  const earlier = known?.status === 'VOIDED' ? undefined : known;
  // The register names the quote of its cart; a saved order is judged as it stands.
  const isSavedOrder = body.quoteId == null && body.cartHash == null;
  if (isSavedOrder && earlier) return earlier;
  const quote = isSavedOrder
    ? quoteSavedOrder(request, order)
    : quotes.get(textOf(body.quoteId ?? order.cannabisQuoteId));
  if (quote?.status !== 'ALLOWED' || quote.expiresAt < device.clock.now()) {
    throw new Error('Revalidate the demo purchase-limit quote before checkout.');
  }
  if (body.cartHash != null && body.cartHash !== quote.cartHash) {
    throw new Error('Demo cart changed after purchase-limit validation.');
  }
  // A repeated dispense must not take from the patient's allotment again.
  if (earlier?.purchaseLimitQuoteId === quote.quoteId) return earlier;

  const record = dispensedRecord(state, order, quote);
  orders.set(order.id, record);
  countUnits(state, quote.quoteId, 1);
  order.biotrackDispensePending = false;
  order.biotrackDispensedAt = record.completedAt;
  return record;
}

/** Gives the patient's allotment back. */
export function voidDispense({ state }: RouteRequest, orderId: string): UnknownRecord {
  const record = complianceStore(state).orders.get(Number(orderId));
  if (record?.status !== 'COMPLETE') throw new Error('There is no dispense to void.');
  record.status = 'VOIDED';
  countUnits(state, textOf(record.purchaseLimitQuoteId), -1);
  return record;
}

/** An order's compliance record. A POST dispenses first. */
export function orderCompliance(request: RouteRequest, orderId: string): UnknownRecord | undefined {
  const { state, method } = request;
  const order = requireOrder(state, orderId);
  if (method === 'POST') return dispense(request, order);
  if (method === 'GET') return complianceStore(state).orders.get(order.id) ?? pendingRecord(order);
  return undefined;
}
