import type { SqlDatabase } from '@brivel/device';
import { CASH_STATES, type NativeCashState } from './cash-row';
import { cashLocalId } from './ids';
import { storedState, storedText } from './stored-columns';

/** What a list shows of a cash sale. */
export interface NativeCashSummary {
  readonly localId: number;
  readonly clientSaleId: string;
  /** Who took the cash. Everybody at a register shares its ledger. */
  readonly cashierId: number;
  readonly state: NativeCashState;
  readonly amountCents: number;
  readonly businessType: string | null;
  /** Null until the service has the sale. */
  readonly complianceStatus: string | null;
  readonly error: string | null;
}

/** Every sale that wasn't cancelled, oldest first. The orders stay in the database: they are most of its bytes. */
export async function readCashSummaries(database: SqlDatabase, owner: string): Promise<NativeCashSummary[]> {
  const { rows } = await database.execute(
    `SELECT local_id, id, state, last_error,
       json_extract(payload, '$.cashierId') AS cashier_id,
       json_extract(payload, '$.amountCents') AS amount_cents,
       json_extract(payload, '$.businessType') AS business_type,
       json_extract(server_receipt, '$.complianceStatus') AS compliance_status
     FROM native_cash_sales WHERE scope = ? AND state <> 'CANCELLED' ORDER BY local_id`,
    [owner],
  );
  return rows.map((row) => ({
    localId: cashLocalId(Number(row.local_id)),
    clientSaleId: String(row.id),
    cashierId: Number(row.cashier_id),
    state: storedState(row.state, CASH_STATES),
    amountCents: Number(row.amount_cents),
    businessType: storedText(row.business_type),
    complianceStatus: storedText(row.compliance_status),
    error: storedText(row.last_error),
  }));
}
