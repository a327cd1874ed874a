import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import protobuf from 'protobufjs';
import { writeWhole } from './content/files';
import { hashMessages, MADE_FROM, SCHEMAS } from './content/messages';

/** Writes src/generated/proto from the schema files. The content build runs this tool when they have changed. */

interface Field {
  name: string;
  number: number;
  isList: boolean;
  /** A simple type such as "uint32", or "message". */
  type: string;
  /** Name of the message type, such as "ProtoHero.HeroInfo". */
  message?: string;
  /** Whether players write this text. */
  isWrittenByPlayers?: boolean;
}

interface Message {
  fields: Field[];
  /** Whether this is an entry of a map, with the fields `key` and `value`. */
  isMapEntry?: boolean;
}

/** The letter for a type in the generated schema, and its TypeScript type. */
const CODES: Record<string, [code: string, ts: string]> = {
  uint32: ['u', 'number'],
  int32: ['i', 'number'],
  uint64: ['U', 'bigint'],
  int64: ['I', 'bigint'],
  bool: ['b', 'boolean'],
  float: ['f', 'number'],
  double: ['d', 'number'],
  string: ['s', 'string'],
  bytes: ['y', 'Uint8Array'],
};

/** The form of texts, messages and packed lists: their length in bytes comes first. */
const WITH_LENGTH = 2;

/** The wire type of a field, and the name of the function that reads and writes it, by the field's type. */
const WIRE_FORMS: Record<string, [form: number, call: string]> = {
  uint32: [0, 'uint32'],
  int32: [0, 'int32'],
  uint64: [0, 'uint64'],
  int64: [0, 'int64'],
  bool: [0, 'bool'],
  float: [5, 'float'],
  double: [1, 'double'],
  string: [2, 'text'],
  bytes: [2, 'blob'],
  message: [2, ''],
};

const madeFrom = hashMessages();
const schema = new protobuf.Root();
schema.resolvePath = (_importer, file) =>
  file.startsWith('google/') ? join('node_modules/protobufjs', file) : join(SCHEMAS, basename(file));
try {
  schema.loadSync(readdirSync(SCHEMAS), { keepCase: true }).resolveAll();
} catch (error) {
  // Says what is wrong, in most cases with the file and the line.
  console.error((error as Error).message);
  process.exit(1);
}

const messages = new Map<string, Message>();
const enums = new Map<string, [name: string, number: number][]>();

/** The name with its package, such as "ProtoHero.HeroInfo". */
const nameOf = ({ fullName }: protobuf.ReflectionObject): string => fullName.slice(1);

const typeOf = ({ type, resolvedType }: protobuf.FieldBase): Pick<Field, 'type' | 'message'> =>
  resolvedType ? { type: 'message', message: nameOf(resolvedType) } : { type };

/** Maps are sent as lists of messages with the fields `key` and `value`. Adds this message, and returns its name. */
function addMapEntry(map: protobuf.MapField): string {
  const name = `${nameOf(map)}Entry`;
  const key = { name: 'key', number: 1, isList: false, type: map.keyType };
  messages.set(name, { fields: [key, { name: 'value', number: 2, isList: false, ...typeOf(map) }], isMapEntry: true });
  return name;
}

function readField(field: protobuf.FieldBase): Field {
  const { name, id: number, options } = field;
  if (field instanceof protobuf.MapField)
    return { name, number, isList: true, type: 'message', message: addMapEntry(field) };
  const isWrittenByPlayers = !!options?.['(Proto.player)'];
  return { name, number, isList: field.repeated, isWrittenByPlayers, ...typeOf(field) };
}

function collect({ nestedArray }: protobuf.NamespaceBase): void {
  for (const member of nestedArray) {
    if (member instanceof protobuf.Enum) enums.set(member.name, Object.entries(member.values));
    if (member instanceof protobuf.Type) messages.set(nameOf(member), { fields: member.fieldsArray.map(readField) });
    // The format's own messages describe options.
    if (member instanceof protobuf.Namespace && member.name !== 'google') collect(member);
  }
}
collect(schema);

/** The number that a message contains before the value of a field. */
const tagOf = (fieldNumber: number, form: number): number => (fieldNumber << 3) | form;

const code = ({ message, type }: Field) => (message ? `m${message}` : CODES[type][0]);
const type = ({ message, type }: Field) => (message ? `Messages[${JSON.stringify(message)}]` : CODES[type][1]);

const schemaLines: string[] = [];
const types: string[] = [];
for (const [name, message] of [...messages].sort(([a], [b]) => (a < b ? -1 : 1))) {
  if (message.isMapEntry) continue;
  const fields: string[] = [];
  const members: string[] = [];
  for (const field of [...message.fields].sort((a, b) => a.number - b.number)) {
    const mapEntry = mapEntryOf(field);
    const player = field.isWrittenByPlayers ? '!' : '';
    if (mapEntry) {
      const [key, value] = mapEntry.fields;
      fields.push(`${field.number}${field.name}%${code(key)}${code(value)}`);
      members.push(`${field.name}: Record<string, ${type(value)}>`);
    } else if (field.isList) {
      fields.push(`${field.number}${field.name}*${player}${code(field)}`);
      members.push(`${field.name}: ${type(field)}[]`);
    } else {
      fields.push(`${field.number}${field.name}=${player}${code(field)}`);
      members.push(`${field.name}${field.message ? '?' : ''}: ${type(field)}`);
    }
  }
  schemaLines.push(`${name} ${fields.join(' ')}`.trimEnd());
  types.push(`  ${JSON.stringify(name)}: { ${members.join('; ')} };`.replace('{  }', 'object'));
}

// Lists and maps may hold thousands of messages. Their types get generated readers, which take half the time of the
// general one.
const typesInLists = new Set<string>();
const addTypeInList = (name: string) => {
  if (typesInLists.has(name)) return;
  typesInLists.add(name);
  for (const { message } of messages.get(name)!.fields) if (message) addTypeInList(message);
};
for (const { fields } of messages.values())
  for (const { message, isList } of fields) if (message && isList) addTypeInList(message);

/** The call that reads one value of a field, such as `text(end)`. `end` is the variable that holds the end of the data. */
function readingCall({ number, type, message, isWrittenByPlayers }: Field, end: string): string {
  if (message) return `rest.inner(${number}, ${end}, depth)`;
  return `${isWrittenByPlayers ? 'playerText' : WIRE_FORMS[type][1]}(${end})`;
}

/** Whether a field is a list of numbers. All of these numbers have one tag, while each text or message has its own. */
function isListOfNumbers(field: Field): boolean {
  const [form] = WIRE_FORMS[field.type];
  return field.isList && form !== WITH_LENGTH;
}

/** The type of the entries if the field is a map. */
function mapEntryOf(field: Field): Message | undefined {
  const message = field.message ? messages.get(field.message) : undefined;
  return message?.isMapEntry ? message : undefined;
}

/**
 * The code that reads a field of a message. The number after `case` is the field's tag, which comes before its value.
 * - a value: `case 8: this.playerUid = uint64(end); break;`
 * - a list of texts or messages: `case 42: this.infos.push(text(end)); break;`
 */
function readingCase(field: Field): string {
  if (isListOfNumbers(field)) return readingNumbers(field);
  const { name, number, type } = field;
  const [form] = WIRE_FORMS[type];
  const value = readingCall(field, 'end');
  const read = field.isList ? `this.${name}.push(${value});` : `this.${name} = ${value};`;
  return `case ${tagOf(number, form)}: ${read} break;`;
}

/**
 * The code that reads a list of numbers. `stop` reads where the list ends, and `more` says whether it goes on:
 *
 *     case 18: for (const last = stop(end); more(last); ) this.times.push(uint64(last)); break;
 */
function readingNumbers(field: Field): string {
  const { name, number } = field;
  const readAll = `for (const last = stop(end); more(last); ) this.${name}.push(${readingCall(field, 'last')});`;
  return `case ${tagOf(number, WITH_LENGTH)}: ${readAll} break;`;
}

/**
 * The body of the function that reads a message. `end` is the position at which the message ends:
 *
 *     this.infos = [];
 *     this.names = {};
 *     for (let t; (t = tag(end)); ) switch (t) {
 *       case 8: this.playerUid = uint64(end); break;
 *       case 42: this.infos.push(text(end)); break;
 *       default: rest.other(this, t, end, depth);
 *     }
 *
 * `rest.other` reads the fields that have no case: maps such as `names`, which are rare, and fields of newer versions.
 */
function reader({ fields }: Message): string {
  const listsAndMaps = fields.filter(({ isList }) => isList);
  const fieldsWithCase = fields.filter((field) => !mapEntryOf(field));
  const lines = [
    ...listsAndMaps.map((field) => `this.${field.name} = ${mapEntryOf(field) ? '{}' : '[]'};`),
    'for (let t; (t = tag(end)); ) switch (t) {',
    ...fieldsWithCase.map((field) => `  ${readingCase(field)}`),
    '  default: rest.other(this, t, end, depth);',
    '}',
  ];
  return lines.map((line) => `    ${line}`).join('\n');
}

const writerName = (name: string) => name.replaceAll('.', '_');

/** Value of `tag` for the values of a list that has one tag for all of them. */
const NO_TAG = 0;

/** The code that writes one value of a field, such as `int32(8, v);`. `value` is the code that gives the value. */
function writeValue(field: Field, value: string, tag = tagOf(field.number, WIRE_FORMS[field.type][0])): string {
  const { type, message } = field;
  if (message) return `{ const start = begin(${tag}); ${writerName(message)}(${value}); finish(start); }`;
  return `${type === 'uint64' ? 'int64' : WIRE_FORMS[type][1]}(${tag}, ${value});`;
}

/** The code that writes the tag of a map entry or of a list of numbers. `finish(start)` then adds the length. */
const beginGroup = (field: Field): string => `const start = begin(${tagOf(field.number, WITH_LENGTH)});`;

/**
 * The line that writes a map:
 *
 *     if (v = m.names) for (const key of Object.keys(v)) { const start = begin(26); uint32(8, key); … finish(start); }
 */
function writeMap(field: Field, entry: Message): string {
  const [key, value] = entry.fields;
  const writeEntry = `${beginGroup(field)} ${writeValue(key, 'key')} ${writeValue(value, 'v[key]')} finish(start);`;
  return `if (v = m.${field.name}) for (const key of Object.keys(v)) { ${writeEntry} }`;
}

/**
 * The line that writes a list of numbers:
 *
 *     if ((v = m.times)?.length) { const start = begin(18); for (const one of v) int64(0, one); finish(start); }
 */
function writeNumbers(field: Field): string {
  const writeAll = `for (const one of v) ${writeValue(field, 'one', NO_TAG)}`;
  return `if ((v = m.${field.name})?.length) { ${beginGroup(field)} ${writeAll} finish(start); }`;
}

/**
 * The line of code that writes a field of the message `m`:
 * - a value: `if ((v = m.teamId) || assigned(v, m, 'teamId')) uint32(16, v);`
 * - a list of texts or messages: `if (v = m.infos) for (const one of v) text(42, one);`
 */
function writeField(field: Field): string {
  const { name } = field;
  const mapEntry = mapEntryOf(field);
  if (mapEntry) return writeMap(field, mapEntry);
  if (isListOfNumbers(field)) return writeNumbers(field);
  if (field.isList) return `if (v = m.${name}) for (const one of v) ${writeValue(field, 'one')}`;
  // 0 and empty texts are written only if they were assigned. Otherwise they are only the defaults of the message.
  return `if ((v = m.${name}) || assigned(v, m, '${name}')) ${writeValue(field, 'v')}`;
}

/** The function that writes a message: one line for each field. */
function writer(name: string): string {
  const fields = [...messages.get(name)!.fields].sort((a, b) => a.number - b.number);
  return [
    `function ${writerName(name)}(m: any): void {`,
    '  let v;',
    ...fields.map((field) => `  ${writeField(field)}`),
    '}',
  ].join('\n');
}

const messagesInLists = [...typesInLists].filter((name) => !messages.get(name)!.isMapEntry).sort();
const readers = messagesInLists
  .map((name) => `  '${name}': function (end, depth, rest) {\n${reader(messages.get(name)!)}\n  },`)
  .join('\n');
const calls = [...new Set(readers.match(/\b\w+(?=\((end|last)\))/g))].sort().join(', ');

const writers = messagesInLists.map(writer).join('\n\n');
const writeCalls = [...new Set(writers.match(/(?<![.\w])[a-z]\w*(?=\()/g))].sort().join(', ');

const codes = new Map(enums.get('API'));
/** Messages in the schema that are never sent and need no number. */
const UNSENT = new Set([
  'ProtoServer_ServerSetCrossServerReq',
  'ProtoPlayer_PlayerRegisterReq',
  'ProtoBuff_BuffItemBuffsExpiredCkReq',
]);
const withoutNumber = [...messages.keys()]
  .filter((name) => name.endsWith('Req'))
  .map((name) => name.replace('.', '_'))
  .filter((name) => !codes.has(name) && !UNSENT.has(name));
if (withoutNumber.length) {
  const free = Math.max(...codes.values()) + 1;
  console.error('Requests need a number in "enum API" of src/proto/schema/Proto.proto:');
  withoutNumber.forEach((name, i) => console.error(`  ${name} = ${free + i};`));
  process.exit(1);
}
const requests = [...codes].filter(([, number]) => number);
const lines = (values: [name: string, number: number][], sign: string) =>
  values.map(([name, number]) => `  ${name}${sign} ${number},`).join('\n');
const head = `// Written by the content build from ${SCHEMAS}.\n`;
writeWhole('src/generated/proto/schema.ts', `${head}export const SCHEMA = \`\n${schemaLines.join('\n')}\n\`;\n`);
writeWhole('src/generated/proto/messages.ts', `${head}export interface Messages {\n${types.join('\n')}\n}\n`);
writeWhole(
  'src/generated/proto/readers.ts',
  `${head}import { ${calls}, type Reader } from '../../proto/wire';\n\n/** Types of which there may be many in one message. */\nexport const READERS: Record<string, Reader> = {\n${readers}\n};\n`,
);
writeWhole(
  'src/generated/proto/writers.ts',
  `${head}import { ${writeCalls}, writers } from '../../proto/write';\n\n${writers}\n\nObject.assign(writers, {\n${messagesInLists.map((name) => `  '${name}': ${writerName(name)},`).join('\n')}\n});\n`,
);
writeWhole(
  'src/generated/proto/api.ts',
  `${head}/** Request codes by name. */\nexport const API = {\n${lines(requests, ':')}\n} as const;\n\n/** Ids of the settings table by name. */\nexport enum gameConfig {\n${lines(enums.get('gameConfig')!, ' =')}\n}\n`,
);
writeWhole(MADE_FROM, madeFrom);
console.log(`${schemaLines.length} messages, ${requests.length} requests`);
