import { readFileSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { filesIn } from './exchange';

/** Types of files that compression makes smaller. Pictures and sounds are compressed already. */
const COMPRESSIBLE = new Set(['.html', '.js', '.json', '.fui']);

/** Number of files that are compressed at the same time. Each takes memory as soon as its compression is requested. */
const FILES_AT_ONCE = 4;

/**
 * Brotli looks for repetitions in the last 2^n bytes. With more than a small file needs, it would fill 30 MB of memory
 * for each file, which takes longer than the compression itself.
 */
const brotliOptions = (size: number) => ({
  params: {
    [constants.BROTLI_PARAM_QUALITY]: 9,
    [constants.BROTLI_PARAM_LGWIN]: Math.min(22, Math.max(16, Math.ceil(Math.log2(size)))),
  },
});

/** Writes a compressed copy beside each file, which web servers can send instead. */
export async function compress(out: string): Promise<void> {
  const files = filesIn(out).filter((file) => COMPRESSIBLE.has(extname(file)));
  const compressNextFiles = async () => {
    for (let file = files.pop(); file; file = files.pop()) {
      const data = readFileSync(join(out, file));
      writeFileSync(join(out, `${file}.br`), await promisify(brotliCompress)(data, brotliOptions(data.length)));
      writeFileSync(join(out, `${file}.gz`), await promisify(gzip)(data, { level: 9 }));
    }
  };
  await Promise.all(Array.from({ length: FILES_AT_ONCE }, compressNextFiles));
}
