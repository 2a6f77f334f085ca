// No caller in the app.
import { numberOr } from '@brivel/core/values';

type Amount = number | string | null;

/** One line of a metadata gap sale, as the service lists it. */
export interface MetadataGapSaleRow {
  authorizedAt?: Amount;
  paymentStatus?: string | null;
  productId: number;
  rldInventoryId: number;
  productName: string;
  localPackageUnit?: string | null;
  currentLocalQuantity?: number | null;
  lastRldReportedQuantity?: number | null;
  quantitySold?: Amount;
  excludedDollarAmount?: Amount;
  excludedTaxAmount?: Amount;
}

export interface MetadataGapSaleSummary {
  key: string;
  productName: string;
  inventoryId: number;
  unitsSold: number;
  salesAmount: number;
  taxAmount: number;
  stockUnit?: string | null;
  currentLocalQuantity?: number | null;
  lastRldReportedQuantity?: number | null;
}

export function isPaidMetadataGapSale(row: Pick<MetadataGapSaleRow, 'paymentStatus'>): boolean {
  return row.paymentStatus === 'PAYMENT_CAPTURED_LOCAL_GAP_PENDING';
}

/** Paid gap sales added up for each product and batch. Name and stock come from the newest sale. */
export function summarizeMetadataGapSales(rows: readonly MetadataGapSaleRow[]): MetadataGapSaleSummary[] {
  const newestFirst = rows
    .filter(isPaidMetadataGapSale)
    .sort((a, b) => numberOr(b.authorizedAt, 0) - numberOr(a.authorizedAt, 0));

  const summaries = new Map<string, MetadataGapSaleSummary>();
  for (const row of newestFirst) {
    const key = `${row.productId}:${row.rldInventoryId}`;
    const summary = summaries.get(key) ?? {
      key,
      productName: row.productName,
      inventoryId: row.rldInventoryId,
      unitsSold: 0,
      salesAmount: 0,
      taxAmount: 0,
      stockUnit: row.localPackageUnit,
      currentLocalQuantity: row.currentLocalQuantity,
      lastRldReportedQuantity: row.lastRldReportedQuantity,
    };
    summary.unitsSold += numberOr(row.quantitySold, 0);
    summary.salesAmount += numberOr(row.excludedDollarAmount, 0);
    summary.taxAmount += numberOr(row.excludedTaxAmount, 0);
    summaries.set(key, summary);
  }
  return [...summaries.values()];
}
