import type { Messages } from './gen/messages';
import { READERS } from './gen/readers';
import { SCHEMA } from './gen/schema';
import * as wire from './wire';
import type { Reader } from './wire';

export { DecodeError } from './wire';

export type MessageName = keyof Messages;

/** What may be given for a field: 64-bit numbers also as numbers or decimal texts. */
export type Init<T> = T extends bigint
  ? bigint | number | string
  : T extends Uint8Array
    ? Uint8Array
    : T extends (infer E)[]
      ? Init<E>[]
      : T extends object
        ? { [K in keyof T]?: Init<T[K]> | null }
        : T;

const enum Kind {
  UINT32,
  INT32,
  UINT64,
  INT64,
  BOOL,
  FLOAT,
  DOUBLE,
  STRING,
  BYTES,
  MESSAGE,
}
const enum Shape {
  SINGLE,
  LIST,
  MAP,
}

const KINDS = 'uiUIbfdsym';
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
  /** First bytes of each record, and of a packed list. */
  tag: number;
}

/** Its constructor reads the fields. */
type MessageClass = new (end: number, depth: number, type: Type) => Loose;

class Type {
  readonly byNumber: (Field | undefined)[] = [];
  readonly Message: MessageClass;
  /** For messages without a field. Records of written-out readers keep room for all fields, which a million empty ones must not take. */
  readonly Empty: MessageClass;

  constructor(
    name: string,
    readonly fields: Field[],
  ) {
    for (const field of fields) this.byNumber[field.number] = field;
    const defaults: Loose = Object.create(null);
    for (const field of fields) if (field.shape === Shape.SINGLE) defaults[field.name] = DEFAULTS[field.kind];
    this.Empty = messageClass(generalReader(fields), defaults);
    this.Message = READERS[name] ? messageClass(READERS[name], defaults) : this.Empty;
  }

  /** Reads the message that a field holds. */
  inner(number: number, end: number, depth: number): Loose {
    return readInner(this.byNumber[number]!, end, depth);
  }

  /** Reads any field, known or not. */
  other(message: Loose, tag: number, end: number, depth: number): void {
    readField(this, message, tag, end, depth);
  }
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
export function fieldsOf(
  name: string,
): { name: string; shape: 'one' | 'list' | 'map'; kind: string; keyKind: string; type: string }[] {
  return typeOf(name).fields.map((field) => ({
    name: field.name,
    shape: (['one', 'list', 'map'] as const)[field.shape],
    kind: KINDS[field.kind],
    keyKind: KINDS[field.keyKind],
    type: field.typeName,
  }));
}

function typeOf(name: string): Type {
  const known = types.get(name);
  if (known) return known;
  const line = lines.get(name);
  if (line === undefined) throw new Error(`there is no message ${name}`);
  const fields = line ? line.split(' ').map(parseField) : [];
  const type = new Type(name, fields);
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
  const form = shape === Shape.MAP || packed ? 2 : WIRE[kind];
  return {
    number: Number(number),
    name,
    shape,
    kind,
    typeName: value.slice(1),
    type: null,
    keyKind,
    player,
    tag: (Number(number) << 3) | form,
  };
}

const DEFAULTS: unknown[] = [0, 0, 0n, 0n, false, 0, 0, '', new Uint8Array(), undefined];

/**
 * What was not assigned reads as its default, from the prototype, and is not written.
 * Lists and maps belong to the record itself, since callers fill them.
 */
function messageClass(reader: Reader, defaults: Loose): MessageClass {
  reader.prototype = defaults;
  return reader as unknown as MessageClass;
}

function generalReader(fields: Field[]): Reader {
  const lists = fields.filter((field) => field.shape !== Shape.SINGLE);
  return function (end, depth, type) {
    for (const field of lists) this[field.name] = field.shape === Shape.LIST ? [] : {};
    for (let tag; (tag = wire.tag(end));) type.other(this, tag, end, depth);
  };
}

// Reading

/** `protect` makes texts that players wrote harmless. */
export function decode<N extends MessageName>(
  name: N,
  data: Uint8Array,
  protect: ((text: string) => string) | null = null,
): Messages[N] {
  wire.open(data, protect);
  const type = typeOf(name);
  return new type.Message(data.length, 0, type) as Messages[N];
}

function readInner(field: Field, end: number, depth: number): Loose {
  if (depth === wire.MAX_DEPTH) throw new wire.DecodeError('messages nested too deep');
  const type = messageType(field);
  const last = wire.stop(end);
  return wire.more(last) ? new type.Message(last, depth + 1, type) : new type.Empty(last, depth + 1, type);
}

function readField(type: Type, message: Loose, tag: number, end: number, depth: number): void {
  const field = type.byNumber[tag >>> 3];
  const form = tag & 7;
  if (!field) {
    wire.skip(form, end, depth);
  } else if (field.shape === Shape.MAP && form === 2) {
    readEntry(field, message[field.name] as Loose, wire.stop(end), depth);
  } else if (field.shape === Shape.SINGLE && form === WIRE[field.kind]) {
    message[field.name] = readValue(field, field.kind, end, depth);
  } else if (field.shape === Shape.LIST && form === WIRE[field.kind]) {
    (message[field.name] as unknown[]).push(readValue(field, field.kind, end, depth));
  } else if (field.shape === Shape.LIST && form === 2) {
    const list = message[field.name] as unknown[];
    for (const stop = wire.stop(end); wire.more(stop);) list.push(readValue(field, field.kind, stop, depth));
  } else {
    wire.skip(form, end, depth);
  }
}

function readEntry(field: Field, map: Loose, end: number, depth: number): void {
  let key: unknown = DEFAULTS[field.keyKind];
  let value: unknown = DEFAULTS[field.kind];
  for (let tag; (tag = wire.tag(end));) {
    if (tag === (8 | WIRE[field.keyKind])) key = readValue(field, field.keyKind, end, depth);
    else if (tag === (16 | WIRE[field.kind])) value = readValue(field, field.kind, end, depth);
    else wire.skip(tag & 7, end, depth);
  }
  if (value === undefined) {
    const type = messageType(field);
    value = new type.Empty(end, depth, type);
  }
  // A place is found faster by number than by text.
  if (typeof key === 'bigint' && Number.isSafeInteger(Number(key))) key = Number(key);
  if (typeof key === 'number') map[key] = value;
  // A text key may be any word, so it must not reach a prototype.
  else if (key === '__proto__')
    Object.defineProperty(map, key, { value, enumerable: true, configurable: true, writable: true });
  else map[String(key)] = value;
}

function messageType(field: Field): Type {
  return (field.type ??= typeOf(field.typeName));
}

function readValue(field: Field, kind: Kind, end: number, depth: number): unknown {
  switch (kind) {
    case Kind.UINT32:
      return wire.uint32(end);
    case Kind.INT32:
      return wire.int32(end);
    case Kind.BOOL:
      return wire.bool(end);
    case Kind.UINT64:
      return wire.uint64(end);
    case Kind.INT64:
      return wire.int64(end);
    case Kind.STRING:
      return field.player ? wire.playerText(end) : wire.text(end);
    case Kind.MESSAGE:
      return readInner(field, end, depth);
    case Kind.BYTES:
      return wire.blob(end);
    case Kind.FLOAT:
      return wire.float(end);
    default:
      return wire.double(end);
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
