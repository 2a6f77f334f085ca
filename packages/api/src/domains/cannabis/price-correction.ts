import { isRecord, numberOr, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';

export interface RldPriceCorrectionRequest {
  readonly totalIncludingTax: number;
  readonly reason: string;
  readonly actualCashCollected?: number;
}

export interface RldPriceCorrectionConfirmation extends RldPriceCorrectionRequest {
  readonly previewToken: unknown;
}

/** A sale at its corrected total, in dollars. */
export interface RldPriceCorrectionFigures {
  readonly originalTotal: number;
  readonly subtotal: number;
  readonly tax: number;
  readonly exciseTax: number;
  readonly totalIncludingTax: number;
  /** The correction leaves them as they are. */
  readonly recordedPayments: number;
  readonly actualCashCollected?: number;
}

export type RldPriceCorrectionPreview = RldPriceCorrectionFigures & RldPriceCorrectionConfirmation;

export interface RldPriceCorrectionStatus extends RldPriceCorrectionFigures {
  /** Anything but "COMPLETE" is pending. */
  readonly status: string;
  readonly message: string;
}

function figuresOf(reply: UnknownRecord): RldPriceCorrectionFigures {
  return {
    originalTotal: numberOr(reply.originalTotal, 0),
    subtotal: numberOr(reply.subtotal, 0),
    tax: numberOr(reply.tax, 0),
    exciseTax: numberOr(reply.exciseTax, 0),
    totalIncludingTax: numberOr(reply.totalIncludingTax, 0),
    recordedPayments: numberOr(reply.recordedPayments, 0),
    actualCashCollected: statedNumber(reply.actualCashCollected) ?? undefined,
  };
}

export function readPriceCorrectionPreview(reply: unknown): RldPriceCorrectionPreview {
  if (!isRecord(reply)) throw new Error('The correction could not be completed.');
  return { ...figuresOf(reply), reason: textOf(reply.reason), previewToken: reply.previewToken };
}

/** Null when the order has no correction. */
export function readPriceCorrectionStatus(reply: unknown): RldPriceCorrectionStatus | null {
  return isRecord(reply) ? { ...figuresOf(reply), status: textOf(reply.status), message: textOf(reply.message) } : null;
}
