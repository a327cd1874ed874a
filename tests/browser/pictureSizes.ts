import { closeSync, openSync, readdirSync, readSync } from 'node:fs';
import { join } from 'node:path';

type Size = [width: number, height: number];

/** Bytes to read of each file. Some files have a colour profile before the size. */
const HEAD_BYTES = 64 * 1024;
/** JPEG markers that begin a frame, which contains the size. */
const JPEG_FRAME_MARKERS = [0xc0, 0xc1, 0xc2];

/** Reads the size from the first bytes of a PNG, WebP or JPEG file. Null for other formats. */
export function sizeOf(head: Buffer): Size | null {
  if (head.readUInt32BE(0) === 0x89504e47) return [head.readUInt32BE(16), head.readUInt32BE(20)];
  switch (head.toString('latin1', 12, 16)) {
    case 'VP8X':
      return [head.readUIntLE(24, 3) + 1, head.readUIntLE(27, 3) + 1];
    case 'VP8 ':
      return [head.readUInt16LE(26) & 0x3fff, head.readUInt16LE(28) & 0x3fff];
    case 'VP8L':
      return [(head.readUInt32LE(21) & 0x3fff) + 1, ((head.readUInt32LE(21) >>> 14) & 0x3fff) + 1];
  }
  for (let at = 2; at + 9 < head.length && head[at] === 0xff; at += 2 + head.readUInt16BE(at + 2))
    if (JPEG_FRAME_MARKERS.includes(head[at + 1])) return [head.readUInt16BE(at + 7), head.readUInt16BE(at + 5)];
  return null;
}

/** Sizes of all pictures in a folder, by path relative to that folder. */
export function pictureSizes(folder: string): Record<string, Size> {
  const sizes: Record<string, Size> = {};
  const head = Buffer.alloc(HEAD_BYTES);
  for (const path of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (!/\.(png|jpg|webp)$/.test(path)) continue;
    const file = openSync(join(folder, path), 'r');
    const size = sizeOf(head.subarray(0, readSync(file, head)));
    closeSync(file);
    if (size) sizes[path.replaceAll('\\', '/')] = size;
  }
  return sizes;
}
