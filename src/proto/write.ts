/** The bytes of the message that is being written. */
let out = new Uint8Array(4096);
let view = new DataView(out.buffer);
let size = 0;
const encoder = new TextEncoder();

export function open(): void {
  size = 0;
}

export const written = (): Uint8Array => out.slice(0, size);

function room(count: number): void {
  if (size + count <= out.length) return;
  const bigger = new Uint8Array(Math.max(out.length * 2, size + count));
  bigger.set(out);
  out = bigger;
  view = new DataView(out.buffer);
}

/** Leaves one byte for a length; longer ones push the content back. */
export function begin(): number {
  room(1);
  return size++;
}

export function finish(start: number): void {
  const length = size - start - 1;
  if (length < 0x80) {
    out[start] = length;
    return;
  }
  let more = 0;
  for (let rest = length >>> 7; rest; rest >>>= 7) more++;
  room(more);
  out.copyWithin(start + 1 + more, start + 1, size);
  const end = size + more;
  size = start;
  whole(length);
  size = end;
}

/** A number from 0 that is exact without being a bigint. */
function whole(value: number): void {
  room(10);
  let rest = value;
  while (rest > 0x7fffffff) {
    out[size++] = (rest % 0x80) | 0x80;
    rest = Math.floor(rest / 0x80);
  }
  while (rest > 0x7f) {
    out[size++] = (rest & 0x7f) | 0x80;
    rest >>>= 7;
  }
  out[size++] = rest;
}

const toInt = (value: unknown): number =>
  typeof value === 'bigint' ? Number(BigInt.asIntN(32, value)) : Number(value);

export function uint32(value: unknown): void {
  whole(toInt(value) >>> 0);
}

export function int32(value: unknown): void {
  const number = toInt(value) | 0;
  if (number >= 0) whole(number);
  else big(BigInt(number));
}

export function bool(value: unknown): void {
  whole(value && value !== 'false' ? 1 : 0);
}

/** With or without a sign: both are the same bytes. */
export function int64(value: unknown): void {
  const number = typeof value === 'bigint' ? Number(value) : (value as number);
  if (number >= 0 && number <= Number.MAX_SAFE_INTEGER && Number.isInteger(number)) whole(number);
  else big(toBig(value));
}

function toBig(value: unknown): bigint {
  if (typeof value === 'bigint') return value;
  try {
    return typeof value === 'number' ? BigInt(Math.trunc(value)) : BigInt(value as string);
  } catch {
    return 0n;
  }
}

function big(value: bigint): void {
  room(10);
  const unsigned = BigInt.asUintN(64, value);
  let low = Number(unsigned & 0xffffffffn);
  let high = Number(unsigned >> 32n);
  while (high || low > 0x7f) {
    out[size++] = (low & 0x7f) | 0x80;
    low = ((low >>> 7) | (high << 25)) >>> 0;
    high >>>= 7;
  }
  out[size++] = low;
}

/** Most texts are short and plain: these take no detour through the encoder. */
export function text(value: unknown): void {
  const string = typeof value === 'string' ? value : String(value);
  const { length } = string;
  room(length * 3 + 5);
  const start = size++;
  if (length < 0x80) {
    let at = size;
    let code = 0;
    for (let i = 0; i < length && code < 0x80; i++) out[at++] = code = string.charCodeAt(i);
    if (code < 0x80) {
      out[start] = length;
      size = at;
      return;
    }
  }
  size += encoder.encodeInto(string, out.subarray(size)).written;
  finish(start);
}

export function blob(value: Uint8Array): void {
  whole(value.length);
  room(value.length);
  out.set(value, size);
  size += value.length;
}

export function float(value: unknown): void {
  room(4);
  view.setFloat32(size, Number(value), true);
  size += 4;
}

export function double(value: unknown): void {
  room(8);
  view.setFloat64(size, Number(value), true);
  size += 8;
}
