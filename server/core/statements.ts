import type Database from 'libsql';

/** Preparing a statement takes longer than running it, so each is prepared once. */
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
 * `anew` contains another rule for conflicts.
 */
export function writeRows(
  sql: ReturnType<typeof statements>,
  table: string,
  rows: (string | number)[][],
  anew?: string,
): void {
  if (!rows.length) return;
  const places = rows.map((row) => `(${row.map(() => '?').join()})`);
  const insert = anew ? 'INSERT' : 'INSERT OR REPLACE';
  sql(`${insert} INTO ${table} VALUES ${places.join()} ${anew ?? ''}`).run(...rows.flat());
}
