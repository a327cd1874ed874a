/** Reads the values of a message. The parameter `end` is the end of the message that contains the value. */

/** Thrown if the bytes are not a valid message. */
export class DecodeError extends Error {}

/** How a value is encoded: the lower three bits of its tag. */
export const enum WireType {
  VARINT = 0,
  FIXED_64 = 1,
  /** A text, a message, bytes, a map entry or a packed list, after its length. */
  LENGTH = 2,
  GROUP_START = 3,
  GROUP_END = 4,
  FIXED_32 = 5,
}

/** Bits of a tag that hold its wire type. The higher bits are the number of the field. */
export const WIRE_TYPE_BITS = 0b111;
export const MAX_DEPTH = 40;
const SHORT_TEXT = 64;

/** A constructor that reads a message of one type. */
export type Reader = (this: Record<string, any>, end: number, depth: number, rest: Rest) => void;

/** Functions that generated readers call for fields that they do not read themselves. */
export interface Rest {
  inner(number: number, end: number, depth: number): unknown;
  other(message: object, tag: number, end: number, depth: number): void;
}

// Only one message is read at a time, so the state is kept in variables of this module.
let bytes: Uint8Array = new Uint8Array();
let view: DataView = new DataView(bytes.buffer);
let at = 0;
let protectText: ((text: string) => string) | null = null;
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

/** Starts to read `data`. `protect` changes texts that players wrote, for example to disable links in them. */
export function open(data: Uint8Array, protect: ((text: string) => string) | null): void {
  bytes = data;
  view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  at = 0;
  protectText = protect;
}

export function more(end: number): boolean {
  return at < end;
}

/** Number and wire type of the next field (`number << 3 | type`); 0 after the last field. */
export function tag(end: number): number {
  if (at >= end) {
    if (at > end) throw new DecodeError('a field runs over its message');
    return 0;
  }
  const value = read32(end) >>> 0;
  if (value < 8) throw new DecodeError('there is no field 0');
  return value;
}

/** Reads the length of the text, list or message that begins here, and returns where it ends. */
export function stop(end: number): number {
  const length = read32(end) >>> 0;
  if (length > end - at) throw new DecodeError('a length reaches over the end');
  return at + length;
}

export function uint32(end: number): number {
  return read32(end) >>> 0;
}

export function int32(end: number): number {
  return read32(end) | 0;
}

/** Reads a number of up to ten bytes: false for 0, true for any other. */
export function bool(end: number): boolean {
  let isSet = false;
  for (let i = 0; i < 10; i++) {
    const byte = at < end ? bytes[at++] : failCutOff();
    isSet ||= (byte & 0x7f) !== 0;
    const isLast = byte < 0x80;
    if (isLast) return isSet;
  }
  throw new DecodeError('a number has too many bytes');
}

export function float(end: number): number {
  needBytes(4, end);
  at += 4;
  return view.getFloat32(at - 4, true);
}

export function double(end: number): number {
  needBytes(8, end);
  at += 8;
  return view.getFloat64(at - 8, true);
}

export function blob(end: number): Uint8Array {
  const last = stop(end);
  const part = bytes.slice(at, last);
  at = last;
  return part;
}

export function text(end: number): string {
  const last = stop(end);
  const from = at;
  at = last;
  return last - from < SHORT_TEXT ? readShort(from, last) : decoder.decode(bytes.subarray(from, last));
}

export function playerText(end: number): string {
  return protectText ? protectText(text(end)) : text(end);
}

export function uint64(end: number): bigint {
  return read64(end, false);
}

export function int64(end: number): bigint {
  return read64(end, true);
}

function needBytes(count: number, end: number): void {
  if (at + count > end) throw new DecodeError('the message is cut off');
}

function failCutOff(): never {
  throw new DecodeError('the message is cut off');
}

/**
 * Reads a number of up to ten bytes and returns its lower 32 bits. Each byte has seven bits of the number, the lowest
 * first; its highest bit says that another byte follows. Written without a loop, because most values are read here.
 */
function read32(end: number): number {
  let byte = at < end ? bytes[at++] : failCutOff();
  let value = byte & 0x7f;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : failCutOff();
  value |= (byte & 0x7f) << 7;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : failCutOff();
  value |= (byte & 0x7f) << 14;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : failCutOff();
  value |= (byte & 0x7f) << 21;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : failCutOff();
  // Only four bits of the fifth byte belong to the lower 32 bits. The remaining bytes are skipped.
  value |= (byte & 0x0f) << 28;
  for (let bytesRead = 5; byte >= 0x80; bytesRead++) {
    if (bytesRead === 10) throw new DecodeError('a number has too many bytes');
    byte = at < end ? bytes[at++] : failCutOff();
  }
  return value;
}

/**
 * Reads a number of up to ten bytes. Each byte has seven bits of the number, the lowest first; its highest bit says
 * that another byte follows. The bits are collected in two halves, because bit operations work with 32 bits.
 */
function read64(end: number, signed: boolean): bigint {
  let low = 0;
  let high = 0;
  for (let place = 0; place < 70; place += 7) {
    const byte = at < end ? bytes[at++] : failCutOff();
    const bits = byte & 0x7f;
    if (place < 28) low |= bits << place;
    else if (place === 28) {
      // The fifth byte belongs to both halves.
      low |= bits << 28;
      high = bits >>> 4;
    } else high |= bits << (place - 32);
    const isLast = byte < 0x80;
    // Bit operations make both halves signed; `>>> 0` makes them unsigned.
    if (isLast) return joinHalves(signed ? high : high >>> 0, low >>> 0);
  }
  throw new DecodeError('a number has too many bytes');
}

function joinHalves(high: number, low: number): bigint {
  // Most ids fit into a plain number, and converting one to a `bigint` is much faster than the shift below.
  const isSafeNumber = high >= 0 && high < 0x200000;
  return isSafeNumber ? BigInt(high * 0x100000000 + low) : (BigInt(high) << 32n) | BigInt(low);
}

/**
 * Decodes ASCII characters in groups of eight. `TextDecoder` is faster only for long texts; other characters need it.
 */
function readShort(from: number, last: number): string {
  let text = '';
  let i = from;
  for (; i + 8 <= last; i += 8) {
    const a = bytes[i],
      b = bytes[i + 1],
      c = bytes[i + 2],
      d = bytes[i + 3],
      e = bytes[i + 4],
      f = bytes[i + 5],
      g = bytes[i + 6],
      h = bytes[i + 7];
    if ((a | b | c | d | e | f | g | h) >= 0x80) return decoder.decode(bytes.subarray(from, last));
    text += String.fromCharCode(a, b, c, d, e, f, g, h);
  }
  for (; i < last; i++) {
    if (bytes[i] >= 0x80) return decoder.decode(bytes.subarray(from, last));
    text += String.fromCharCode(bytes[i]);
  }
  return text;
}

/** Skips the value of an unknown field. */
export function skip(wireType: WireType, end: number, depth: number): void {
  switch (wireType) {
    case WireType.VARINT:
      skipNumber(end);
      return;
    case WireType.FIXED_64:
      needBytes(8, end);
      at += 8;
      return;
    case WireType.LENGTH:
      at = stop(end);
      return;
    case WireType.GROUP_START:
      skipGroup(end, depth);
      return;
    case WireType.FIXED_32:
      needBytes(4, end);
      at += 4;
      return;
    default:
      throw new DecodeError(`there is no wire type ${wireType}`);
  }
}

/** `bool` reads a number of any length. */
const skipNumber: (end: number) => void = bool;

/** Skips the fields of a group up to its end tag. A group can contain other groups. */
function skipGroup(end: number, depth: number): void {
  if (depth > MAX_DEPTH) throw new DecodeError('messages nested too deep');
  for (;;) {
    const next = tag(end) || failCutOff();
    const wireType = next & WIRE_TYPE_BITS;
    if (wireType === WireType.GROUP_END) return;
    skip(wireType, end, depth + 1);
  }
}
