import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { hashFolders } from './files';
import { SourceError } from '../../server/core/SourceError';

export const SCHEMAS = 'src/proto/schema';
/** File with the hash of the sources from which the message code was generated. */
export const MADE_FROM = 'src/generated/proto/made-from';

export const hashMessages = (): string => hashFolders([SCHEMAS, 'tools/proto.ts']);

/** Generates the message code if its sources have changed. Returns whether they had. */
export function buildMessages(): boolean {
  if (existsSync(MADE_FROM) && readFileSync(MADE_FROM, 'utf8') === hashMessages()) return false;
  try {
    execFileSync(process.execPath, ['--import', 'tsx', 'tools/proto.ts'], { stdio: ['ignore', 'ignore', 'inherit'] });
  } catch {
    throw new SourceError(SCHEMAS, null, 'the code of the messages cannot be generated; the reason is above.');
  }
  return true;
}
