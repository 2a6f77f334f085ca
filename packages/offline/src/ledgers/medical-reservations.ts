import { serviceClock } from '@brivel/api';
import type { SqlExecutor } from '@brivel/device';

/** Medical units that an offline sale holds against the patient's cached balance. */
export interface MedicalReservation {
  /** A hash of business, store, patient and card. */
  readonly subject: string;
  readonly units: number;
  /** The balance before this sale; null when unknown. */
  readonly cachedRemaining: number | null;
  /** When that balance was read; 0 when unknown. */
  readonly checkedAt: number;
}

/** Sums of fractions must not tip a sale that exactly uses up the balance. */
const UNIT_TOLERANCE = 0.000001;
const CLOCK_TOLERANCE_MS = 5000;

/** Call it inside the sale's transaction, or two sales could both take the last units. */
export async function reserveUnits(sql: SqlExecutor, saleId: string, reservation: MedicalReservation): Promise<void> {
  const { subject, units, cachedRemaining, checkedAt } = reservation;
  if (!Number.isFinite(units) || units < 0) throw new Error('Invalid medical reservation.');

  const { rows } = await sql.execute('SELECT TOTAL(units) AS held FROM native_cash_reservations WHERE subject = ?', [
    subject,
  ]);
  if (cachedRemaining !== null && Number(rows[0]?.held) + units > cachedRemaining + UNIT_TOLERANCE) {
    throw new Error('This sale exceeds the cached medical balance after this device’s pending sales.');
  }
  await sql.execute(
    'INSERT INTO native_cash_reservations (sale_id, subject, units, balance_checked_at) VALUES (?, ?, ?, ?)',
    [saleId, subject, units, checkedAt],
  );
}

export async function dropReservation(sql: SqlExecutor, saleId: string): Promise<void> {
  await sql.execute('DELETE FROM native_cash_reservations WHERE sale_id = ?', [saleId]);
}

/** From now on a balance read from the regulator counts this sale, if it has it at all. */
export async function noteLastWord(sql: SqlExecutor, saleId: string): Promise<void> {
  await sql.execute('INSERT OR IGNORE INTO native_cash_balance_checkpoints (sale_id, accepted_at) VALUES (?, ?)', [
    saleId,
    serviceClock.now(),
  ]);
}

/** Releases the units of those sales that a balance read at `checkedAt` already counts. */
export async function releaseCountedUnits(sql: SqlExecutor, owner: string, subject: string, checkedAt: number) {
  if (!Number.isFinite(checkedAt) || checkedAt > serviceClock.now() + CLOCK_TOLERANCE_MS) {
    throw new Error('Invalid authoritative balance checkpoint.');
  }
  await sql.execute(
    `DELETE FROM native_cash_reservations WHERE subject = ? AND EXISTS (
       SELECT 1 FROM native_cash_balance_checkpoints AS accepted
       JOIN native_cash_sales AS sale ON sale.id = accepted.sale_id
       WHERE accepted.sale_id = native_cash_reservations.sale_id AND accepted.accepted_at <= ? AND sale.scope = ?
     )`,
    [subject, checkedAt, owner],
  );
}
