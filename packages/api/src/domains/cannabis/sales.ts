import { isRecord, trimmedText } from '@brivel/core/values';
import type {
  CannabisComplianceAttempt,
  CannabisComplianceStatus,
  CannabisDispenseRequest,
  PurchaseLimitQuote,
  PurchaseLimitQuoteRequest,
} from '@brivel/records';
import type { ApiRequestOptions } from '../../client';
import { withQuery, type Id, type Moment } from '../../paths';
import { LONG_WORK, operations, orNull, type RequestBody, type ServiceCalls } from '../support';
import { withRldCheckoutMessage } from './checkout-messages';
import { COMPLIANCE_WRITE, compliancePath, NEEDED_BY_SALE, ordersWrite, UNCACHED_READ } from './compliance-calls';
import { hasDispenseTicket, mergeActionsIntoAttempts } from './dispense-audit';
import { readMetadataGapSalePreview, type MetadataGapSaleAuthorizationRequest } from './metadata-gap-sale';
import type { RldPriceCorrectionConfirmation, RldPriceCorrectionRequest } from './price-correction';

/** The regulator's word on a medical card and its statewide balance, in medical units. */
export interface MedicalVerificationReply {
  /** Only "VERIFIED" lets the patient buy. */
  readonly status: string;
  readonly authoritative?: boolean | null;
  readonly verificationId?: string | null;
  readonly provider: string;
  /** Epoch milliseconds. */
  readonly checkedAt: number;
  readonly cardType?: string | null;
  readonly usedLast90Days?: number | null;
  readonly remaining?: number | null;
}

type SearchFields = Readonly<Record<string, string | number | null | undefined>>;

export function saleOperations(api: ServiceCalls) {
  const orderStep = (stepPath: string, body: RequestBody) =>
    withRldCheckoutMessage(api.post<CannabisComplianceStatus>(stepPath, body, COMPLIANCE_WRITE));
  const readStatus = (orderId: Id, options: ApiRequestOptions) =>
    api.get<CannabisComplianceStatus>(compliancePath`orders/${orderId}/status`, options);
  const actions = (orderId: Id) =>
    api.get<CannabisComplianceAttempt[]>(compliancePath`orders/${orderId}/actions`, UNCACHED_READ);

  /** The status with the messages that were exchanged with the regulator, where they can be had. */
  async function statusWithAudit(orderId: Id): Promise<CannabisComplianceStatus> {
    const current = await readStatus(orderId, UNCACHED_READ);
    if (!current || !hasDispenseTicket(current)) return current;
    const log = await orNull(() => actions(orderId));
    const logged = Array.isArray(log) ? log.filter((action) => isRecord(action)) : [];
    if (logged.length === 0) return current;
    return { ...current, attempts: mergeActionsIntoAttempts(current.attempts ?? [], logged) };
  }

  return operations({
    // Patients and quotes
    /** Read the reply with `readMedicalCardValidation`. */
    validateMedicalCard: (storeId: Id, cardId: string) =>
      api.post(
        compliancePath`medical-card-validations`,
        { storeId, medicalCannabisCardId: cardId.trim() },
        COMPLIANCE_WRITE,
      ),
    verifyMedicalPatient: (storeId: Id, body: { readonly medicalCannabisCardId: string }) =>
      api.post<MedicalVerificationReply>(
        compliancePath`stores/${storeId}/medical-verifications`,
        body,
        COMPLIANCE_WRITE,
      ),
    purchaseLimitQuote: (storeId: Id, body: PurchaseLimitQuoteRequest) =>
      api.post<PurchaseLimitQuote>(compliancePath`stores/${storeId}/purchase-limit-quotes`, body, COMPLIANCE_WRITE),

    // The dispense and what follows it
    dispense: (orderId: Id, body: CannabisDispenseRequest) =>
      orderStep(compliancePath`orders/${orderId}/dispense`, body),
    checkoutSavedOrder: (orderId: Id) => orderStep(compliancePath`orders/${orderId}/checkout`, {}),
    convertOrderToGapFallback: (orderId: Id) => orderStep(compliancePath`orders/${orderId}/gap-fallback`, {}),
    reconcile: (orderId: Id) => orderStep(compliancePath`orders/${orderId}/reconcile`, {}),
    compensatePaymentFailure: (orderId: Id) =>
      orderStep(compliancePath`orders/${orderId}/compensate-payment-failure`, {}),
    voidDispense: (orderId: Id, voidReason: string) =>
      orderStep(compliancePath`orders/${orderId}/void`, { voidReason }),
    status: (orderId: Id) => readStatus(orderId, NEEDED_BY_SALE),
    statusWithAudit,
    actions,
    orderLookup: (storeId: Id, fields: SearchFields) =>
      api.get(orderLookupPath(storeId, fields), { ...UNCACHED_READ, ...LONG_WORK }),

    // Ticket voids with replacement orders
    ticketVoidStatus: (orderId: Id) => api.get(compliancePath`orders/${orderId}/ticket-void`, UNCACHED_READ),
    voidTicketAndDeleteOrder: (orderId: Id, ticketId: Id, reason: string) =>
      api.post(compliancePath`orders/${orderId}/ticket-void`, { ticketId, reason }, ordersWrite('voidRldTicket')),
    resumeTicketVoid: (orderId: Id) =>
      api.post(compliancePath`orders/${orderId}/ticket-void/resume`, {}, ordersWrite('voidRldTicket')),
    createTicketReplacementDraft: (orderId: Id) =>
      api.post(compliancePath`orders/${orderId}/ticket-void/replacement-draft`, {}, ordersWrite('voidRldTicket')),
    linkTicketReplacement: (orderId: Id, replacementOrderId: Id) =>
      api.post(
        compliancePath`orders/${orderId}/ticket-void/replacement`,
        { orderId: replacementOrderId },
        ordersWrite('voidRldTicket'),
      ),

    // Gap sales
    gapOrders: (storeId: Id) => api.get(compliancePath`stores/${storeId}/gap-orders`, UNCACHED_READ),
    prepareGapReplay: (orderId: Id, body: RequestBody = {}) =>
      api.post(compliancePath`orders/${orderId}/gap-replay/prepare`, body, COMPLIANCE_WRITE),
    previewMetadataGapSale: async (orderId: Id) =>
      readMetadataGapSalePreview(
        await api.post(compliancePath`orders/${orderId}/metadata-gap-sale/preview`, {}, UNCACHED_READ),
      ),
    authorizeMetadataGapSale: (orderId: Id, body: MetadataGapSaleAuthorizationRequest) =>
      api.post<CannabisComplianceStatus>(
        compliancePath`orders/${orderId}/metadata-gap-sale/authorize`,
        body,
        ordersWrite('authorizeMetadataGapSale'),
      ),
    metadataGapSales: (storeId: Id) => api.get(compliancePath`stores/${storeId}/metadata-gap-sales`, UNCACHED_READ),
    paidGapSaleCount: (storeId: Id, from: Moment, to: Moment, signal?: AbortSignal) =>
      api.get(compliancePath`stores/${storeId}/gap-sales/count?from=${from}&to=${to}`, { ...UNCACHED_READ, signal }),
    markMetadataGapUpstreamCorrected: (gapSaleId: Id, note: string) =>
      api.post(
        compliancePath`metadata-gap-sales/${gapSaleId}/mark-upstream-corrected`,
        { note },
        ordersWrite('reconcileMetadataGapSale'),
      ),
    resolveMetadataGapSale: (gapSaleId: Id, note: string) =>
      api.post(
        compliancePath`metadata-gap-sales/${gapSaleId}/resolve`,
        { note },
        ordersWrite('reconcileMetadataGapSale'),
      ),

    // Price corrections. Read the replies with `readPriceCorrectionPreview` and `readPriceCorrectionStatus`.
    priceCorrectionStatus: (orderId: Id) => api.get(compliancePath`orders/${orderId}/price-correction`, UNCACHED_READ),
    previewPriceCorrection: (orderId: Id, body: RldPriceCorrectionRequest) =>
      api.post(compliancePath`orders/${orderId}/price-correction/preview`, body, UNCACHED_READ),
    confirmPriceCorrection: (orderId: Id, body: RldPriceCorrectionConfirmation) =>
      api.post(compliancePath`orders/${orderId}/price-correction`, body, ordersWrite('correctOrderTotal')),
    resumePriceCorrection: (orderId: Id) =>
      api.post(compliancePath`orders/${orderId}/price-correction/resume`, {}, ordersWrite('correctOrderTotal')),

    // Online orders
    onlineOrders: (storeId: Id, filters: SearchFields = {}, signal?: AbortSignal) =>
      api.get(onlineOrdersPath(storeId, filters), { ...UNCACHED_READ, signal }),
    transitionOnlineOrder: (
      onlineOrderId: Id,
      version: number,
      targetState: string,
      reason?: string | null,
      deliverySelection?: RequestBody | null,
      preparation?: RequestBody | null,
    ) =>
      api.post(
        compliancePath`online-orders/${onlineOrderId}/transitions`,
        { version, targetState, reason, deliverySelection, preparation },
        COMPLIANCE_WRITE,
      ),
    reconcileOnlineOrder: (onlineOrderId: Id) =>
      api.post(compliancePath`online-orders/${onlineOrderId}/reconcile`, {}, COMPLIANCE_WRITE),
  });
}

function orderLookupPath(storeId: Id, fields: SearchFields): string {
  const query: Record<string, Id> = { storeId };
  for (const [name, value] of Object.entries(fields)) {
    const text = trimmedText(value);
    if (text) query[name] = text;
  }
  return withQuery(compliancePath`orders/lookup`, query);
}

function onlineOrdersPath(storeId: Id, filters: SearchFields): string {
  const chosen = Object.entries(filters).filter(([, value]) => value && value !== 'ALL');
  return withQuery(compliancePath`online-orders`, { storeId, page: 0, size: 100, ...Object.fromEntries(chosen) });
}
