/** Writes the values of a message, each after the tag of its field. Tag 0 writes no tag, as in packed lists. */

/** Writes the fields of a message of one type. */
export type Writer = (message: any) => void;

/**
 * Generated writers by message type. Only the game server adds them, because its replies contain thousands of messages.
 */
export const writers: Record<string, Writer> = {};

/** Whether a field was assigned, even if the value is the default. Defaults on the prototype do not count. */
export function assigned(value: unknown, message: object, name: string): boolean {
  return value !== null && value !== undefined && Object.hasOwn(message, name);
}

// Messages are written one after another into a block. `written` returns a part of the block, which is never
// overwritten.
const BLOCK = 1 << 16;
let out = new Uint8Array(BLOCK);
let view = new DataView(out.buffer);
let first = 0;
let size = 0;
const encoder = new TextEncoder();
const LONGEST_NUMBER = 10;

export function open(): void {
  first = size;
}

export function written(): Uint8Array {
  return out.subarray(first, size);
}

/** Moves the message that is being written to a new block. */
function grow(count: number): void {
  const next = new Uint8Array(Math.max(BLOCK, (size - first + count) * 2));
  next.set(out.subarray(first, size));
  out = next;
  view = new DataView(out.buffer);
  size -= first;
  first = 0;
}

/** Writes the tag and makes room for a value of `count` bytes. */
function field(tag: number, count: number): void {
  if (size + count + LONGEST_NUMBER > out.length) grow(count + LONGEST_NUMBER);
  if (tag) small(tag);
}

/**
 * Begins a value that is preceded by its length, for which one byte is reserved. `finish` moves the content if the
 * length needs more.
 * Returns the position within the message, because the message may move to another block.
 */
export function begin(tag: number): number {
  field(tag, LONGEST_NUMBER);
  return size++ - first;
}

export function finish(place: number): void {
  const length = size - first - place - 1;
  if (length < 0x80) {
    out[first + place] = length;
    return;
  }
  let more = 0;
  for (let rest = length >>> 7; rest; rest >>>= 7) more++;
  if (size + more > out.length) grow(more);
  const start = first + place;
  out.copyWithin(start + 1 + more, start + 1, size);
  const end = size + more;
  size = start;
  small(length);
  size = end;
}

/** Writes a number below 2^32. */
function small(value: number): void {
  while (value > 0x7f) {
    out[size++] = (value & 0x7f) | 0x80;
    value >>>= 7;
  }
  out[size++] = value;
}

let tellMisfit: ((error: Error) => void) | null = null;

/** For development: `tell` is called when a number does not fit its field and would arrive as another number. */
export function onMisfit(tell: (error: Error) => void): void {
  tellMisfit = tell;
}

/** Reports a number that does not fit its field. Fractions are cut off on purpose and not reported. */
function check(tag: number, value: unknown, carried: number): void {
  if (tellMisfit && Math.trunc(Number(value)) !== carried)
    tellMisfit(new RangeError(`${value} arrives as ${carried} in field ${tag >> 3}`));
}

export function uint32(tag: number, value: unknown): void {
  field(tag, LONGEST_NUMBER);
  const number = Number(value) >>> 0;
  if (number !== value) check(tag, value, number);
  small(number);
}

export function int32(tag: number, value: unknown): void {
  field(tag, LONGEST_NUMBER);
  const number = Number(value) | 0;
  if (number !== value) check(tag, value, number);
  if (number >= 0) small(number);
  else big(BigInt(number));
}

export function bool(tag: number, value: unknown): void {
  field(tag, 1);
  out[size++] = value && value !== 'false' ? 1 : 0;
}

/** Writes a 64-bit number. Signed and unsigned ones are encoded alike. */
export function int64(tag: number, value: unknown): void {
  field(tag, LONGEST_NUMBER);
  let rest = typeof value === 'number' ? value : Number(value);
  if (!(rest >= 0 && rest <= Number.MAX_SAFE_INTEGER && Number.isInteger(rest))) {
    big(toBig(value));
    return;
  }
  while (rest > 0xffffffff) {
    out[size++] = (rest % 0x80) | 0x80;
    rest = Math.floor(rest / 0x80);
  }
  small(rest);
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

/** Writes a text. Short ASCII texts, which are the most frequent, are written without the slower `TextEncoder`. */
export function text(tag: number, value: unknown): void {
  const string = typeof value === 'string' ? value : String(value);
  const { length } = string;
  field(tag, length * 3 + 1);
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
  finish(start - first);
}

export function blob(tag: number, value: Uint8Array): void {
  field(tag, value.length + LONGEST_NUMBER);
  small(value.length);
  out.set(value, size);
  size += value.length;
}

export function float(tag: number, value: unknown): void {
  field(tag, 4);
  view.setFloat32(size, Number(value), true);
  size += 4;
}

export function double(tag: number, value: unknown): void {
  field(tag, 8);
  view.setFloat64(size, Number(value), true);
  size += 8;
}
