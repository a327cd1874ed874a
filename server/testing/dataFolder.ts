import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** Creates a folder for the data of a server, and deletes it after the test. */
export function dataFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'war-'));
  onTestFinished(() => {
    try {
      rmSync(folder, { recursive: true, force: true });
    } catch {
      // Windows does not delete a database that is still open.
    }
  });
  return folder;
}
