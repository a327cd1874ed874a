import type { Messages } from './gen/messages';
import { SCHEMA } from './gen/schema';
import { SETTERS } from './gen/setters';

export type MessageName = keyof Messages;

/** What may be given for a field: 64-bit numbers also as numbers or decimal texts. */
export type Init<T> = T extends bigint
  ? bigint | number | string
  : T extends Uint8Array ? Uint8Array : T extends (infer E)[] ? Init<E>[] : T extends object ? { [K in keyof T]?: Init<T[K]> | null } : T;

/** Bytes that are no message of that type. */
export class DecodeError extends Error {}

const enum Kind { UINT32, INT32, UINT64, INT64, BOOL, FLOAT, DOUBLE, STRING, BYTES, MESSAGE }
const enum Shape { SINGLE, LIST, MAP }

const KINDS = 'uiUIbfdsym';
const MAX_DEPTH = 40;
const SHORT_TEXT = 64;
// Names on purpose: the record's own type is not known here.
type Loose = Record<string, unknown>;

interface Field {
  number: number;
  name: string;
  shape: Shape;
  kind: Kind;
  /** Type of a message field, found on first use. */
  typeName: string;
  type: Type | null;
  keyKind: Kind;
  /** Players write it. */
  player: boolean;
  set: (message: Loose, value: unknown) => void;
  /** First bytes of each record, and of a packed list. */
  tag: number;
}

interface Type {
  name: string;
  fields: Field[];
  byNumber: (Field | undefined)[];
  make: new () => Loose;
}

const lines = new Map<string, string>();
const types = new Map<string, Type>();
for (const line of SCHEMA.trim().split('\n')) {
  const space = line.indexOf(' ');
  lines.set(space < 0 ? line : line.slice(0, space), space < 0 ? '' : line.slice(space + 1));
}

const WIRE = [0, 0, 0, 0, 0, 5, 1, 2, 2, 2];

export function hasMessage(name: string): name is MessageName {
  return lines.has(name);
}

export function messageNames(): MessageName[] {
  return [...lines.keys()] as MessageName[];
}

/** Fields of a message for tests and logs: name, 'one', 'list' or 'map', kind, type of a message. */
export function fieldsOf(name: string): { name: string; shape: 'one' | 'list' | 'map'; kind: string; keyKind: string; type: string }[] {
  return typeOf(name).fields.map((field) => ({
    name: field.name, shape: (['one', 'list', 'map'] as const)[field.shape], kind: KINDS[field.kind], keyKind: KINDS[field.keyKind], type: field.typeName,
  }));
}

function typeOf(name: string): Type {
  const known = types.get(name);
  if (known) return known;
  const line = lines.get(name);
  if (line === undefined) throw new Error(`there is no message ${name}`);
  const fields = line ? line.split(' ').map(parseField) : [];
  const type: Type = { name, fields, byNumber: [], make: makeClass(fields) };
  for (const field of fields) type.byNumber[field.number] = field;
  types.set(name, type);
  return type;
}

function parseField(text: string): Field {
  const [, number, name, mark, rest] = /^(\d+)(\w+)([=*%])(.*)$/.exec(text)!;
  const player = rest[0] === '!';
  const shape = mark === '=' ? Shape.SINGLE : mark === '*' ? Shape.LIST : Shape.MAP;
  const keyKind = shape === Shape.MAP ? (KINDS.indexOf(rest[0]) as Kind) : Kind.UINT32;
  const value = rest.slice(shape === Shape.MAP ? 1 : player ? 1 : 0);
  const kind = KINDS.indexOf(value[0]) as Kind;
  const packed = shape === Shape.LIST && WIRE[kind] !== 2;
  const wire = shape === Shape.MAP || packed ? 2 : WIRE[kind];
  return { number: Number(number), name, shape, kind, typeName: value.slice(1), type: null, keyKind, player, set: SETTERS[name], tag: (Number(number) << 3) | wire };
}

const DEFAULTS: unknown[] = [0, 0, 0n, 0n, false, 0, 0, '', new Uint8Array(), undefined];

/**
 * What was not assigned reads as its default, from the prototype, and is not written.
 * Lists and maps belong to the record itself, since callers fill them.
 */
function makeClass(fields: Field[]): new () => Loose {
  const lists = fields.filter((field) => field.shape === Shape.LIST).map((field) => field.set);
  const maps = fields.filter((field) => field.shape === Shape.MAP).map((field) => field.set);
  const Message = function (this: Loose) {
    for (let i = 0; i < lists.length; i++) lists[i](this, []);
    for (let i = 0; i < maps.length; i++) maps[i](this, {});
  } as unknown as new () => Loose;
  const prototype: Loose = Object.create(null);
  for (const field of fields) if (field.shape === Shape.SINGLE) prototype[field.name] = DEFAULTS[field.kind];
  Message.prototype = prototype;
  return Message;
}

// Reading. One message is read at a time, so its state stands here.

let bytes: Uint8Array = new Uint8Array();
let view: DataView = new DataView(bytes.buffer);
let at = 0;
let harmless: ((text: string) => string) | null = null;
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

/** `protect` makes texts that players wrote harmless. */
export function decode<N extends MessageName>(name: N, data: Uint8Array, protect: ((text: string) => string) | null = null): Messages[N] {
  bytes = data;
  view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  at = 0;
  harmless = protect;
  return readMessage(typeOf(name), data.length, 0) as Messages[N];
}

function readMessage(type: Type, end: number, depth: number): Loose {
  if (depth > MAX_DEPTH) throw new DecodeError('messages nested too deep');
  const message = new type.make();
  const { byNumber } = type;
  while (at < end) {
    const tag = readTag(end);
    const field = byNumber[tag >>> 3];
    const wire = tag & 7;
    if (!field) {
      skip(wire, end, depth);
      continue;
    }
    if (field.shape === Shape.SINGLE) {
      if (wire !== (field.tag & 7)) skip(wire, end, depth);
      else field.set(message, readValue(field, field.kind, end, depth));
    } else if (field.shape === Shape.LIST) {
      const list = message[field.name] as unknown[];
      const own = WIRE[field.kind];
      if (wire === own) list.push(readValue(field, field.kind, end, depth));
      else if (wire === 2) {
        const stop = readEnd(end);
        while (at < stop) list.push(readValue(field, field.kind, stop, depth));
      } else skip(wire, end, depth);
    } else if (wire === 2) {
      readEntry(field, message[field.name] as Loose, readEnd(end), depth);
    } else {
      skip(wire, end, depth);
    }
  }
  if (at !== end) throw new DecodeError('a field runs over its message');
  return message;
}

function readEntry(field: Field, map: Loose, end: number, depth: number): void {
  let key: unknown = DEFAULTS[field.keyKind];
  let value: unknown = DEFAULTS[field.kind];
  while (at < end) {
    const tag = readTag(end);
    if (tag >>> 3 === 1 && (tag & 7) === WIRE[field.keyKind]) key = readValue(field, field.keyKind, end, depth);
    else if (tag >>> 3 === 2 && (tag & 7) === WIRE[field.kind]) value = readValue(field, field.kind, end, depth);
    else skip(tag & 7, end, depth);
  }
  if (value === undefined) value = new (messageType(field).make)();
  // A text key may be any word, so it must not reach a prototype.
  if (key === '__proto__') Object.defineProperty(map, key as string, { value, enumerable: true, configurable: true, writable: true });
  else map[typeof key === 'number' ? key : String(key)] = value;
}

function messageType(field: Field): Type {
  return (field.type ??= typeOf(field.typeName));
}

function readValue(field: Field, kind: Kind, end: number, depth: number): unknown {
  switch (kind) {
    case Kind.UINT32: return read32(end) >>> 0;
    case Kind.INT32: return read32(end) | 0;
    case Kind.BOOL: return readBool(end);
    case Kind.UINT64: return read64(end, false);
    case Kind.INT64: return read64(end, true);
    case Kind.STRING: return readString(end, field.player);
    case Kind.MESSAGE: return readMessage(messageType(field), readEnd(end), depth + 1);
    case Kind.BYTES: {
      const stop = readEnd(end);
      const part = bytes.slice(at, stop);
      at = stop;
      return part;
    }
    case Kind.FLOAT: {
      need(4, end);
      at += 4;
      return view.getFloat32(at - 4, true);
    }
    default: {
      need(8, end);
      at += 8;
      return view.getFloat64(at - 8, true);
    }
  }
}

function need(count: number, end: number): void {
  if (at + count > end) throw new DecodeError('the message is cut off');
}

function readTag(end: number): number {
  const tag = read32(end) >>> 0;
  if (tag >>> 3 === 0) throw new DecodeError('there is no field 0');
  return tag;
}

function readEnd(end: number): number {
  const length = read32(end) >>> 0;
  if (length > end - at) throw new DecodeError('a length reaches over the end');
  return at + length;
}

/** The lower 32 bits of a number of up to ten bytes. */
function read32(end: number): number {
  let byte = at < end ? bytes[at++] : cut();
  let value = byte & 0x7f;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : cut();
  value |= (byte & 0x7f) << 7;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : cut();
  value |= (byte & 0x7f) << 14;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : cut();
  value |= (byte & 0x7f) << 21;
  if (byte < 0x80) return value;
  byte = at < end ? bytes[at++] : cut();
  value |= (byte & 0x0f) << 28;
  for (let i = 0; byte >= 0x80; i++) {
    if (i === 5) throw new DecodeError('a number has too many bytes');
    byte = at < end ? bytes[at++] : cut();
  }
  return value;
}

function cut(): never {
  throw new DecodeError('the message is cut off');
}

function readBool(end: number): boolean {
  let set = false;
  for (let i = 0; i < 10; i++) {
    const byte = at < end ? bytes[at++] : cut();
    set ||= (byte & 0x7f) !== 0;
    if (byte < 0x80) return set;
  }
  throw new DecodeError('a number has too many bytes');
}

function read64(end: number, signed: boolean): bigint {
  let low = 0;
  let high = 0;
  for (let i = 0; i < 10; i++) {
    const byte = at < end ? bytes[at++] : cut();
    const bits = byte & 0x7f;
    if (i < 4) low |= bits << (7 * i);
    else if (i === 4) {
      low |= bits << 28;
      high = bits >>> 4;
    } else high |= bits << (7 * i - 32);
    if (byte >= 0x80) continue;
    high = signed ? high | 0 : high >>> 0;
    low >>>= 0;
    // Most ids fit a plain number, which is far quicker to turn into one.
    if (high >= 0 && high < 0x200000) return BigInt(high * 0x100000000 + low);
    return (BigInt(high) << 32n) | BigInt(low);
  }
  throw new DecodeError('a number has too many bytes');
}

/** Eight letters at a time. The decoder only pays for long texts and for what is not ASCII. */
function readShort(from: number, stop: number): string {
  let text = '';
  let i = from;
  for (; i + 8 <= stop; i += 8) {
    const a = bytes[i], b = bytes[i + 1], c = bytes[i + 2], d = bytes[i + 3], e = bytes[i + 4], f = bytes[i + 5], g = bytes[i + 6], h = bytes[i + 7];
    if ((a | b | c | d | e | f | g | h) >= 0x80) return decoder.decode(bytes.subarray(from, stop));
    text += String.fromCharCode(a, b, c, d, e, f, g, h);
  }
  for (; i < stop; i++) {
    if (bytes[i] >= 0x80) return decoder.decode(bytes.subarray(from, stop));
    text += String.fromCharCode(bytes[i]);
  }
  return text;
}

function readString(end: number, player: boolean): string {
  const stop = readEnd(end);
  const from = at;
  at = stop;
  const text = stop - from < SHORT_TEXT ? readShort(from, stop) : decoder.decode(bytes.subarray(from, stop));
  return player && harmless ? harmless(text) : text;
}

function skip(wire: number, end: number, depth: number): void {
  switch (wire) {
    case 0:
      readBool(end);
      return;
    case 1:
      need(8, end);
      at += 8;
      return;
    case 2:
      at = readEnd(end);
      return;
    case 3:
      if (depth > MAX_DEPTH) throw new DecodeError('messages nested too deep');
      for (;;) {
        const tag = readTag(end);
        if ((tag & 7) === 4) return;
        skip(tag & 7, end, depth + 1);
      }
    case 5:
      need(4, end);
      at += 4;
      return;
    default:
      throw new DecodeError(`there is no wire type ${wire}`);
  }
}

// Writing

let out = new Uint8Array(4096);
let outView = new DataView(out.buffer);
let size = 0;
const encoder = new TextEncoder();

/** Numbers out of range are wrapped; what is absent, null or undefined is not written. */
export function encode<N extends MessageName>(name: N, message: Init<Messages[N]>): Uint8Array {
  size = 0;
  writeMessage(typeOf(name), message as Loose);
  return out.slice(0, size);
}

function room(count: number): void {
  if (size + count <= out.length) return;
  const bigger = new Uint8Array(Math.max(out.length * 2, size + count));
  bigger.set(out);
  out = bigger;
  outView = new DataView(out.buffer);
}

function writeMessage(type: Type, message: Loose): void {
  for (const field of type.fields) {
    // Defaults on the prototype were never assigned.
    if (!Object.prototype.hasOwnProperty.call(message, field.name)) continue;
    const value = message[field.name];
    if (value === null || value === undefined) continue;
    if (field.shape === Shape.SINGLE) {
      write32(field.tag);
      writeValue(field, field.kind, value);
    } else if (field.shape === Shape.LIST) {
      writeList(field, value as unknown[]);
    } else {
      for (const [key, entry] of Object.entries(value as Loose)) {
        write32(field.tag);
        const start = begin();
        write32((1 << 3) | WIRE[field.keyKind]);
        writeValue(field, field.keyKind, key);
        write32((2 << 3) | WIRE[field.kind]);
        writeValue(field, field.kind, entry);
        finish(start);
      }
    }
  }
}

function writeList(field: Field, list: unknown[]): void {
  if (!list.length) return;
  if (WIRE[field.kind] === 2) {
    for (const value of list) {
      write32(field.tag);
      writeValue(field, field.kind, value);
    }
    return;
  }
  write32(field.tag);
  const start = begin();
  for (const value of list) writeValue(field, field.kind, value);
  finish(start);
}

/** Leaves one byte for a length; longer ones push the content back. */
function begin(): number {
  room(1);
  return size++;
}

function finish(start: number): void {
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
  write32(length);
  size = end;
}

function writeValue(field: Field, kind: Kind, value: unknown): void {
  switch (kind) {
    case Kind.UINT32:
      write32(toInt(value) >>> 0);
      return;
    case Kind.INT32: {
      const number = toInt(value) | 0;
      if (number >= 0) write32(number);
      else write64(BigInt(number));
      return;
    }
    case Kind.BOOL:
      write32(value && value !== 'false' ? 1 : 0);
      return;
    case Kind.UINT64:
    case Kind.INT64:
      write64(toBig(value));
      return;
    case Kind.STRING: {
      const text = String(value);
      room(text.length * 3 + 5);
      const start = begin();
      size += encoder.encodeInto(text, out.subarray(size)).written;
      finish(start);
      return;
    }
    case Kind.BYTES: {
      const part = value as Uint8Array;
      write32(part.length);
      room(part.length);
      out.set(part, size);
      size += part.length;
      return;
    }
    case Kind.MESSAGE: {
      const start = begin();
      writeMessage(messageType(field), value as Loose);
      finish(start);
      return;
    }
    case Kind.FLOAT:
      room(4);
      outView.setFloat32(size, Number(value), true);
      size += 4;
      return;
    default:
      room(8);
      outView.setFloat64(size, Number(value), true);
      size += 8;
  }
}

function toInt(value: unknown): number {
  return typeof value === 'bigint' ? Number(BigInt.asIntN(32, value)) : Number(value);
}

function toBig(value: unknown): bigint {
  if (typeof value === 'bigint') return value;
  try {
    return typeof value === 'number' ? BigInt(Math.trunc(value)) : BigInt(value as string);
  } catch {
    return 0n;
  }
}

function write32(value: number): void {
  room(5);
  let rest = value >>> 0;
  while (rest > 0x7f) {
    out[size++] = (rest & 0x7f) | 0x80;
    rest >>>= 7;
  }
  out[size++] = rest;
}

function write64(value: bigint): void {
  room(10);
  const whole = BigInt.asUintN(64, value);
  let low = Number(whole & 0xffffffffn);
  let high = Number(whole >> 32n);
  while (high || low > 0x7f) {
    out[size++] = (low & 0x7f) | 0x80;
    low = ((low >>> 7) | (high << 25)) >>> 0;
    high >>>= 7;
  }
  out[size++] = low;
}
