/**
 * Encodes and decodes messages in the Protocol Buffers format. This code is written by hand to make the login smaller:
 * with the schema of all messages it takes 36 KB compressed, and `protobufjs` would take 57 KB.
 */

import type { Messages } from '../generated/proto/messages';
import { READERS } from '../generated/proto/readers';
import { SCHEMA } from '../generated/proto/schema';
import * as wire from './wire';
import * as write from './write';
import { type Reader, WireType } from './wire';

export { DecodeError } from './wire';

export type MessageName = keyof Messages;

/** The value that may be given for a field. A 64-bit number may also be a plain number or a decimal string. */
export type Init<T> = T extends bigint
  ? bigint | number | string
  : T extends Uint8Array
    ? Uint8Array
    : T extends (infer E)[]
      ? readonly Init<E>[]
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

/** The letter of each `Kind` in `SCHEMA`, in the same order: "u" is `UINT32`, "s" is `STRING`, "m" is `MESSAGE`. */
const KINDS = 'uiUIbfdsym';
// Fields are accessed by name, because the type of a message is not known here.
type Loose = Record<string, unknown>;

interface Field {
  number: number;
  name: string;
  shape: Shape;
  kind: Kind;
  /** Name of the message type, for fields of kind `MESSAGE`. `type` is looked up on first use. */
  typeName: string;
  type: MessageType | null;
  keyKind: Kind;
  /** Whether players write this text. `decode` passes such texts to its parameter `protect`. */
  player: boolean;
  /** Tag before each value of the field in the encoded message. A packed list has one tag for all its values. */
  tag: number;
}

/** A constructor that creates a message and reads its fields. */
type MessageClass = new (end: number, depth: number, type: MessageType) => Loose;

class MessageType {
  readonly byNumber: (Field | undefined)[] = [];
  readonly Message: MessageClass;
  /**
   * Creates messages that contain no field. Generated readers reserve memory for all fields, which is too much for a
   * million empty messages.
   */
  readonly Empty: MessageClass;
  /** The generated writer for this type, if there is one. */
  readonly write: write.Writer | undefined;
  constructor(
    name: string,
    readonly fields: Field[],
  ) {
    for (const field of fields) this.byNumber[field.number] = field;
    const defaults: Loose = Object.create(null);
    for (const field of fields) if (field.shape === Shape.SINGLE) defaults[field.name] = DEFAULTS[field.kind];
    this.Empty = messageClass(generalReader(fields), defaults);
    this.write = write.writers[name];
    this.Message = READERS[name] ? messageClass(READERS[name], defaults) : this.Empty;
  }

  /** Called by generated readers to read the message in field `number`. */
  inner(number: number, end: number, depth: number): Loose {
    return readInner(this.byNumber[number]!, end, depth);
  }

  /** Called by generated readers for fields that they do not read themselves. Skips unknown fields. */
  other(message: Loose, tag: number, end: number, depth: number): void {
    readField(this, message, tag, end, depth);
  }
}

/** The fields of each message type, as `SCHEMA` describes them. */
const lines = new Map<string, string>();
/** The message types that were already used. */
const types = new Map<string, MessageType>();
for (const line of SCHEMA.trim().split('\n')) {
  const space = line.indexOf(' ');
  lines.set(space < 0 ? line : line.slice(0, space), space < 0 ? '' : line.slice(space + 1));
}

/** Wire types by `Kind`. */
const WIRE_TYPES = [
  WireType.VARINT,
  WireType.VARINT,
  WireType.VARINT,
  WireType.VARINT,
  WireType.VARINT,
  WireType.FIXED_32,
  WireType.FIXED_64,
  WireType.LENGTH,
  WireType.LENGTH,
  WireType.LENGTH,
];

export function hasMessage(name: string): name is MessageName {
  return lines.has(name);
}

export function messageNames(): MessageName[] {
  return [...lines.keys()] as MessageName[];
}

/**
 * Describes the fields of a message for tests and logs. `kind` and `keyKind` are letters of `KINDS`; `type` names a
 * message type.
 */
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

/** Returns a message type, which is read from `SCHEMA` on first use. */
function typeOf(name: string): MessageType {
  const cached = types.get(name);
  if (cached) return cached;
  const line = lines.get(name);
  if (line === undefined) throw new Error(`there is no message ${name}`);
  const fields = line ? line.split(' ').map(parseField) : [];
  const type = new MessageType(name, fields);
  types.set(name, type);
  return type;
}

/**
 * Reads a field of `SCHEMA`: its number and name, a sign for its shape, and the letter of its kind (`KINDS`). Examples:
 * - "1rank=u": a single number. "2name=!s": a text that players write.
 * - "3list*mProtoItem.Item": a list of messages of the type "ProtoItem.Item".
 * - "4names%us": a map with the kind of its keys (u) and of its values (s).
 */
function parseField(text: string): Field {
  const format =
    /^(?<number>\d+)(?<name>\w+)(?:(?<sign>[=*])(?<playerMark>!?)|%(?<keyLetter>.))(?<letter>.)(?<typeName>.*)$/;
  const { number, name, sign, playerMark, keyLetter, letter, typeName } = format.exec(text)!.groups!;
  const kind = KINDS.indexOf(letter) as Kind;
  const isMap = !!keyLetter;
  const shapeWithoutKeys = sign === '*' ? Shape.LIST : Shape.SINGLE;
  const shape = isMap ? Shape.MAP : shapeWithoutKeys;
  return {
    number: Number(number),
    name,
    shape,
    kind,
    typeName,
    type: null,
    keyKind: isMap ? (KINDS.indexOf(keyLetter) as Kind) : Kind.UINT32,
    player: playerMark === '!',
    tag: tagOf(Number(number), wireTypeOf(shape, kind)),
  };
}

function wireTypeOf(shape: Shape, kind: Kind): WireType {
  // All numbers of a list are encoded together as one value, which is preceded by its length.
  const isPackedList = shape === Shape.LIST && WIRE_TYPES[kind] !== WireType.LENGTH;
  return shape === Shape.MAP || isPackedList ? WireType.LENGTH : WIRE_TYPES[kind];
}

/** The tag before a value: the number of its field, and in the lowest three bits how the value is encoded. */
const tagOf = (number: number, wireType: WireType): number => (number << 3) | wireType;

// A map is encoded as a list of messages with two fields: number 1 is the key, number 2 the value.
const keyTag = (map: Field): number => tagOf(1, WIRE_TYPES[map.keyKind]);
const valueTag = (map: Field): number => tagOf(2, WIRE_TYPES[map.kind]);

const DEFAULTS: unknown[] = [0, 0, 0n, 0n, false, 0, 0, '', new Uint8Array(), undefined];

/**
 * Creates the constructor of a message type. Fields without a value return their defaults from the prototype and are
 * not encoded. Each message has its own lists and maps, because callers add entries to them.
 */
function messageClass(reader: Reader, defaults: Loose): MessageClass {
  reader.prototype = defaults;
  return reader as unknown as MessageClass;
}

/** Creates a reader for message types without a generated one. */
function generalReader(fields: Field[]): Reader {
  const lists = fields.filter((field) => field.shape !== Shape.SINGLE);
  return function (end, depth, type) {
    for (const field of lists) this[field.name] = field.shape === Shape.LIST ? [] : {};
    for (let tag; (tag = wire.tag(end));) type.other(this, tag, end, depth);
  };
}

/**
 * Copies a message with all its defaults, for `{ ...copyOf(message), changed }`. A plain `...message` copies only the
 * fields that were sent.
 */
export function copyOf<T extends object>(message: T): T {
  const copy = {} as T;
  for (const name in message) copy[name] = message[name];
  return copy;
}

// Decoding messages

/** Decodes a message. `protect` changes texts that players wrote, for example to disable links in them. */
export function decode<N extends MessageName>(
  name: N,
  data: Uint8Array,
  protect: ((text: string) => string) | null = null,
): Messages[N] {
  wire.open(data, protect);
  const type = typeOf(name);
  return new type.Message(data.length, 0, type) as Messages[N];
}

/** Reads the message that a field contains. */
function readInner(field: Field, end: number, depth: number): Loose {
  if (depth === wire.MAX_DEPTH) throw new wire.DecodeError('messages nested too deep');
  const type = messageType(field);
  const last = wire.stop(end);
  return wire.more(last) ? new type.Message(last, depth + 1, type) : new type.Empty(last, depth + 1, type);
}

/**
 * Reads what follows `tag` (the number of a field and its wire type) and stores it in the message: a value, an entry of a
 * list or map, or all values of a packed list. Skips fields that this version does not know, or knows with another type.
 */
function readField(type: MessageType, message: Loose, tag: number, end: number, depth: number): void {
  const fieldNumber = tag >>> 3;
  const wireType = tag & wire.WIRE_TYPE_BITS;
  const field = type.byNumber[fieldNumber];
  if (!field) {
    wire.skip(wireType, end, depth);
    return;
  }
  const isOneValue = wireType === WIRE_TYPES[field.kind];
  if (field.shape === Shape.MAP && wireType === WireType.LENGTH) {
    readEntry(field, message[field.name] as Loose, wire.stop(end), depth);
  } else if (field.shape === Shape.SINGLE && isOneValue) {
    message[field.name] = readValue(field, field.kind, end, depth);
  } else if (field.shape === Shape.LIST && isOneValue) {
    (message[field.name] as unknown[]).push(readValue(field, field.kind, end, depth));
  } else if (field.shape === Shape.LIST && wireType === WireType.LENGTH) {
    readPackedList(field, message[field.name] as unknown[], wire.stop(end), depth);
  } else {
    wire.skip(wireType, end, depth);
  }
}

function readPackedList(field: Field, list: unknown[], end: number, depth: number): void {
  while (wire.more(end)) list.push(readValue(field, field.kind, end, depth));
}

/** Reads one entry of a map. A key or value that is 0 or empty may be missing in the encoded entry. */
function readEntry(field: Field, map: Loose, end: number, depth: number): void {
  let key: unknown = DEFAULTS[field.keyKind];
  let value: unknown = DEFAULTS[field.kind];
  for (let tag = wire.tag(end); tag; tag = wire.tag(end)) {
    if (tag === keyTag(field)) key = readValue(field, field.keyKind, end, depth);
    else if (tag === valueTag(field)) value = readValue(field, field.kind, end, depth);
    else wire.skip(tag & wire.WIRE_TYPE_BITS, end, depth);
  }
  // `DEFAULTS` has no value for messages, because each entry needs its own.
  const isMissingMessage = value === undefined;
  setEntry(map, key, isMissingMessage ? emptyMessage(field, end, depth) : value);
}

/** Creates a message without fields. Its constructor reads up to `end`, where the reader must be already. */
function emptyMessage(field: Field, end: number, depth: number): Loose {
  const type = messageType(field);
  return new type.Empty(end, depth, type);
}

function setEntry(map: Loose, key: unknown, value: unknown): void {
  // Converts the key to a number, because objects find integer keys faster than string keys.
  if (typeof key === 'bigint' && Number.isSafeInteger(Number(key))) key = Number(key);
  if (typeof key === 'number') map[key] = value;
  // A text key can be any word, and `__proto__` would change the prototype of the map.
  else if (key === '__proto__')
    Object.defineProperty(map, key, { value, enumerable: true, configurable: true, writable: true });
  else map[String(key)] = value;
}

function messageType(field: Field): MessageType {
  return (field.type ??= typeOf(field.typeName));
}

/** Reads a value of this kind. The `kind` is that of the field, or of the keys if the field is a map. */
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

// Encoding messages

/** Value used instead of a tag, for values of packed lists. */
const NO_TAG = 0;

/** Encodes a message. Numbers out of range wrap around. Fields that are absent, null or undefined are not written. */
export function encode<N extends MessageName>(name: N, message: Init<Messages[N]>): Uint8Array {
  write.open();
  writeMessage(typeOf(name), message as Loose);
  return write.written();
}

/** Writes the fields of a message, with the generated writer if there is one. */
function writeMessage(type: MessageType, message: Loose): void {
  if (type.write) {
    type.write(message);
    return;
  }
  for (const field of type.fields) {
    const value = message[field.name];
    // 0 and empty texts are written only if the message has them itself, not from the defaults of its prototype.
    if (value || write.assigned(value, message, field.name)) writeField(field, value);
  }
}

/** Writes a single value, a list, or a map. */
function writeField(field: Field, value: unknown): void {
  if (field.shape === Shape.SINGLE) {
    writeValue(field, field.kind, field.tag, value);
  } else if (field.shape === Shape.LIST) {
    writeList(field, value as unknown[]);
  } else {
    const map = value as Loose;
    for (const key of Object.keys(map)) {
      const start = write.begin(field.tag);
      writeValue(field, field.keyKind, keyTag(field), key);
      writeValue(field, field.kind, valueTag(field), map[key]);
      write.finish(start);
    }
  }
}

/** Writes texts, bytes and messages with a tag before each of them, and numbers as a packed list with a single tag. */
function writeList(field: Field, list: unknown[]): void {
  if (!list.length) return;
  const isPacked = WIRE_TYPES[field.kind] !== WireType.LENGTH;
  if (!isPacked) {
    for (const value of list) writeValue(field, field.kind, field.tag, value);
    return;
  }
  const start = write.begin(field.tag);
  for (const value of list) writeValue(field, field.kind, NO_TAG, value);
  write.finish(start);
}

/** Writes a value of this kind after its tag. The `kind` is that of the field, or of the keys if the field is a map. */
function writeValue(field: Field, kind: Kind, tag: number, value: unknown): void {
  switch (kind) {
    case Kind.UINT32:
      return write.uint32(tag, value);
    case Kind.INT32:
      return write.int32(tag, value);
    case Kind.BOOL:
      return write.bool(tag, value);
    case Kind.UINT64:
    case Kind.INT64:
      return write.int64(tag, value);
    case Kind.STRING:
      return write.text(tag, value);
    case Kind.BYTES:
      return write.blob(tag, value as Uint8Array);
    case Kind.MESSAGE: {
      const start = write.begin(tag);
      writeMessage(messageType(field), value as Loose);
      return write.finish(start);
    }
    case Kind.FLOAT:
      return write.float(tag, value);
    default:
      return write.double(tag, value);
  }
}
