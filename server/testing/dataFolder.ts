import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** A folder for a server's data, which goes with the test. */
export function dataFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'war-'));
  onTestFinished(() => {
    try {
      rmSync(folder, { recursive: true, force: true });
    } catch {
      // Windows deletes no database that is still open.
    }
  });
  return folder;
}
