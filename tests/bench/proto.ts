import protobuf from 'protobufjs';
import { decode, encode, fieldsOf, type MessageName } from '../../src/proto/codec';
import { SCHEMA } from '../../src/generated/proto/schema';
import '../../src/generated/proto/writers';
import { measure } from './measure';

const TYPES: Record<string, string> = {
  u: 'uint32',
  i: 'int32',
  U: 'uint64',
  I: 'int64',
  b: 'bool',
  f: 'float',
  d: 'double',
  s: 'string',
  y: 'bytes',
};

/** The game's message schema in the format of protobufjs, whose speed is compared with that of the game's own code. */
function otherSchema(): protobuf.Root {
  const root = { nested: {} as Record<string, { nested: Record<string, unknown> }> };
  for (const line of SCHEMA.trim().split('\n')) {
    const [name, ...fields] = line.split(' ');
    const [pkg, ...rest] = name.split('.');
    const message = {
      fields: Object.fromEntries(
        fields.map((field) => {
          const [, id, key, mark, value] = /^(\d+)(\w+)([=*%])!?(.*)$/.exec(field)!;
          const type = (code: string) => TYPES[code[0]] ?? code.slice(1);
          return [
            key,
            mark === '%'
              ? { keyType: type(value), type: type(value.slice(1)), id: Number(id) }
              : { rule: mark === '*' ? 'repeated' : undefined, type: type(value), id: Number(id) },
          ];
        }),
      ),
    };
    (root.nested[pkg] ??= { nested: {} }).nested[rest.join('_')] = message;
  }
  return protobuf.Root.fromJSON(root as never);
}

/** A message with a value in every field. */
function sample(name: string, lists: number, depth = 0): Record<string, unknown> {
  let n = 7;
  const value = (kind: string, type: string): unknown => {
    n = (n * 31 + 11) % 100_003;
    if (kind === 'm') return sample(type, 2, depth + 1);
    if (kind === 's') return `1001:${n}`;
    if (kind === 'b') return n % 2 === 0;
    if (kind === 'U' || kind === 'I') return BigInt(n) * 1000n;
    return n;
  };
  const message: Record<string, unknown> = {};
  for (const field of fieldsOf(name)) {
    if (field.kind === 'm' && depth > 2) continue;
    if (field.shape === 'one') message[field.name] = value(field.kind, field.type);
    else if (field.shape === 'list')
      message[field.name] = Array.from({ length: field.kind === 'm' ? lists : 6 }, () => value(field.kind, field.type));
    else
      message[field.name] = Object.fromEntries(
        Array.from({ length: lists }, (_, i) => [i + 1, value(field.kind, field.type)]),
      );
  }
  return message;
}

/** protobufjs does not accept bigint values, so they become numbers. */
const withNumbers = (message: unknown): unknown =>
  JSON.parse(JSON.stringify(message, (_key, value) => (typeof value === 'bigint' ? Number(value) : value)));

export async function run(): Promise<string[]> {
  const root = otherSchema();
  const lines: string[] = [];
  for (const [what, name, wanted] of [
    ['hero list', 'ProtoHero.HeroGetHeroInfoResp', 25_000],
    ['march reply', 'ProtoQinHuangTreasure.TreasureGetPlayerMarchRouteInfoResp', 70_000],
  ] as const) {
    let data = new Uint8Array();
    for (let count = 1; data.length < wanted; count++)
      data = encode(name as MessageName, sample(name, count)) as Uint8Array<ArrayBuffer>;
    const type = root.lookupType(name);
    const message = decode(name as MessageName, data);
    const same = withNumbers(message) as object;
    const written = measure(() => encode(name as MessageName, message));
    const theirsWritten = measure(() => type.encode(same).finish());
    lines.push(
      `encoding a ${what}: ${(written / theirsWritten).toFixed(2)} times the time of protobufjs (${written.toFixed(3)} against ${theirsWritten.toFixed(3)} ms)`,
    );
    const ours = measure(() => decode(name as MessageName, data));
    const theirs = measure(() => type.decode(data));
    lines.push(
      `decoding a ${what} of ${Math.round(data.length / 1000)} KB: ${(ours / theirs).toFixed(2)} times the time of protobufjs (${ours.toFixed(3)} against ${theirs.toFixed(3)} ms)`,
    );
  }
  return lines;
}
