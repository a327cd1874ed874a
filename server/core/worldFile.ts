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

// The file of the world: opens, checks, closes and copies the database in which everything is saved

/** Version of the database. Raise it when older servers can no longer work with the tables. */
const DATABASE_VERSION = 2;

/** Position of the byte in the database file that says whether SQLite keeps changes in a second file (WAL mode). */
const JOURNAL_MODE_OFFSET = 18;
const WAL_MODE = 2;

/** End of the name of a copy that is still being written. */
const UNFINISHED = '-unfinished';

export const worldFile = (folder: string): string => join(folder, 'world.db');
/** The file in which SQLite keeps the latest changes until it copies them into the database. */
export const changesOf = (file: string): string => `${file}-wal`;

export const folderInUseError = (folder: string): StartError =>
  new StartError(
    `Another game server uses ${folder}, or a backup is still copying it. End that server or wait, or choose another folder: DATA=… The folder is free as soon as that server has ended; there is nothing to delete. It must lie on a disk of this machine.`,
  );

/** Opens the database of a folder. Without a folder it is in memory only. */
export function openWorld(folder?: string): Database.Database {
  const file = folder ? worldFile(folder) : ':memory:';
  let db: Database.Database | undefined;
  try {
    if (folder) checkChangesFile(file);
    db = new Database(file);
    prepare(db, file);
    return db;
  } catch (error) {
    db?.close();
    if (error instanceof StartError) throw error;
    const { code, message } = error as { code?: string; message: string };
    const isInUse = code === 'SQLITE_BUSY';
    if (isInUse) throw folderInUseError(folder!);
    const isDamaged = code === 'SQLITE_NOTADB' || code === 'SQLITE_CORRUPT';
    throw new StartError(
      isDamaged
        ? `${file} cannot be read (${message}). Put a copy in its place, or choose another folder: DATA=…`
        : `${file} cannot be opened (${message}). Is the disk full, or may this user not write there? Nothing is lost.`,
    );
  }
}

/** Prepares a database for this server, and creates the tables of a new world. Refuses the world of a newer server. */
function prepare(db: Database.Database, file: string): void {
  // Fails while another server uses the database, even if the lock file of that server was deleted: SQLite does not
  // change this mode of a database that is in use.
  db.exec('PRAGMA journal_mode = DELETE');
  const [version] = db.prepare('PRAGMA user_version').raw().get() as unknown as [number];
  if (version > DATABASE_VERSION)
    throw new StartError(
      `${file} was written by a newer game server. Start that one, or choose another folder: DATA=…`,
    );
  db.exec(`
    PRAGMA user_version = ${DATABASE_VERSION};
    CREATE TABLE IF NOT EXISTS account (uid INTEGER PRIMARY KEY, name TEXT UNIQUE, created INTEGER, salt TEXT, hash TEXT);
    CREATE TABLE IF NOT EXISTS slice (uid INTEGER, name TEXT, value TEXT, PRIMARY KEY (uid, name)) WITHOUT ROWID;
    PRAGMA journal_mode = WAL;
    PRAGMA synchronous = NORMAL;
  `);
}

/**
 * Moves all changes into the one file of the database and closes it. If another process reads the database or the disk
 * is full, the next start moves the changes.
 */
export function closeWorld(db: Database.Database): void {
  try {
    db.exec('PRAGMA journal_mode = DELETE');
  } catch {}
  db.close();
}

/**
 * Checks whether the second file of a database, which contains its latest changes, belongs to it and is not missing.
 */
function checkChangesFile(file: string): void {
  if (!existsSync(file)) return;
  const needsChanges = needsChangesFile(file);
  const hasChanges = existsSync(changesOf(file));
  // The second file is left from another database: SQLite would read its changes into this one.
  if (hasChanges && !needsChanges) removeForeignChanges(file);
  if (needsChanges && !hasChanges)
    console.warn(
      `${file} lacks its latest changes: they are in world.db-wal, which is not in this folder. If you copied the database from another server, end this server and copy both files.`,
    );
}

/**
 * Deletes a file of changes that belongs to an earlier database. SQLite applies any such file that it finds beside a
 * database, and would damage this one.
 */
function removeForeignChanges(file: string): void {
  for (const suffix of ['-wal', '-shm']) rmSync(file + suffix, { force: true });
}

/** Whether the latest changes of a database are in a second file. After a proper end of the server they are not. */
function needsChangesFile(file: string): boolean {
  const mode = Buffer.alloc(1);
  const opened = openSync(file, 'r');
  readSync(opened, mode, 0, 1, JOURNAL_MODE_OFFSET);
  closeSync(opened);
  return mode[0] === WAL_MODE;
}

/** Copies the whole database, even while the server is running. Returns the path of the copy. */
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

/** Copies a database to a file whose name contains the time. While it is being written it has another name. */
function copy(file: string, folder: string): string {
  checkChangesFile(file);
  removeUnfinished(folder);
  // The Swedish format is "2030-05-15 10:00:00".
  const [day, time] = new Date().toLocaleString('sv').split(' ');
  const finished = join(folder, `world-${day}-${time.replaceAll(':', '')}.db`);
  const unfinished = finished + UNFINISHED;
  const db = new Database(file);
  try {
    db.exec(`VACUUM INTO '${unfinished.replaceAll("'", "''")}'`);
    // If root makes the copy, the user of the server must still be able to write to it.
    const { uid, gid } = statSync(file);
    if (process.getuid?.() === 0) chownSync(unfinished, uid, gid);
    renameSync(unfinished, finished);
  } finally {
    closeWorld(db);
    // If the disk was full, the unfinished copy and SQLite's journal file for it are still there: delete them.
    for (const suffix of ['', '-journal']) rmSync(unfinished + suffix, { force: true });
  }
  return finished;
}

/** Deletes unfinished copies that are older than an hour. A newer one may still be in progress. */
function removeUnfinished(folder: string): void {
  for (const name of readdirSync(folder).filter((candidate) => candidate.includes(UNFINISHED))) {
    const file = join(folder, name);
    const isOld = Date.now() - statSync(file).mtimeMs > HOUR * 1000;
    if (isOld) rmSync(file, { force: true });
  }
}
