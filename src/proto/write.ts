/**
 * Writes the values of a message, each after the tag of its field. With tag 0, only the value is written, as in packed
 * lists.
 */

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

// Messages are written one after another into a block of memory. `written` returns a view of this block, so bytes that
// are already written must never change.
const BLOCK = 1 << 16;
let out = new Uint8Array(BLOCK);
let view = new DataView(out.buffer);
let messageStart = 0;
let messageEnd = 0;
const encoder = new TextEncoder();
const LONGEST_NUMBER = 10;

export function open(): void {
  messageStart = messageEnd;
}

export function written(): Uint8Array {
  return out.subarray(messageStart, messageEnd);
}

/** Moves the message that is being written to a new block. */
function grow(count: number): void {
  const next = new Uint8Array(Math.max(BLOCK, (messageEnd - messageStart + count) * 2));
  next.set(out.subarray(messageStart, messageEnd));
  out = next;
  view = new DataView(out.buffer);
  messageEnd -= messageStart;
  messageStart = 0;
}

/** Writes the tag and makes room for a value of `count` bytes. */
function writeTag(tag: number, count: number): void {
  if (messageEnd + count + LONGEST_NUMBER > out.length) grow(count + LONGEST_NUMBER);
  if (tag) writeVarint(tag);
}

/**
 * Begins a value that is preceded by its length, for which one byte is reserved. `finish` moves the content if the
 * length needs more bytes.
 * Returns the position of the length, counted from the start of the message, because the message may move to another
 * block.
 */
export function begin(tag: number): number {
  writeTag(tag, LONGEST_NUMBER);
  return messageEnd++ - messageStart;
}

/**
 * Ends a value that `begin` has begun: writes its length in front of it. `place`: the position that `begin` has
 * returned.
 */
export function finish(place: number): void {
  const contentStart = messageStart + place + 1;
  const length = messageEnd - contentStart;
  const fitsReservedByte = length < 0x80;
  if (fitsReservedByte) out[contentStart - 1] = length;
  else insertLongLength(place, length);
}

/** Writes a length of several bytes. `begin` has reserved only one, so the content after it moves first. */
function insertLongLength(place: number, length: number): void {
  let extraBytes = 0;
  for (let remaining = length >>> 7; remaining; remaining >>>= 7) extraBytes++;
  if (messageEnd + extraBytes > out.length) grow(extraBytes);
  const lengthStart = messageStart + place;
  const contentStart = lengthStart + 1;
  out.copyWithin(contentStart + extraBytes, contentStart, messageEnd);
  messageEnd += extraBytes;
  writeVarintAt(lengthStart, length);
}

/** Writes a number into the message, while `writeVarint` writes at its end. */
function writeVarintAt(position: number, value: number): void {
  const end = messageEnd;
  messageEnd = position;
  writeVarint(value);
  messageEnd = end;
}

/**
 * Writes a number below 2^32: seven bits in each byte, the lowest first. The highest bit of a byte says that another one
 * follows.
 */
function writeVarint(value: number): void {
  while (value > 0x7f) {
    out[messageEnd++] = (value & 0x7f) | 0x80;
    value >>>= 7;
  }
  out[messageEnd++] = value;
}

let reportMisfit: ((error: Error) => void) | null = null;

/**
 * Sets the function that is called when a number does not fit its field and would arrive as another number. Only
 * development builds use this check.
 */
export function onMisfit(tell: (error: Error) => void): void {
  reportMisfit = tell;
}

/** Reports a number that does not fit its field. Fractions are cut off on purpose and not reported. */
function checkFits(tag: number, value: unknown, carried: number): void {
  if (reportMisfit && Math.trunc(Number(value)) !== carried)
    reportMisfit(new RangeError(`${value} arrives as ${carried} in field ${tag >> 3}`));
}

export function uint32(tag: number, value: unknown): void {
  writeTag(tag, LONGEST_NUMBER);
  const number = Number(value) >>> 0;
  if (number !== value) checkFits(tag, value, number);
  writeVarint(number);
}

export function int32(tag: number, value: unknown): void {
  writeTag(tag, LONGEST_NUMBER);
  const number = Number(value) | 0;
  if (number !== value) checkFits(tag, value, number);
  if (number >= 0) writeVarint(number);
  else writeBigVarint(BigInt(number));
}

export function bool(tag: number, value: unknown): void {
  writeTag(tag, 1);
  out[messageEnd++] = value && value !== 'false' ? 1 : 0;
}

/**
 * Writes a 64-bit number, signed or unsigned, in the format of `writeVarint`. Most are exact as plain numbers, which are
 * much faster to write than a `bigint`.
 */
export function int64(tag: number, value: unknown): void {
  writeTag(tag, LONGEST_NUMBER);
  let remaining = typeof value === 'number' ? value : Number(value);
  const fitsPlainNumber = remaining >= 0 && remaining <= Number.MAX_SAFE_INTEGER && Number.isInteger(remaining);
  if (!fitsPlainNumber) {
    writeBigVarint(toBig(value));
    return;
  }
  // `writeVarint` works only with 32 bits: writes the lower bits here until the remaining ones fit.
  while (remaining > 0xffffffff) {
    out[messageEnd++] = (remaining % 0x80) | 0x80;
    remaining = Math.floor(remaining / 0x80);
  }
  writeVarint(remaining);
}

function toBig(value: unknown): bigint {
  if (typeof value === 'bigint') return value;
  try {
    return typeof value === 'number' ? BigInt(Math.trunc(value)) : BigInt(value as string);
  } catch {
    return 0n;
  }
}

/** Writes a 64-bit number, seven bits in each byte. Two halves are shifted, because that is faster than a `bigint`. */
function writeBigVarint(value: bigint): void {
  const unsigned = BigInt.asUintN(64, value);
  let low = Number(unsigned & 0xffffffffn);
  let high = Number(unsigned >> 32n);
  while (high || low > 0x7f) {
    out[messageEnd++] = (low & 0x7f) | 0x80;
    // Both halves move by 7 bits. The lowest 7 bits of `high` become the highest ones of `low`.
    low = ((low >>> 7) | (high << 25)) >>> 0;
    high >>>= 7;
  }
  out[messageEnd++] = low;
}

/** Writes a text. Short ASCII texts, which are the most frequent, are written without the slower `TextEncoder`. */
export function text(tag: number, value: unknown): void {
  const string = typeof value === 'string' ? value : String(value);
  // A character needs at most three bytes. One byte is reserved for the length; `finish` makes room for a longer one.
  writeTag(tag, string.length * 3 + 1);
  const placeOfLength = messageEnd++ - messageStart;
  const isWritten = string.length < 0x80 && writeAscii(string);
  if (!isWritten) messageEnd += encoder.encodeInto(string, out.subarray(messageEnd)).written;
  finish(placeOfLength);
}

/** Writes a text with one byte for each character. Returns false, and writes nothing, if it is not plain ASCII. */
function writeAscii(string: string): boolean {
  let at = messageEnd;
  for (let i = 0; i < string.length; i++) {
    const code = string.charCodeAt(i);
    if (code >= 0x80) return false;
    out[at++] = code;
  }
  messageEnd = at;
  return true;
}

export function blob(tag: number, value: Uint8Array): void {
  writeTag(tag, value.length + LONGEST_NUMBER);
  writeVarint(value.length);
  out.set(value, messageEnd);
  messageEnd += value.length;
}

export function float(tag: number, value: unknown): void {
  writeTag(tag, 4);
  view.setFloat32(messageEnd, Number(value), true);
  messageEnd += 4;
}

export function double(tag: number, value: unknown): void {
  writeTag(tag, 8);
  view.setFloat64(messageEnd, Number(value), true);
  messageEnd += 8;
}
