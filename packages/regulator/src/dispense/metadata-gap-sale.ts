import { brivelApi, type MetadataGapSalePreview } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';
import { isRecord, positiveIdOf } from '@brivel/core/values';
import type { CannabisComplianceStatus, CartLineItem } from '@brivel/records';
import { makeRequestKey } from '@brivel/sale-rules';
import { metadataGapPreviewProvesReportedTotal } from '../sale-reporting';

export interface MetadataGapSaleAuthorization {
  readonly orderId: number;
  /** The total that the regulator named when it refused the dispense. */
  readonly expectedReportedGrams: number;
  readonly reason: string;
  readonly managerId: number | string;
  readonly managerPin: string;
  /** The split that the manager saw. Without one it is read now. */
  readonly preview?: MetadataGapSalePreview | null;
}

const MIN_NOTE_LENGTH = 10;
const MAX_NOTE_LENGTH = 1000;

function requiredNote(text: string, label: string): string {
  const note = text.trim();
  if (note.length < MIN_NOTE_LENGTH) throw new Error(`${label} must be at least ${MIN_NOTE_LENGTH} characters.`);
  if (note.length > MAX_NOTE_LENGTH)
    throw new Error(`${label} cannot exceed ${MAX_NOTE_LENGTH.toLocaleString()} characters.`);
  return note;
}

function activeCashierId(): number {
  const cashierId = positiveIdOf(getActiveCashierSession().cashierId);
  if (cashierId === null) throw new Error('An active cashier must sign in before authorizing a compliance gap sale.');
  return cashierId;
}

/** An empty or unreadable reply grants nothing. */
function assertAnswered(reply: unknown): void {
  if (!isRecord(reply)) throw new Error('The gap sale could not be authorized.');
}

/** Whether the split accounts for the refused total and has a line to keep back. */
export function previewAllowsMetadataGapSale(preview: MetadataGapSalePreview, expectedGrams: number): boolean {
  return metadataGapPreviewProvesReportedTotal(preview, expectedGrams) && preview.affectedLines.length > 0;
}

export async function previewMobileMetadataGapSale(
  orderId: number,
  expectedReportedGrams: number,
): Promise<MetadataGapSalePreview> {
  const preview = await brivelApi.cannabisCompliance.previewMetadataGapSale(orderId);
  if (previewAllowsMetadataGapSale(preview, expectedReportedGrams)) return preview;
  throw new Error(
    'The saved RLD failure does not match this order. Refresh RLD inventory and retry, or contact support.',
  );
}

/** Takes no payment: the saved order stays unpaid, and the cashier charges it afterwards. */
export async function authorizeMobileMetadataGapSale(
  request: MetadataGapSaleAuthorization,
): Promise<CannabisComplianceStatus> {
  const { orderId, expectedReportedGrams, managerPin } = request;
  const reason = requiredNote(request.reason, 'Gap-sale reason');
  const managerId = positiveIdOf(request.managerId);
  if (managerId === null || !managerPin.trim())
    throw new Error('Enter the approving manager or administrator user ID and PIN.');
  const cashierId = activeCashierId();

  const preview = request.preview ?? (await previewMobileMetadataGapSale(orderId, expectedReportedGrams));
  if (!previewAllowsMetadataGapSale(preview, expectedReportedGrams))
    throw new Error('The authoritative RLD split changed. Refresh the preview before continuing.');

  const override = await brivelApi.posPolicy.requestManagerOverride({
    cashierId,
    storeId: preview.storeId,
    amount: preview.affectedLines.reduce((sum, line) => sum + line.excludedDollarAmount, 0),
    reason,
    requestKey: makeRequestKey(`mobile-rld-metadata-gap-${orderId}`),
    discountFingerprint: preview.authorizationFingerprint,
    transactionType: 'RLD_METADATA_GAP_SALE',
    entityType: 'ORDER',
    entityId: orderId,
  });
  assertAnswered(override);
  const approval = await brivelApi.posPolicy.approveManagerOverride(override.id, managerId, managerPin);
  assertAnswered(approval);
  if (activeCashierId() !== cashierId)
    throw new Error('The active cashier changed. Start gap-sale authorization again.');

  const status = await brivelApi.cannabisCompliance.authorizeMetadataGapSale(orderId, {
    reason,
    managerOverrideId: approval.id,
    managerApprovalToken: approval.approvalToken,
    authorizationFingerprint: preview.authorizationFingerprint,
  });
  assertAnswered(status);
  return status;
}

/** No caller in the app. */
export function loadMobileMetadataGapSales(storeId: number) {
  return brivelApi.cannabisCompliance.metadataGapSales(storeId);
}

/** No caller in the app. */
export async function markMobileMetadataGapUpstreamCorrected(gapSaleId: number, note: string) {
  const checked = requiredNote(note, 'Reconciliation note');
  return brivelApi.cannabisCompliance.markMetadataGapUpstreamCorrected(gapSaleId, checked);
}

/** No caller in the app. */
export async function resolveMobileMetadataGapSale(gapSaleId: number, note: string) {
  return brivelApi.cannabisCompliance.resolveMetadataGapSale(gapSaleId, requiredNote(note, 'Resolution note'));
}

/** The ticket's line for a line of the preview. It never guesses between two lines of one product. */
export function findCannabisGapCartLine(
  cart: readonly CartLineItem[],
  orderDetailId: number,
  productId: number,
): CartLineItem {
  const lines = cart.filter((line) => line.lineType !== 'custom');
  const saved = lines.find((line) => line.originalOrderDetailId === orderDetailId);
  if (saved) return saved;

  const [only, another] = lines.filter((line) => line.productId === productId);
  if (!only) throw new Error('The affected cart line changed. Refresh the order before trying payment again.');
  if (another)
    throw new Error(
      'Multiple cart lines use this product. Close this warning and edit the affected line directly in the cart.',
    );
  return only;
}
