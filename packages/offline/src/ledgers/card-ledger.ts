import { isPositiveId } from '@brivel/core/values';
import type { SqlDatabase, SqlExecutor } from '@brivel/device';
import { isSameRecord } from './canonical-json';
import {
  cardRow,
  isPaymentIntentId,
  type NativeCardIntent,
  type NativeCardRow,
  type NativeCardState,
} from './card-row';
import { scrubReceiptCredentials } from './credentials';

const CARD_SCHEMA = [
  `CREATE TABLE IF NOT EXISTS native_card_intents (
    local_id INTEGER PRIMARY KEY AUTOINCREMENT,
    id TEXT NOT NULL UNIQUE,
    scope TEXT NOT NULL,
    payload TEXT NOT NULL,
    state TEXT NOT NULL,
    payment_id TEXT,
    order_id INTEGER,
    error TEXT
  )`,
  'CREATE INDEX IF NOT EXISTS native_card_scope ON native_card_intents (scope, state)',
];

/** One owner's offline card sales: no ticket is charged twice, and no collected payment is lost. */
export function createNativeCardLedger(database: SqlDatabase, owner: string) {
  async function findIn(sql: SqlExecutor, id: string): Promise<NativeCardRow | null> {
    const { rows } = await sql.execute('SELECT * FROM native_card_intents WHERE id = ? AND scope = ?', [id, owner]);
    return rows[0] ? cardRow(rows[0]) : null;
  }

  /** Oldest first. */
  async function inStates(...states: NativeCardState[]): Promise<NativeCardRow[]> {
    const { rows } = await database.execute(
      `SELECT * FROM native_card_intents INDEXED BY native_card_scope
       WHERE scope = ? AND state IN (${states.map(() => '?').join(', ')}) ORDER BY local_id`,
      [owner, ...states],
    );
    return rows.map(cardRow);
  }

  async function prepare(given: NativeCardIntent): Promise<NativeCardRow> {
    const { amountCents, clientOrderKey, correlationId, payload, evidence } = given;
    if (!Number.isSafeInteger(amountCents) || amountCents <= 0 || !clientOrderKey || !correlationId) {
      throw new Error('Invalid offline card facts.');
    }
    const intent = { ...given, payload: scrubReceiptCredentials(payload), evidence: scrubReceiptCredentials(evidence) };

    return database.transaction(async (sql) => {
      const stored = await findIn(sql, intent.id);
      if (stored && !isSameRecord(stored.intent, intent)) throw new Error('Offline card facts are immutable.');
      if (stored) return stored;
      const { rows } = await sql.execute(
        "INSERT INTO native_card_intents (id, scope, payload, state) VALUES (?, ?, ?, 'PREPARED') RETURNING *",
        [intent.id, owner, JSON.stringify(intent)],
      );
      return cardRow(rows[0] ?? {});
    });
  }

  /** Right before the card is charged. Of two callers only one gets through. */
  async function begin(id: string): Promise<void> {
    const { rowsAffected } = await database.execute(
      "UPDATE native_card_intents SET state = 'COLLECTING' WHERE id = ? AND scope = ? AND state = 'PREPARED'",
      [id, owner],
    );
    if (rowsAffected === 0) {
      throw new Error('This card attempt already started. Review its original outcome before charging again.');
    }
  }

  /** The reader has charged nobody: the ticket may be paid by another card, or in cash. */
  async function released(id: string): Promise<void> {
    await database.execute(
      "UPDATE native_card_intents SET state = 'PREPARED' WHERE id = ? AND scope = ? AND state = 'COLLECTING'",
      [id, owner],
    );
  }

  /** The reader's outcome. It may arrive after the notice that the payment was forwarded, and then undoes nothing. */
  const accepted = (id: string, paymentIntentId: string | null | undefined, storedOffline: boolean): Promise<void> =>
    database.transaction(async (sql) => {
      const row = await findIn(sql, id);
      if (!row || row.state === 'PREPARED') throw new Error('The card attempt was not durably started.');
      if (row.state === 'RECONCILED') return;

      const paymentId = isPaymentIntentId(paymentIntentId) ? paymentIntentId : row.paymentIntentId;
      if (row.paymentIntentId && paymentId !== row.paymentIntentId) {
        throw new Error('Conflicting Stripe payment identity requires review.');
      }
      const state: NativeCardState = storedOffline && row.state !== 'FORWARDED' ? 'STORED' : 'FORWARDED';
      await sql.execute('UPDATE native_card_intents SET state = ?, payment_id = ?, error = NULL WHERE id = ?', [
        state,
        paymentId,
        id,
      ]);
    });

  async function forwarded(correlationId: string, paymentIntentId: string): Promise<void> {
    if (!isPaymentIntentId(paymentIntentId)) {
      throw new Error('A forwarded Stripe payment must have a real PaymentIntent id.');
    }
    for (const { intent, state } of await inStates('PREPARED', 'COLLECTING', 'STORED', 'DECLINED', 'FORWARDED')) {
      if (intent.correlationId !== correlationId) continue;
      // Whatever the reader had said of it, the customer has paid.
      if (state === 'PREPARED') await begin(intent.id);
      await accepted(intent.id, paymentIntentId, false);
    }
  }

  /** The row stays, for the people of the shop: nothing else tells them that this sale was not paid. */
  async function declined(correlationId: string, reason: string): Promise<void> {
    for (const { intent } of await inStates('COLLECTING', 'STORED')) {
      if (intent.correlationId !== correlationId) continue;
      await database.execute(
        `UPDATE native_card_intents SET state = 'DECLINED', error = ?
         WHERE id = ? AND scope = ? AND state IN ('COLLECTING', 'STORED')`,
        [reason, intent.id, owner],
      );
    }
  }

  /** Closes the row, but only once Stripe has the payment. */
  async function reconciled(id: string, orderId: number): Promise<void> {
    if (!isPositiveId(orderId)) throw new Error('A verified positive server order is required.');
    await database.execute(
      `UPDATE native_card_intents SET state = 'RECONCILED', order_id = ?, error = NULL
       WHERE id = ? AND scope = ? AND state = 'FORWARDED' AND payment_id GLOB 'pi_*'`,
      [orderId, id, owner],
    );
  }

  return {
    async initialize(): Promise<void> {
      for (const statement of CARD_SCHEMA) await database.execute(statement);
    },
    async list(): Promise<NativeCardRow[]> {
      const { rows } = await database.execute('SELECT * FROM native_card_intents WHERE scope = ? ORDER BY local_id', [
        owner,
      ]);
      return rows.map(cardRow);
    },
    find: (id: string) => findIn(database, id),
    inStates,
    prepare,
    begin,
    released,
    accepted,
    forwarded,
    declined,
    reconciled,
    async issue(id: string, message: string): Promise<void> {
      await database.execute('UPDATE native_card_intents SET error = ? WHERE id = ? AND scope = ?', [
        message,
        id,
        owner,
      ]);
    },
  };
}

export type NativeCardLedger = ReturnType<typeof createNativeCardLedger>;
