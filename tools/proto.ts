import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { writeWhole } from './content/files';
import { hashMessages, MADE_FROM, SCHEMAS } from './content/messages';

/** Writes src/generated/proto from the schema files. The content build runs this tool when they have changed. */

interface Field {
  name: string;
  number: number;
  label: string;
  type: string;
  typeName?: string;
  options?: Record<string, unknown>;
}

interface Message {
  name: string;
  field?: Field[];
  nestedType?: Message[];
  options?: { mapEntry?: boolean };
}

interface File {
  package: string;
  messageType?: Message[];
  enumType?: { name: string; value: { name: string; number?: number }[] }[];
}

/** The letter for a type in the generated schema, and its TypeScript type. */
const CODES: Record<string, [code: string, ts: string]> = {
  TYPE_UINT32: ['u', 'number'],
  TYPE_INT32: ['i', 'number'],
  TYPE_UINT64: ['U', 'bigint'],
  TYPE_INT64: ['I', 'bigint'],
  TYPE_BOOL: ['b', 'boolean'],
  TYPE_FLOAT: ['f', 'number'],
  TYPE_DOUBLE: ['d', 'number'],
  TYPE_STRING: ['s', 'string'],
  TYPE_BYTES: ['y', 'Uint8Array'],
};

/** The form of texts, messages and packed lists: their length in bytes comes first. */
const WITH_LENGTH = 2;

/** The wire type of a field, and the name of the function that reads and writes it, by the field's type. */
const WIRE_FORMS: Record<string, [form: number, call: string]> = {
  TYPE_UINT32: [0, 'uint32'],
  TYPE_INT32: [0, 'int32'],
  TYPE_UINT64: [0, 'uint64'],
  TYPE_INT64: [0, 'int64'],
  TYPE_BOOL: [0, 'bool'],
  TYPE_FLOAT: [5, 'float'],
  TYPE_DOUBLE: [1, 'double'],
  TYPE_STRING: [2, 'text'],
  TYPE_BYTES: [2, 'blob'],
  TYPE_MESSAGE: [2, ''],
};

const madeFrom = hashMessages();
const output = join(mkdtempSync(join(tmpdir(), 'proto-')), 'set.json');
const build = ['node_modules/@bufbuild/buf/bin/buf', 'build', SCHEMAS, '-o', output, '--as-file-descriptor-set'];
// By default the compiler uses a cache in the home folder, and fails if it cannot write there.
const env = { ...process.env, BUF_CACHE_DIR: resolve('.cache/buf') };
const { status, error } = spawnSync(process.execPath, build, { stdio: 'inherit', env });
if (error) throw error;
// The compiler of the schema has already printed what is wrong, and where.
if (status) process.exit(status);
const files = (JSON.parse(readFileSync(output, 'utf8')).file as File[]).filter(
  (file) => !file.package.startsWith('google'),
);

const messages = new Map<string, Message>();
const collect = (message: Message, prefix: string) => {
  messages.set(`${prefix}.${message.name}`, message);
  for (const nested of message.nestedType ?? []) collect(nested, `${prefix}.${message.name}`);
};
for (const file of files) for (const message of file.messageType ?? []) collect(message, file.package);

/** The number that a message contains before the value of a field. */
const tagOf = (fieldNumber: number, form: number): number => (fieldNumber << 3) | form;

const code = (field: Field) => (field.typeName ? `m${field.typeName.slice(1)}` : CODES[field.type][0]);
const type = (field: Field) =>
  field.typeName ? `Messages[${JSON.stringify(field.typeName.slice(1))}]` : CODES[field.type][1];

const schema: string[] = [];
const types: string[] = [];
for (const [name, message] of [...messages].sort(([a], [b]) => (a < b ? -1 : 1))) {
  if (message.options?.mapEntry) continue;
  const fields: string[] = [];
  const members: string[] = [];
  for (const field of [...(message.field ?? [])].sort((a, b) => a.number - b.number)) {
    const entry = field.typeName ? messages.get(field.typeName.slice(1)) : undefined;
    const player = field.options?.['[Proto.player]'] ? '!' : '';
    if (entry?.options?.mapEntry) {
      const [key, value] = entry.field!;
      fields.push(`${field.number}${field.name}%${code(key)}${code(value)}`);
      members.push(`${field.name}: Record<string, ${type(value)}>`);
    } else if (field.label === 'LABEL_REPEATED') {
      fields.push(`${field.number}${field.name}*${player}${code(field)}`);
      members.push(`${field.name}: ${type(field)}[]`);
    } else {
      fields.push(`${field.number}${field.name}=${player}${code(field)}`);
      members.push(`${field.name}${field.typeName ? '?' : ''}: ${type(field)}`);
    }
  }
  schema.push(`${name} ${fields.join(' ')}`.trimEnd());
  types.push(`  ${JSON.stringify(name)}: { ${members.join('; ')} };`.replace('{  }', 'object'));
}

// Lists and maps may hold thousands of messages. Their types get generated readers, which take half the time of the
// general one.
const typesInLists = new Set<string>();
const addTypeInList = (name: string) => {
  if (typesInLists.has(name)) return;
  typesInLists.add(name);
  for (const field of messages.get(name)!.field ?? []) if (field.typeName) addTypeInList(field.typeName.slice(1));
};
for (const message of messages.values()) {
  for (const field of message.field ?? [])
    if (field.typeName && field.label === 'LABEL_REPEATED') addTypeInList(field.typeName.slice(1));
}

/** The call that reads one value of a field, such as `text(end)`. `end` is the variable that holds the end of the data. */
function readingCall({ number, type, typeName, options }: Field, end: string): string {
  if (typeName) return `rest.inner(${number}, ${end}, depth)`;
  const isWrittenByPlayers = !!options?.['[Proto.player]'];
  return `${isWrittenByPlayers ? 'playerText' : WIRE_FORMS[type][1]}(${end})`;
}

/** Whether a field has several values. Maps count as lists of their entries. */
function isList({ label }: Field): boolean {
  return label === 'LABEL_REPEATED';
}

/** Whether a field is a list of numbers. All of these numbers have one tag, while each text or message has its own. */
function isListOfNumbers(field: Field): boolean {
  const [form] = WIRE_FORMS[field.type];
  return isList(field) && form !== WITH_LENGTH;
}

/** The type of the entries if the field is a map. */
function mapEntryOf({ typeName }: Field): Message | undefined {
  const message = typeName ? messages.get(typeName.slice(1)) : undefined;
  return message?.options?.mapEntry ? message : undefined;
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
  const read = isList(field) ? `this.${name}.push(${value});` : `this.${name} = ${value};`;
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
function reader(message: Message): string {
  const fields = message.field ?? [];
  const listsAndMaps = fields.filter(isList);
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
  const { type, typeName } = field;
  if (typeName) return `{ const start = begin(${tag}); ${writerName(typeName.slice(1))}(${value}); finish(start); }`;
  return `${type === 'TYPE_UINT64' ? 'int64' : WIRE_FORMS[type][1]}(${tag}, ${value});`;
}

/** The code that writes the tag of a map entry or of a list of numbers. `finish(start)` then adds the length. */
const beginGroup = (field: Field): string => `const start = begin(${tagOf(field.number, WITH_LENGTH)});`;

/**
 * The line that writes a map:
 *
 *     if (v = m.names) for (const key of Object.keys(v)) { const start = begin(26); uint32(8, key); … finish(start); }
 */
function writeMap(field: Field, entry: Message): string {
  const [key, value] = entry.field!;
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
  if (isList(field)) return `if (v = m.${name}) for (const one of v) ${writeValue(field, 'one')}`;
  // 0 and empty texts are written only if they were assigned. Otherwise they are only the defaults of the message.
  return `if ((v = m.${name}) || assigned(v, m, '${name}')) ${writeValue(field, 'v')}`;
}

/** The function that writes a message: one line for each field. */
function writer(name: string): string {
  const fields = [...(messages.get(name)!.field ?? [])].sort((a, b) => a.number - b.number);
  return [
    `function ${writerName(name)}(m: any): void {`,
    '  let v;',
    ...fields.map((field) => `  ${writeField(field)}`),
    '}',
  ].join('\n');
}

const messagesInLists = [...typesInLists].filter((name) => !messages.get(name)!.options?.mapEntry).sort();
const readers = messagesInLists
  .map((name) => `  '${name}': function (end, depth, rest) {\n${reader(messages.get(name)!)}\n  },`)
  .join('\n');
const calls = [...new Set(readers.match(/\b\w+(?=\((end|last)\))/g))].sort().join(', ');

const writers = messagesInLists.map(writer).join('\n\n');
const writeCalls = [...new Set(writers.match(/(?<![.\w])[a-z]\w*(?=\()/g))].sort().join(', ');

const enums = files.flatMap((file) => file.enumType ?? []);
const codes = new Map(enums.find(({ name }) => name === 'API')!.value.map(({ name, number = 0 }) => [name, number]));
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
const valuesOf = (name: string) => enums.find((one) => one.name === name)!.value;
const requests = valuesOf('API').filter(({ number }) => number);
const lines = (values: { name: string; number?: number }[], sign: string) =>
  values.map(({ name, number = 0 }) => `  ${name}${sign} ${number},`).join('\n');
const head = `// Written by the content build from ${SCHEMAS}.\n`;
writeWhole('src/generated/proto/schema.ts', `${head}export const SCHEMA = \`\n${schema.join('\n')}\n\`;\n`);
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
  `${head}/** Request codes by name. */\nexport const API = {\n${lines(requests, ':')}\n} as const;\n\n/** Ids of the settings table by name. */\nexport enum gameConfig {\n${lines(valuesOf('gameConfig'), ' =')}\n}\n`,
);
writeWhole(MADE_FROM, madeFrom);
console.log(`${schema.length} messages, ${requests.length} requests`);
