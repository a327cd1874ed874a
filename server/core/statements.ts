import type Database from 'libsql';

/** Returns a function that prepares SQL statements. Preparing takes longer than running, so each is prepared once. */
export function statements(db: Database.Database): (text: string) => Database.Statement {
  const prepared = new Map<string, Database.Statement>();
  return (text) => {
    let statement = prepared.get(text);
    if (!statement) prepared.set(text, (statement = db.prepare(text)));
    return statement;
  };
}

/**
 * Writes all rows with one statement, which takes half as long as one for each. Existing rows are replaced, unless
 * `onConflict` contains another rule for them.
 */
export function writeRows(
  sql: ReturnType<typeof statements>,
  table: string,
  rows: (string | number)[][],
  onConflict?: string,
): void {
  if (!rows.length) return;
  const placeholders = rows.map((row) => `(${row.map(() => '?').join()})`);
  const insert = onConflict ? 'INSERT' : 'INSERT OR REPLACE';
  sql(`${insert} INTO ${table} VALUES ${placeholders.join()} ${onConflict ?? ''}`).run(...rows.flat());
}
