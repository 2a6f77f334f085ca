import Database, { type Statement } from 'better-sqlite3';
import type { Tell } from './engine';

/** Expo numbers the values that a statement is given, and keeps the bytes among them apart. */
type Bound = Readonly<Record<string, unknown>>;

const NOTHING_CHANGED = { changes: 0, lastInsertRowid: 0 };

class NativeStatement {
  private prepared?: Statement;
  private rows: unknown[] = [];

  prepare(statement: Statement): void {
    this.prepared = statement;
  }

  private get statement(): Statement {
    if (!this.prepared) throw new Error('The statement was never prepared, or is finalized.');
    return this.prepared;
  }

  runAsync(database: { tellState(): void }, values: Bound, bytes: Bound) {
    const { statement } = this;
    const bound = Object.entries({ ...values, ...bytes }).sort(([one], [other]) => Number(one) - Number(other));
    const given = bound.map(([, value]) => (typeof value === 'boolean' ? Number(value) : value));
    this.rows = statement.reader ? statement.raw().all(...given) : [];
    const { changes, lastInsertRowid } = statement.reader ? NOTHING_CHANGED : statement.run(...given);
    database.tellState();
    return { changes, lastInsertRowId: Number(lastInsertRowid), firstRowValues: this.rows.shift() ?? [] };
  }

  getAllAsync = () => this.rows.splice(0);
  getColumnNamesAsync = () => (this.statement.reader ? this.statement.columns().map(({ name }) => name) : []);
  finalizeAsync(): void {
    this.prepared = undefined;
  }
}

/** Real databases behind the names of expo-sqlite's native classes. */
export function createSqlite(folder: string) {
  const open = new Set<Database.Database>();

  class NativeDatabase {
    private readonly file: Database.Database;

    constructor(
      private readonly tell: Tell,
      path: string,
    ) {
      this.file = new Database(path);
      open.add(this.file);
    }

    tellState = () => this.tell({ isInTransactionSync: this.file.inTransaction });
    initAsync = () => this.tellState();
    prepareAsync = (statement: NativeStatement, source: string) => statement.prepare(this.file.prepare(source));
    closeAsync(): void {
      this.file.close();
      open.delete(this.file);
    }
  }

  return {
    module: {
      defaultDatabaseDirectory: folder,
      ensureDatabasePathExistsAsync: () => undefined,
      NativeDatabase,
      NativeStatement,
    },
    /** As when an app ends: what it had not committed is gone, and nothing stays locked. */
    closeAll(): void {
      for (const file of open) file.close();
      open.clear();
    },
  };
}
