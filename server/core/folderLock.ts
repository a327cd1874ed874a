import Database from 'libsql';
import { join } from 'node:path';

/**
 * Locks a folder for this server: two servers would overwrite each other's changes. Returns the function that releases
 * the lock, or null if the folder is in use. The operating system holds the lock, so it ends with the process even
 * after a crash.
 */
export function lockFolder(folder: string): (() => void) | null {
  const lock = new Database(join(folder, 'lock.db'));
  try {
    lock.exec('PRAGMA journal_mode = OFF; BEGIN EXCLUSIVE');
    return () => lock.close();
  } catch (error) {
    lock.close();
    const isInUse = (error as { code?: string }).code === 'SQLITE_BUSY';
    if (isInUse) return null;
    throw error;
  }
}
