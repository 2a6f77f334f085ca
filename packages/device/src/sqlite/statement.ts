const COMMENT_QUOTE_OR_WORD = /--[^\n]*|\/\*[^]*?(?:\*\/|$)|'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|(\w+)/g;
const EXPLAINING = ['EXPLAIN', 'QUERY', 'PLAN'];

/** A statement's words outside comments and quotes, in upper case. */
const wordsOf = (sql: string): string[] =>
  Array.from(sql.matchAll(COMMENT_QUOTE_OR_WORD)).flatMap(([, word]) => word?.toUpperCase() ?? []);

/** SQLite takes paths in these statements, which would lead around the rule that a database's name is none. */
export function namesAPath(sql: string): boolean {
  // A pragma takes effect even when it is only explained.
  const command = wordsOf(sql).find((word) => !EXPLAINING.includes(word));
  if (command === 'VACUUM') return /INTO/i.test(sql);
  if (command === 'PRAGMA') return /_store_directory/i.test(sql);
  return command === 'ATTACH';
}

export const mayChangeRows = (sql: string): boolean =>
  ['INSERT', 'UPDATE', 'DELETE', 'REPLACE', 'WITH'].includes(wordsOf(sql)[0] ?? '');

export const returnsChangedRows = (sql: string): boolean => wordsOf(sql).includes('RETURNING');
