import { reportError } from './complain';
import { addEntries, forgetRow, rowsOf, hasEntriesInItsRow } from './entryRows';
import type { Slices } from './Slices';
import { type statements, writeRows } from './statements';
import type { WorldSlices } from './WorldSlices';

/** The uid under which the state of the world is saved. */
export const WORLD_UID = 0;

/** The JSON text of changed rows by name. Undefined means that the row is to be deleted. */
type ChangedRows = Map<string, string | undefined>;

/** Most rows that are written with one statement. */
const MAX_ROWS = 500;

/**
 * The rows of the database in which slices (named parts of the saved data) are saved. A slice is compared with the text
 * that the database has, so that only changes are written.
 */
export class SliceRows {
  /** The JSON text of each row as the database has it, for the slices of each player and of the world. */
  private readonly savedTexts = new WeakMap<object, Map<string, string>>();

  constructor(
    private readonly sql: ReturnType<typeof statements>,
    /** Functions that run when the transaction is rolled back. */
    private readonly undoAfterFailure: (() => void)[],
  ) {}

  /** Reads a player's slice when it is first needed. */
  read(uid: number, slices: object, name: string): unknown {
    const text = this.textsOf(uid, slices).get(name);
    return text === undefined ? undefined : JSON.parse(text);
  }

  /** Reads a slice of the world when it is first needed. The entries of a large slice have rows of their own. */
  readOfWorld({ slices, possibleChanges }: WorldSlices, name: string): unknown {
    const slice = this.read(WORLD_UID, slices, name) as Record<string, unknown> | undefined;
    if (!slice) return undefined;
    const isOldFormat = hasEntriesInItsRow(name, slice);
    addEntries(name, slice, this.textsOf(WORLD_UID, slices));
    // In a world of an older server, all entries are in one row: save them again, each in its own row.
    if (isOldFormat) possibleChanges.add(name);
    return slice;
  }

  /** Rows that differ from the database. A value that cannot be saved goes back to what was saved last. */
  changesIn(uid: number, { slices, possibleChanges }: Slices, isMidway: boolean): ChangedRows {
    const savedTexts = this.textsOf(uid, slices);
    const changes: ChangedRows = new Map();
    const compare = (row: string, value: unknown) => {
      const text = textOf(value);
      if (text !== savedTexts.get(row)) changes.set(row, text);
    };
    // A restart would lose a value that cannot be saved, and all later changes to it. So the saved value returns now,
    // but not in the middle of a change, whose code still uses the new one.
    const revert = (row: string, error: unknown) => {
      if (!isMidway) forgetRow(row, slices, savedTexts);
      reportUnsaved(uid, row, error);
    };
    for (const name of possibleChanges) {
      for (const [row, value] of rowsOf(name, slices, savedTexts.keys())) {
        try {
          compare(row, value);
        } catch (error) {
          revert(row, error);
        }
      }
    }
    return changes;
  }

  write(uid: number, changes: ChangedRows): void {
    const rows = [...changes].flatMap(([name, text]) => (text === undefined ? [] : [[uid, name, text]]));
    for (let from = 0; from < rows.length; from += MAX_ROWS)
      writeRows(this.sql, 'slice', rows.slice(from, from + MAX_ROWS));
    for (const [name, text] of changes)
      if (text === undefined) this.sql('DELETE FROM slice WHERE uid = ? AND name = ?').run(uid, name);
  }

  /** Notes what the database contains now, so that the next save writes only what has changed since. */
  noteWritten(uid: number, { slices, possibleChanges }: Slices, written: ChangedRows): void {
    const savedTexts = this.textsOf(uid, slices);
    const setSavedText = (row: string, text: string | undefined) =>
      text === undefined ? savedTexts.delete(row) : savedTexts.set(row, text);
    for (const [row, text] of written) {
      const textBefore = savedTexts.get(row);
      setSavedText(row, text);
      // If the transaction is rolled back later, the database has the text from before again.
      this.undoAfterFailure.push(() => setSavedText(row, textBefore));
    }
    possibleChanges.clear();
  }

  /** Rows of a world slice that have changed without a call of `slice`, so that the next save would not write them. */
  missedIn({ slices, possibleChanges }: WorldSlices, slice: string): string[] {
    const savedTexts = this.textsOf(WORLD_UID, slices);
    const isInDatabase = savedTexts.has(slice);
    if (!isInDatabase || possibleChanges.has(slice)) return [];
    // A large slice has a row for each of its entries.
    return [...rowsOf(slice, slices, savedTexts.keys())]
      .filter(([row, value]) => !possibleChanges.has(row) && textOf(value) !== savedTexts.get(row))
      .map(([row]) => row);
  }

  /** The JSON texts of all rows as the database has them. */
  private textsOf(uid: number, slices: object): Map<string, string> {
    let texts = this.savedTexts.get(slices);
    if (!texts) {
      const rows = this.sql('SELECT name, value FROM slice WHERE uid = ?').all(uid) as {
        name: string;
        value: string;
      }[];
      this.savedTexts.set(slices, (texts = new Map(rows.map(({ name, value }) => [name, value]))));
    }
    return texts;
  }
}

function reportUnsaved(uid: number, row: string, error: unknown): void {
  const whose = uid === WORLD_UID ? 'of the world' : `of lord ${uid}`;
  reportError(`"${row}" ${whose} cannot be saved, and goes back to what was saved last:`, error);
}

function textOf(slice: unknown): string | undefined {
  try {
    return JSON.stringify(slice);
  } catch {
    // Features may store ids from messages, which are of type `bigint`. JSON has no such type.
    return JSON.stringify(slice, (_key, value) => (typeof value === 'bigint' ? Number(value) : value));
  }
}
