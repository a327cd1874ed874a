import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Writes src/proto/gen from the schema files: `npm run proto`. */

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

const CODES: Record<string, [code: string, ts: string]> = {
  TYPE_UINT32: ['u', 'number'], TYPE_INT32: ['i', 'number'], TYPE_UINT64: ['U', 'bigint'], TYPE_INT64: ['I', 'bigint'], TYPE_BOOL: ['b', 'boolean'],
  TYPE_FLOAT: ['f', 'number'], TYPE_DOUBLE: ['d', 'number'], TYPE_STRING: ['s', 'string'], TYPE_BYTES: ['y', 'Uint8Array'],
};

const output = join(mkdtempSync(join(tmpdir(), 'proto-')), 'set.json');
execFileSync('node_modules/.bin/buf', ['build', 'src/proto/schema', '-o', output, '--as-file-descriptor-set'], { stdio: 'inherit' });
const files = (JSON.parse(readFileSync(output, 'utf8')).file as File[]).filter((file) => !file.package.startsWith('google'));

const messages = new Map<string, Message>();
const collect = (message: Message, prefix: string) => {
  messages.set(`${prefix}.${message.name}`, message);
  for (const nested of message.nestedType ?? []) collect(nested, `${prefix}.${message.name}`);
};
for (const file of files) for (const message of file.messageType ?? []) collect(message, file.package);

const code = (field: Field) => (field.typeName ? `m${field.typeName.slice(1)}` : CODES[field.type][0]);
const type = (field: Field) => (field.typeName ? `Messages[${JSON.stringify(field.typeName.slice(1))}]` : CODES[field.type][1]);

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

// Assigning a property by a name that is only known at run time is several times slower than by one in the code.
const names = [...new Set(schema.flatMap((line) => line.split(' ').slice(1).map((field) => /^\d+(\w+)/.exec(field)![1])))].sort();
const setters = names.map((name) => `  ${name}: (m, v) => { m.${name} = v; },`).join('\n');

const enums = files.flatMap((file) => file.enumType ?? []);
const values = (name: string) => enums.find((one) => one.name === name)!.value.filter((value) => value.number).map((value) => `  ${value.name}: ${value.number},`).join('\n');
const head = '// Written by `npm run proto` from src/proto/schema.\n';
writeFileSync('src/proto/gen/schema.ts', `${head}export const SCHEMA = \`\n${schema.join('\n')}\n\`;\n`);
writeFileSync('src/proto/gen/messages.ts', `${head}export interface Messages {\n${types.join('\n')}\n}\n`);
writeFileSync('src/proto/gen/setters.ts', `${head}type Message = Record<string, unknown>;\n\n/** Assigns the field of that name. */\nexport const SETTERS: Record<string, (m: Message, v: unknown) => void> = {\n${setters}\n};\n`);
writeFileSync('src/proto/gen/api.ts', `${head}/** Request codes by name. */\nexport const API = {\n${values('API')}\n} as const;\n\n/** Ids of the settings table by name. */\nexport const gameConfig = {\n${values('gameConfig')}\n} as const;\n`);
console.log(`${schema.length} messages, ${values('API').split('\n').length} requests`);
