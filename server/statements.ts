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
