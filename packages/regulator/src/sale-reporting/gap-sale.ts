import { statedNumber, textOf, trimmedText } from '@brivel/core/values';
import type { CannabisComplianceStatus } from '@brivel/records';

// A metadata gap sale: the regulator refused the sale for its gram total or a held product, and a manager
// authorised it with the affected lines kept in the store's own records.

type Status = Partial<CannabisComplianceStatus> | null | undefined;

export interface CannabisGramLimitError {
  message: string;
  limitGrams: number;
  currentGrams: number;
}

type PreviewLines = readonly { calculatedLineGrams?: unknown }[] | null;

export interface MetadataGapPreviewTotals {
  reportedRldGrams?: unknown;
  validLines?: PreviewLines;
  affectedLines?: PreviewLines;
}

/** By how many grams two totals may differ and still agree. */
export const CANNABIS_GRAM_TOTAL_TOLERANCE = 0.5;

const GRAM_LIMIT_REFUSAL =
  /Cannabis\s+Grams\s+total\s+cannot\s+exceed\s+([\d,.]+)\s*grams?\.\s*Current\s+total:\s*([\d,.]+)\s*grams?/i;

/** Null and blank are no amount; as 0 they could prove a total that nobody reported. */
function gramsOf(value: unknown): number {
  return statedNumber(value) ?? Number.NaN;
}

/** Whether the order has reached the regulator, so that its compliance card has something to show. */
export function shouldShowRldCompliance(status: Status): boolean {
  if (status?.retailDispenseTicketId != null) return true;
  return (status?.attempts ?? []).some(
    (attempt) =>
      trimmedText(attempt.operation).toUpperCase() === 'DISPENSE' &&
      trimmedText(attempt.status).toUpperCase() === 'COMPLETE' &&
      attempt.retailDispenseTicketId != null,
  );
}

export function parseCannabisGramLimitError(text: unknown): CannabisGramLimitError | null {
  if (typeof text !== 'string') return null;
  const [, limit, current] = GRAM_LIMIT_REFUSAL.exec(text) ?? [];
  const limitGrams = gramsOf(limit?.replace(/,/g, ''));
  const currentGrams = gramsOf(current?.replace(/,/g, ''));
  if (Number.isNaN(limitGrams) || Number.isNaN(currentGrams)) return null;
  return { message: text.trim(), limitGrams, currentGrams };
}

export function isAuthorizedMetadataGapSale(status: Status): boolean {
  if (!status || !['HYBRID', 'LOCAL_ONLY'].includes(textOf(status.captureMode).toUpperCase())) return false;
  if (status.errorCode === 'RLD_REPORTING_HOLD' || status.errorCode === 'RLD_GRAM_LIMIT_REJECTION') return true;
  return (status.attempts ?? []).some(
    (attempt) =>
      attempt.operation === 'DISPENSE' &&
      attempt.status === 'FAILED' &&
      parseCannabisGramLimitError(attempt.errorMessage) !== null,
  );
}

/** Whether the preview's lines account for the very total that the regulator refused. */
export function metadataGapPreviewProvesReportedTotal(
  preview: MetadataGapPreviewTotals | null | undefined,
  expectedGrams: number,
): boolean {
  const lines = [...(preview?.validLines ?? []), ...(preview?.affectedLines ?? [])];
  const lineGrams = lines.reduce((sum, line) => sum + gramsOf(line.calculatedLineGrams), 0);
  const reportedGrams = gramsOf(preview?.reportedRldGrams);
  const agrees = (grams: number) => Math.abs(grams - reportedGrams) <= CANNABIS_GRAM_TOTAL_TOLERANCE;
  return lines.length > 0 && agrees(expectedGrams) && agrees(lineGrams);
}
