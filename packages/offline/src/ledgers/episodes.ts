import type { OfflineEpisode } from '@brivel/api';
import { isRecord } from '@brivel/core/values';
import { device, type SqlDatabase } from '@brivel/device';
import { isSameRecord } from './canonical-json';
import { type SqlRow, storedRecord } from './stored-columns';

const isEpisode = (value: unknown): value is OfflineEpisode =>
  isRecord(value) && typeof value.activationId === 'string';

const episodeOf = (row: SqlRow): OfflineEpisode => storedRecord(row.payload, isEpisode);

/** The cash ledger's episodes. Being closed and being uploaded are independent of each other. */
export function createEpisodeBook(database: SqlDatabase, owner: string) {
  return {
    /** The newest open one. */
    async episode(): Promise<OfflineEpisode | null> {
      const { rows } = await database.execute(
        'SELECT payload FROM native_cash_episodes WHERE scope = ? AND closed_at IS NULL ORDER BY rowid DESC LIMIT 1',
        [owner],
      );
      return rows[0] ? episodeOf(rows[0]) : null;
    },

    activate: (episode: OfflineEpisode): Promise<void> =>
      database.transaction(async (sql) => {
        const id = episode.activationId;
        const [stored] = (await sql.execute('SELECT payload FROM native_cash_episodes WHERE id = ?', [id])).rows;
        if (stored && !isSameRecord(episodeOf(stored), episode)) throw new Error('Offline episode identity conflict.');
        if (stored) return;
        await sql.execute('INSERT INTO native_cash_episodes (id, scope, payload) VALUES (?, ?, ?)', [
          id,
          owner,
          JSON.stringify(episode),
        ]);
      }),

    async closeEpisode(at = device.clock.now()): Promise<void> {
      await database.execute('UPDATE native_cash_episodes SET closed_at = ? WHERE scope = ? AND closed_at IS NULL', [
        at,
        owner,
      ]);
    },

    async pendingEpisodes(): Promise<OfflineEpisode[]> {
      const { rows } = await database.execute(
        'SELECT payload FROM native_cash_episodes WHERE scope = ? AND uploaded = 0',
        [owner],
      );
      return rows.map(episodeOf);
    },

    async acknowledgeEpisode(activationId: string): Promise<void> {
      await database.execute('UPDATE native_cash_episodes SET uploaded = 1 WHERE id = ? AND scope = ?', [
        activationId,
        owner,
      ]);
    },
  };
}
