import Database from 'libsql';
import {
  chownSync,
  closeSync,
  existsSync,
  openSync,
  readdirSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import { join } from 'node:path';
import { HOUR } from '../../src/core/day';
import { StartError } from './StartError';

/** Raised when an older server could no longer work with the tables. */
const FORM = 2;

/** The byte that says whether changes may stand in a file beside it. */
const MODE_AT = 18;
const WITH_CHANGES = 2;

const UNFINISHED = '-unfinished';

export const worldFile = (folder: string): string => join(folder, 'world.db');
/** What was saved last stands there until SQLite brings it into the file itself. */
export const changesOf = (file: string): string => `${file}-wal`;

export const inUse = (folder: string): StartError =>
  new StartError(
    `Another game server uses ${folder}, or a backup is still copying it. End that server or wait, or choose another folder: DATA=… The folder is free as soon as that server has ended; there is nothing to delete. It must lie on a disk of this machine.`,
  );

/** Without a folder it ends with the server. */
export function openWorld(folder?: string): Database.Database {
  const file = folder ? worldFile(folder) : ':memory:';
  let db: Database.Database | undefined;
  try {
    if (folder) removeStrangeChanges(file);
    db = new Database(file);
    prepare(db, file);
    return db;
  } catch (error) {
    db?.close();
    if (error instanceof StartError) throw error;
    const { code, message } = error as { code?: string; message: string };
    if (code === 'SQLITE_BUSY') throw inUse(folder!);
    const isBroken = code === 'SQLITE_NOTADB' || code === 'SQLITE_CORRUPT';
    throw new StartError(
      isBroken
        ? `${file} cannot be read (${message}). Put a copy in its place, or choose another folder: DATA=…`
        : `${file} cannot be opened (${message}). Is the disk full, or may this user not write there? Nothing is lost.`,
    );
  }
}

function prepare(db: Database.Database, file: string): void {
  // Refused while another server has it open, also when somebody has deleted that one's lock.
  db.exec('PRAGMA journal_mode = DELETE');
  const [form] = db.prepare('PRAGMA user_version').raw().get() as unknown as [number];
  if (form > FORM)
    throw new StartError(
      `${file} was written by a newer game server. Start that one, or choose another folder: DATA=…`,
    );
  db.exec(`
    PRAGMA user_version = ${FORM};
    CREATE TABLE IF NOT EXISTS account (uid INTEGER PRIMARY KEY, name TEXT UNIQUE, created INTEGER, salt TEXT, hash TEXT);
    CREATE TABLE IF NOT EXISTS slice (uid INTEGER, name TEXT, value TEXT, PRIMARY KEY (uid, name)) WITHOUT ROWID;
    PRAGMA journal_mode = WAL;
    PRAGMA synchronous = NORMAL;
  `);
}

/** All of it into the one file, if nobody else reads it and the disk has room: else the next start does it. */
export function closeWorld(db: Database.Database): void {
  try {
    db.exec('PRAGMA journal_mode = DELETE');
  } catch {}
  db.close();
}

/**
 * SQLite takes any changes that it finds beside a database for its own. Copies, and worlds whose server has ended, say that they have
 * none: what lies beside them is left from the world that stood there before, and would spoil this one.
 */
function removeStrangeChanges(file: string): void {
  const hasChanges = existsSync(changesOf(file));
  if (!existsSync(file)) return;
  const mode = Buffer.alloc(1);
  const opened = openSync(file, 'r');
  readSync(opened, mode, 0, 1, MODE_AT);
  closeSync(opened);
  const mayHaveChanges = mode[0] === WITH_CHANGES;
  if (hasChanges && !mayHaveChanges) {
    for (const end of ['-wal', '-shm']) rmSync(file + end, { force: true });
  } else if (!hasChanges && mayHaveChanges) {
    console.warn(
      `There is no world.db-wal beside ${file}. If you took that from a server that was running or had crashed, end this one and bring both: what was saved last stands there.`,
    );
  }
}

/** A whole copy, also while people play. Answers where it is. */
export function copyWorld(folder: string): string {
  const file = worldFile(folder);
  if (!existsSync(file)) throw new StartError(`There is no world in ${folder}. Choose its folder: DATA=…`);
  try {
    return copy(file, folder);
  } catch (error) {
    throw new StartError(
      `The world could not be copied (${(error as Error).message}). Is the disk full, or may this user not write into ${folder}? The world itself is as it was.`,
    );
  }
}

function copy(file: string, folder: string): string {
  removeStrangeChanges(file);
  removeUnfinished(folder);
  const [day, time] = new Date().toLocaleString('sv').split(' ');
  const place = join(folder, `world-${day}-${time.replaceAll(':', '')}.db`);
  const unfinished = place + UNFINISHED;
  const db = new Database(file);
  try {
    db.exec(`VACUUM INTO '${unfinished.replaceAll("'", "''")}'`);
    // The server must be able to write into it when root has made it.
    const { uid, gid } = statSync(file);
    if (process.getuid?.() === 0) chownSync(unfinished, uid, gid);
    renameSync(unfinished, place);
  } finally {
    closeWorld(db);
    // A full disk leaves both.
    for (const end of ['', '-journal']) rmSync(unfinished + end, { force: true });
  }
  return place;
}

/** What is left of copies that were ended; another one may be on its way. */
function removeUnfinished(folder: string): void {
  for (const name of readdirSync(folder).filter((one) => one.includes(UNFINISHED))) {
    const file = join(folder, name);
    if (Date.now() - statSync(file).mtimeMs > HOUR * 1000) rmSync(file, { force: true });
  }
}
