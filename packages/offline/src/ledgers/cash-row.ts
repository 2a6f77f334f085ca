import type { NativeCashReceipt, NativeCashSale } from '@brivel/api';
import { isRecord } from '@brivel/core/values';
import { cashLocalId } from './ids';
import { type SqlRow, storedRecord, storedState, storedText } from './stored-columns';

export const CASH_STATES = ['AWAITING_CASH_CONFIRMATION', 'CASH_COLLECTED', 'CANCELLED'] as const;

export type NativeCashState = (typeof CASH_STATES)[number];

export interface NativeCashRow {
  /** -1, -2, … in the order of creation. It stands in for the order id on the receipt. */
  readonly localId: number;
  readonly sale: NativeCashSale;
  readonly state: NativeCashState;
  /** The service's latest word on the sale. */
  readonly receipt: NativeCashReceipt | null;
  readonly error: string | null;
}

const isCashSale = (value: unknown): value is NativeCashSale =>
  isRecord(value) && typeof value.clientSaleId === 'string' && isRecord(value.payload);

/** Any other answer is no acknowledgement of the cash. */
export const isCashReceipt = (value: unknown): value is NativeCashReceipt =>
  isRecord(value) && typeof value.clientSaleId === 'string' && value.financialStatus === 'CASH_RECORDED';

export const cashRow = (row: SqlRow): NativeCashRow => ({
  localId: cashLocalId(Number(row.local_id)),
  sale: storedRecord(row.payload, isCashSale),
  state: storedState(row.state, CASH_STATES),
  receipt: row.server_receipt == null ? null : storedRecord(row.server_receipt, isCashReceipt),
  error: storedText(row.last_error),
});
