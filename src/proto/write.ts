/** Writes the values that messages are made of, each behind the tag of its field. Values of a packed list have tag 0. */

/** Writes the fields of a message of one type. */
export type Writer = (message: any) => void;

/** Writers written out for single types. The game server adds those of gen, since its answers hold thousands of messages. */
export const writers: Record<string, Writer> = {};

/** Whether a field with its default value was assigned: defaults on the prototype were not. */
export function assigned(value: unknown, message: object, name: string): boolean {
  return value !== null && value !== undefined && Object.hasOwn(message, name);
}

// Messages are written one behind the other, and each is handed out where it stands: nobody writes there again.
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

/** Takes the message that is being written to a new block. */
function grow(count: number): void {
  const next = new Uint8Array(Math.max(BLOCK, (size - first + count) * 2));
  next.set(out.subarray(first, size));
  out = next;
  view = new DataView(out.buffer);
  size -= first;
  first = 0;
}

/** Writes the tag and makes room for a value of so many bytes. */
function field(tag: number, count: number): void {
  if (size + count + LONGEST_NUMBER > out.length) grow(count + LONGEST_NUMBER);
  if (tag) small(tag);
}

/**
 * Leaves one byte for the length of what follows; a longer length pushes the content back.
 * Answers its place within the message, which may move to another block meanwhile.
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

/** A number below 2^32. */
function small(value: number): void {
  while (value > 0x7f) {
    out[size++] = (value & 0x7f) | 0x80;
    value >>>= 7;
  }
  out[size++] = value;
}

let tellMisfit: ((error: Error) => void) | null = null;

/** While developing: hears of numbers that arrive as others, since their field cannot carry them. */
export function onMisfit(tell: (error: Error) => void): void {
  tellMisfit = tell;
}

/** Fractions are cut off on purpose. */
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

/** With or without a sign: both are the same bytes. */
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

/** Most texts are short and plain: these take no detour through the encoder. */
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
