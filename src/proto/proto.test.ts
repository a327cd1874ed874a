import { describe, expect, it, vi } from 'vitest';
import { safeText } from '../core/safeText';
import { copyOf, decode, DecodeError, encode, fieldsOf, hasMessage, type MessageName, messageNames } from './codec';
import { encodeRequest, Proto, replyType, requestName, requestType, type RequestName, toLog } from './Proto';
import { onMisfit } from './write';

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');
const bytes = (text: string) => new Uint8Array(Buffer.from(text.replaceAll(' ', ''), 'hex'));

/** Pseudo-random numbers that are the same in each run, so that a failure can be reproduced. */
function random(seed: number): () => number {
  return () => {
    seed = (Math.imul(seed, 1103515245) + 12345) & 0x7fffffff;
    return seed / 0x7fffffff;
  };
}

describe('the encoding', () => {
  it.each([
    [
      'an envelope',
      'Proto.Message',
      {
        header: { sequence: 1, code: 101, token: '' },
        request: { type_url: '/ProtoPlayer.PlayerHeartbeatReq', value: new Uint8Array() },
      },
      `0a 06 08 01 10 65 1a 00 12 23 0a 1f ${hex(new TextEncoder().encode('/ProtoPlayer.PlayerHeartbeatReq'))} 12 00`,
    ],
    [
      'zeros that were set',
      'ProtoCampaign.CampaignBattleCallBackReq',
      { type: 100, instId: 0, star: 3, validStr: '' },
      '08 64 10 00 18 03 22 00',
    ],
    ['nothing', 'ProtoCampaign.CampaignBattleCallBackReq', { type: null, validStr: undefined }, ''],
  ])('of %s', (_name, type, message, expected) => {
    expect(hex(encode(type as MessageName, message))).toBe(expected.replaceAll(' ', ''));
  });

  it('wraps numbers that are out of range, and reports them to developers', () => {
    const misfits: string[] = [];
    onMisfit(({ message }) => misfits.push(message));
    const read = decode(
      'ProtoCampaign.CampaignBattleCallBackReq',
      encode('ProtoCampaign.CampaignBattleCallBackReq', { type: -1, star: NaN }),
    );
    expect([read.type, read.star, read.validStr]).toEqual([4294967295, 0, '']);
    expect(misfits).toEqual(['-1 arrives as 4294967295 in field 1', 'NaN arrives as 0 in field 3']);
  });

  it('reads packed and unpacked lists, and skips unknown fields', () => {
    const name = 'ProtoCampaign.CampaignBatValidResp';
    expect(decode(name, bytes('1a 04 01 ac 02 00')).rands).toEqual([1, 300, 0]);
    expect(decode(name, bytes('18 01 18 ac 02 18 00')).rands).toEqual([1, 300, 0]);
    expect(decode(name, bytes('fa 7f 03 01 02 03 18 07')).rands).toEqual([7]);
  });

  it('is read with the same result by generated readers', () => {
    const read = (text: string) => decode('ProtoHero.HeroInfo', bytes(text));
    expect(read('c2 02 04 01 ac 02 00').propvalue).toEqual([1n, 300n, 0n]);
    expect(read('c0 02 01 c0 02 ac 02 c0 02 00').propvalue).toEqual([1n, 300n, 0n]);
    const strange = read('12 01 41 fa 7f 03 01 02 03 18 07');
    expect([strange.defId, strange.rank, Object.hasOwn(strange, 'defId')]).toEqual([0, 7, false]);
    expect({ ...copyOf(strange), lv: 5 }).toMatchObject({ defId: 0, rank: 7, lv: 5 });
  });
});

it('every request and its reply are found by name and by code', () => {
  const names = Object.keys(Proto.API) as RequestName[];
  expect(new Set(names.map((name) => Proto.API[name])).size).toBe(names.length);
  for (const name of names) {
    const code: number = Proto.API[name];
    expect([requestName(code), Proto.API[code]]).toEqual([name, name]);
    expect([hasMessage(requestType(name)), hasMessage(replyType(name))], name).toEqual([true, true]);
  }
  expect([requestName(101), requestName(728), requestName(0)]).toEqual([null, null, null]);
});

const VALUES: Record<string, unknown[]> = {
  u: [0, 1, 128, 4294967295],
  i: [0, -1, 2147483647, -2147483648],
  U: [0n, 9007199254740993n, 18446744073709551615n],
  I: [0n, -1n, 9223372036854775807n, -9223372036854775808n],
  b: [true, false],
  f: [0, 0.25, -1.5],
  d: [0.1, 1e300, -7.5],
  s: ['', 'a', 'é 軍團 🏰', 'x'.repeat(200)],
  y: [new Uint8Array(), new Uint8Array([0, 255, 7])],
};
const KEYS: Record<string, string[]> = {
  s: ['', '"1:2"', '__proto__'],
  U: ['0', '18446744073709551615'],
  I: ['0'],
  i: ['0', '-1'],
  u: ['0', '4294967295'],
};

it("every message keeps extreme values, and the server's generated writers produce the same bytes", async () => {
  vi.resetModules();
  await import('../generated/proto/writers');
  const server = await import('./codec');
  const next = random(7);
  const pick = <T>(list: T[]) => list[Math.floor(next() * list.length)];
  const fill = (name: string, depth: number): Record<string, unknown> => {
    const message: Record<string, unknown> = {};
    for (const field of fieldsOf(name)) {
      if (depth > 3 && field.kind === 'm') continue;
      const value = () => (field.kind === 'm' ? fill(field.type, depth + 1) : pick(VALUES[field.kind]));
      if (field.shape === 'one') message[field.name] = value();
      else if (field.shape === 'list') message[field.name] = [value(), value()];
      else message[field.name] = Object.fromEntries(KEYS[field.keyKind].map((key) => [key, value()]));
    }
    return message;
  };
  for (const name of messageNames()) {
    const message = fill(name, 0);
    const data = encode(name, message);
    const read = decode(name, data);
    expect(hex(encode(name, read)) === hex(data), name).toBe(true);
    expect(hex(server.encode(name, message)) === hex(data), `${name} of the server`).toBe(true);
    expect(hex(server.encode(name, read)) === hex(data), `${name} of the server, read`).toBe(true);
    for (const [key, value] of Object.entries(message))
      if (typeof value !== 'object') expect((read as Record<string, unknown>)[key], `${name}.${key}`).toBe(value);
  }
  expect(({} as Record<string, unknown>).polluted).toBeUndefined();
});

it('invalid bytes cause only a `DecodeError`, without a long calculation', () => {
  const next = random(99);
  const name = 'ProtoCampaign.CampaignBatValidResp';
  const heroes = 'ProtoHero.HeroGetHeroInfoResp';
  const samples: [MessageName, Uint8Array][] = [
    [name, encode(name, { type: 1, rands: [1, 2, 3], atkInfos: [{}, {}], battleStr: 'abc' })],
    [
      heroes,
      encode(heroes, {
        heroInfomap: {
          7: { heroUid: 7n, heroStatus: 'abc', propvalue: [1n, 2n], props: { a: 1n }, heroAttack: [{ lv: 1 }] },
        },
      }),
    ],
  ];
  const start = performance.now();
  for (let i = 0; i < 20_000; i++) {
    const [type, good] = samples[(i >> 2) % 2];
    const data =
      i % 2
        ? Uint8Array.from({ length: Math.floor(next() * 60) }, () => next() * 256)
        : good.slice(0, Math.ceil(next() * good.length));
    if (i % 4 === 0 && data.length) data[Math.floor(next() * data.length)] ^= 1 << Math.floor(next() * 8);
    try {
      decode(i % 3 ? type : 'Proto.Message', data);
    } catch (error) {
      expect(error).toBeInstanceOf(DecodeError);
    }
  }
  const deep = new Uint8Array(100_000).fill(0x0b);
  expect(() => decode(name, deep)).toThrow(DecodeError);
  expect(() => decode(name, bytes('1a ff ff ff ff 0f'))).toThrow(DecodeError);
  expect(performance.now() - start).toBeLessThan(15_000);
});

it('texts of players are made harmless only if `protect` is given', () => {
  const data = encode('ProtoChat.ChatMessage', {
    name: '[color=#ff0000]x[/color] [S12] <a href="x">y</a> <3',
  });
  const read = decode('ProtoChat.ChatMessage', data, safeText);
  expect(read.name).not.toMatch(/\[color=|\[\/color\]|<a /);
  expect(read.name.replaceAll('\u2060', '')).toBe('[color=#ff0000]x[/color] [S12] <a href="x">y</a> <3');
  expect(read.name).toContain('[S12]');
  expect(decode('ProtoChat.ChatMessage', data).name).toContain('[color=');
});

it('the log text contains no secrets, and unusual values cause no error', () => {
  const log = toLog({
    password: 'secret',
    cert: 'secret',
    header: { token: 'secret' },
    uid: 1n,
    value: new Uint8Array(3),
  });
  expect(log).toBe('{"password":"***","cert":"***","header":{"token":"***"},"uid":"1","value":"3 bytes"}');
  expect(encodeRequest('ProtoItem_ItemGetItemInfoReq', undefined, { sequence: 5, token: 't' }).length).toBeGreaterThan(
    10,
  );
});
