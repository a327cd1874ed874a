import Database from 'libsql';
import { join } from 'node:path';

/**
 * One server a folder: a second one would write over what the first one knows. Answers how to leave it, or null when it is taken.
 * The system itself holds the lock, so it ends with the process, however that ends.
 */
export function lockFolder(folder: string): (() => void) | null {
  const lock = new Database(join(folder, 'lock.db'));
  try {
    lock.exec('PRAGMA journal_mode = OFF; BEGIN EXCLUSIVE');
    return () => lock.close();
  } catch (error) {
    lock.close();
    if ((error as { code?: string }).code === 'SQLITE_BUSY') return null;
    throw error;
  }
}
