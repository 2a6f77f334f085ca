import { asRecord, numberOr, recordsIn, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';

/** One line of a refused order, with the figures from which the regulator worked out its grams. Null: not reported. */
export interface MetadataGapLine {
  readonly orderDetailId: number;
  readonly productId: number;
  readonly productName: string;
  readonly orderQuantity: number;
  readonly localPackageAmount: number | null;
  readonly localPackageUnit: string;
  readonly rldPackageAmount: number | null;
  readonly rldPackageUnit: string;
  readonly thcMgPerGram: number | null;
  readonly thcMgPerPackage: number | null;
  /** Grams for one unit: THC per package divided by THC per gram. */
  readonly rldInferredWeight: number | null;
  readonly calculatedLineGrams: number | null;
  readonly rldInventoryId: number | null;
  readonly barcode: string;
  /** Dollars that a gap sale keeps out of the regulator's report. */
  readonly excludedDollarAmount: number;
}

/** How a gap sale would split a saved order. */
export interface MetadataGapSalePreview {
  readonly storeId: number | null;
  /** Names this very split; the authorisation must repeat it. */
  readonly authorizationFingerprint: string;
  readonly reportedRldGrams: number | null;
  readonly localOrderGrams: number | null;
  /** Still reported to the regulator. */
  readonly validLines: readonly MetadataGapLine[];
  /** Sold from the store's own stock only. */
  readonly affectedLines: readonly MetadataGapLine[];
}

export interface MetadataGapSaleAuthorizationRequest {
  readonly reason: string;
  readonly managerOverrideId: number;
  readonly managerApprovalToken: string | null | undefined;
  readonly authorizationFingerprint: string;
}

function readLine(line: UnknownRecord): MetadataGapLine {
  return {
    orderDetailId: numberOr(line.orderDetailId, 0),
    productId: numberOr(line.productId, 0),
    productName: textOf(line.productName),
    orderQuantity: numberOr(line.orderQuantity, 0),
    localPackageAmount: statedNumber(line.localPackageAmount),
    localPackageUnit: textOf(line.localPackageUnit),
    rldPackageAmount: statedNumber(line.rldPackageAmount),
    rldPackageUnit: textOf(line.rldPackageUnit),
    thcMgPerGram: statedNumber(line.thcMgPerGram),
    thcMgPerPackage: statedNumber(line.thcMgPerPackage),
    rldInferredWeight: statedNumber(line.rldInferredWeight),
    calculatedLineGrams: statedNumber(line.calculatedLineGrams),
    rldInventoryId: statedNumber(line.rldInventoryId),
    barcode: textOf(line.barcode),
    excludedDollarAmount: numberOr(line.excludedDollarAmount, 0),
  };
}

export function readMetadataGapSalePreview(reply: unknown): MetadataGapSalePreview {
  const preview = asRecord(reply);
  return {
    storeId: statedNumber(preview.storeId),
    authorizationFingerprint: textOf(preview.authorizationFingerprint),
    reportedRldGrams: statedNumber(preview.reportedRldGrams),
    localOrderGrams: statedNumber(preview.localOrderGrams),
    validLines: recordsIn(preview.validLines).map(readLine),
    affectedLines: recordsIn(preview.affectedLines).map(readLine),
  };
}
