/*
 * Tests a running server from outside, with real WebSocket connections that log in, send encoded
 * requests and collect replies and pushes. Most tests share one server, so its accounts, clock and
 * saved data carry over from one test to the next, and the tests use account names of their own.
 * Where a restart or the disk matters, a test starts further servers, which hand over their state
 * through a common data folder. Some tests also reach into the server's objects, to prepare a
 * player or to register handlers; nothing here removes such handlers, so they must not disturb
 * later tests.
 */
import Database from 'libsql';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { HOUR } from '../../src/core/day';
import { decode, fieldsOf, type Init } from '../../src/proto/codec';
import {
  encodeRequest,
  Proto,
  type Reply,
  replyType,
  requestName,
  type Request,
  type RequestName,
  requestType,
} from '../../src/proto/Proto';
import { onMisfit } from '../../src/proto/write';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { SUCCESS } from '../../src/proto/errorNumbers';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { offerCards } from '../battle/turnOvers';
import { framesOf, portraitOf } from '../player/frames';
import { onlineToday } from '../player/onlineTime';
import type { GameServer } from './GameServer';
import { Store } from './Store';
import { Context } from './Context';
import { byDefault, onRequest, onPlayerOnline, onPlayerOffline } from './handlers';
import { startServer } from '../main';
import { bagOf, give, pay } from '../player/rewards';
import { table } from './tables';
import { dataFolder } from '../testing/dataFolder';
import { logInAs } from '../testing/logInAs';

/**
 * Number of messages that a client waits for at its login: the reply and the first pushes. Features may push more after
 * them.
 */
const MESSAGES_AT_LOGIN = 8;
/**
 * Gold and amount of each item that a player gets before the requests with arbitrary values. The
 * same number then serves as the measure for what he may own afterwards.
 */
const RICH = 1_000_000;
/** Any item of a player. */
const ITEM = 20001;
/** The account has logged in elsewhere. */
const SIGNED_OUT_TEXT = 1106147;

/**
 * Assigned only in `beforeAll`, so it can be used inside tests and functions, but not while the
 * tests are being declared.
 */
let server: GameServer;

beforeAll(async () => {
  server = await startServer();
});
// A test may leave a fault switched on, as the one with the floods does with its refusal. Without
// this, the fault would reach the next test.
beforeEach(() => server.faults.clear());
afterAll(() => server.close());

/**
 * One connection as a game client would hold it. Messages are only collected, in the order of
 * their arrival, and the tests search this list. That is why a test may empty `received` to look
 * only at what comes later.
 */
class Client {
  /**
   * `answered` is the sequence number of the request that a message replies to. Numbers start at
   * 1, so a message with 0 here belongs to no request. `name` and `body` are null if the code of
   * the message is unknown.
   */
  readonly received: { name: RequestName | null; errno: number; answered: number; body: unknown }[] = [];
  closed = false;
  /**
   * Empty until the first login. A test that sets it before a login plays a client that reconnects
   * with its earlier session.
   */
  token = '';
  /**
   * Number of the last request, increased before sending. Replies are matched by it, so it must
   * not repeat on a connection.
   */
  private sequence = 0;

  /**
   * Private because the socket must be open already: `ask` sends at once, and `ws` throws if it
   * has to send while still connecting. `open` takes care of this.
   */
  private constructor(readonly socket: WebSocket) {
    socket.on('close', () => (this.closed = true));
    socket.on('message', (data: Buffer) => {
      const { header, response } = decode('Proto.Message', data);
      const name = requestName(header!.code);
      // A reply may come without a body. Decoding zero bytes then yields a message with default
      // values, so tests can read its fields without a check.
      const body = name ? decode(replyType(name), response!.body?.value ?? new Uint8Array()) : null;
      this.received.push({ name, errno: response!.errno, answered: header!.answered, body });
    });
  }

  /**
   * The default port is read at each call, when `beforeAll` has already started the server. Tests
   * with a server of their own pass its port.
   */
  static async open(port = server.port): Promise<Client> {
    const socket = new WebSocket(`ws://127.0.0.1:${port}`);
    await new Promise((resolve) => socket.once('open', resolve));
    return new Client(socket);
  }

  /**
   * Sends a request and waits until a message with its number has arrived. Pushes that come
   * meanwhile stay in `received`. Several calls may run at the same time, since each looks for its
   * own number. An error number does not throw; the test has to check it.
   */
  async ask<N extends RequestName>(
    name: N,
    body?: Init<Request<N>>,
    guide = 0,
  ): Promise<{ errno: number; body: Reply<N> }> {
    const { token } = this;
    const sequence = ++this.sequence;
    this.socket.send(encodeRequest(name, body, { sequence, token, session: token, guide }));
    await expect.poll(() => this.received.some(({ answered }) => answered === sequence)).toBe(true);
    return this.received.find(({ answered }) => answered === sequence) as never;
  }

  /**
   * The request still carries the earlier token, and only the reply replaces it. Logins that are
   * expected to fail go through `ask` instead, so that the token stays as it was.
   */
  async login(passport: string, password = 'secret'): Promise<Reply<'ProtoPlayer_PlayerLoginReq'>> {
    const { body } = await this.ask('ProtoPlayer_PlayerLoginReq', { passport, password });
    this.token = body.token;
    return body;
  }
}

it('creates an account at its first login, and later accepts only its password', async () => {
  const client = await Client.open();
  const first = await client.login('marcus', 'secret');
  expect([first.name, first.token.length > 10, first.level]).toEqual([`Lord ${first.playerUid}`, true, 4]);
  await expect.poll(() => client.received.map((one) => one.name)).toContain('ProtoCityWar_CityWarGetActInfoReq');
  const stranger = await Client.open();
  expect((await stranger.ask('ProtoPlayer_PlayerLoginReq', { passport: 'marcus', password: 'guess' })).errno).not.toBe(
    1,
  );
  // The stranger's login was refused, so this connection has no player, and even a plain query is
  // turned down.
  expect((await stranger.ask('ProtoItem_ItemGetItemInfoReq')).errno).toBe(96);
  const again = await Client.open();
  expect((await again.login('marcus', 'secret')).playerUid).toBe(first.playerUid);
  // Both values are compared together, so the poll goes on until the connection is closed and the
  // message with the reason has arrived.
  await expect
    .poll(() => [client.closed, client.received.find((one) => one.name === 'ProtoPlayer_PlayerKickReq')?.body])
    .toEqual([true, { errorId: SIGNED_OUT_TEXT }]);
});

it('continues the session of a client that reconnects, without ending a newer session', async () => {
  // Plays the reconnection: a new connection logs in to the same account with the token of the old
  // one. The old client object is left alone, so its token can be used again.
  const reconnect = async ({ token }: Client, port?: number) => {
    const line = await Client.open(port);
    line.token = token;
    await line.login('nomad');
    return line;
  };
  const canPlay = async (client: Client) => (await client.ask('ProtoItem_ItemGetItemInfoReq')).errno === SUCCESS;
  const phone = await Client.open();
  await phone.login('nomad');
  // The client can reconnect whether or not the server has noticed the lost connection (`isKnown`), and once more with
  // the same token, since the reply to a login may be lost.
  for (const isKnown of [true, false, false]) {
    // Only the first round cuts the connection beforehand. In the other two, the connection opened
    // in the round before is still alive when the next one takes over.
    if (isKnown) phone.socket.terminate();
    expect(await canPlay(await reconnect(phone))).toBe(true);
  }
  // This login has no token, so it begins a newer session, and the phone's token is outdated from
  // here on.
  const computer = await Client.open();
  await computer.login('nomad');
  const forgotten = await reconnect(phone);
  expect(forgotten.received[0]).toMatchObject({
    name: 'ProtoPlayer_PlayerKickReq',
    body: { errorId: SIGNED_OUT_TEXT },
  });
  await expect.poll(() => forgotten.closed).toBe(true);
  expect(await canPlay(computer)).toBe(true);

  // The new server has seen neither connection, so the order of arrival decides: the phone logs in
  // first, and the computer then takes its place.
  const restarted = await startServer();
  onTestFinished(() => restarted.close());
  const first = await reconnect(phone, restarted.port);
  const second = await reconnect(computer, restarted.port);
  await expect.poll(() => first.closed).toBe(true);
  expect(await canPlay(second)).toBe(true);
});

it('saves the tutorial step with the request that it asked for, since the client may close before it reports the step', async () => {
  const steps: number[] = [];
  const refused = 'ProtoPlayer_PlayerModifyNameReq';
  for (const name of [refused, 'ProtoPlayer_PlayerSyncLocalAttrReq', refused] as const) {
    const client = await Client.open();
    // Reads the step left by the round before, then sends a request with step 125. Round one reads
    // -1 and its request is refused, so round two reads -1 as well. The request of round two
    // succeeds, so round three reads 125.
    steps.push((await client.login('pupil')).guideStep);
    await client.ask(name, {}, 125);
  }
  expect(steps).toEqual([-1, -1, 125]);
});

it('sends empty replies to unknown requests, and survives invalid data, floods and switched-on faults', async () => {
  const client = await Client.open();
  await client.login('livia');
  expect(await client.ask('ProtoShop_TimeShopGetReq')).toMatchObject({ errno: SUCCESS, body: { shopMap: {} } });
  // Messages of 0 to 199 bytes with a fixed pattern, so that a failure can be repeated; the one of
  // length 3 is 3, 40, 77. No reply is awaited. The requests below show that the same connection
  // still works.
  for (let i = 0; i < 200; i++)
    client.socket.send(Buffer.from(Array.from({ length: i }, (_, k) => (k * 37 + i) % 256)));
  server.faults.refuse.set('ProtoShop_TimeShopGetReq', 1304);
  expect((await client.ask('ProtoShop_TimeShopGetReq')).errno).toBe(1304);
  // The refusal applies to the named request only, so another one still succeeds.
  expect((await client.ask('ProtoPlayer_PlayerHeartbeatReq')).errno).toBe(SUCCESS);
});

it('pushes the state that clients expect after the login reply, in this order', async () => {
  const client = await Client.open();
  await client.login('drusus');
  // `login` returns with the reply, when the pushes after it may still be on their way.
  await expect.poll(() => client.received.length).toBeGreaterThanOrEqual(MESSAGES_AT_LOGIN);
  expect(client.received.slice(0, MESSAGES_AT_LOGIN).map((one) => one.name?.split('_')[1])).toEqual([
    'PlayerLoginReq',
    'PlayerSyncLocalAttrReq',
    'FactionGetAllCityInfoReq',
    'FactionGetInfoReq',
    'CityWarGetActInfoReq',
    'MinisterGetInfoReq',
    'FactionKingHistoryInfoReq',
    'BuffGetItemBuffsReq',
  ]);
});

it('gives rewards and takes costs: pushes come before the reply, and a cost is taken completely or not at all', async () => {
  // Two costs at once, of which the player can at first pay only the gold. This makes visible
  // whether a part is taken before the whole is refused.
  byDefault('ProtoItem_ItemBuffNoticeReq', (_request, context) =>
    pay(context, `3:${GOLD}:60,3:${ItemId.BREATH_OF_LIFE}:2`),
  );
  byDefault('ProtoSmithy_SmithyShopBuyEquipReq', (_request, context) =>
    give(context, `3:${ItemId.BREATH_OF_LIFE}:3,4:${HeroId.WEI_LAN}:1`),
  );
  const client = await Client.open();
  await client.login('julia');
  // Takes the gold from the latest push of the attributes, as a client would. It needs at least
  // one such push in `received`, and the value is a bigint.
  const gold = () =>
    (
      client.received.findLast((one) => one.name?.endsWith('SyncLocalAttrReq'))!
        .body as Reply<'ProtoPlayer_PlayerSyncLocalAttrReq'>
    ).attrs[GOLD];
  await client.ask('ProtoPlayer_PlayerSyncLocalAttrReq');
  const before = gold();
  expect((await client.ask('ProtoItem_ItemBuffNoticeReq')).errno).toBe(Text.NOT_ENOUGH);
  expect(gold()).toBe(before);
  // From here on only messages caused by the next request count for the order.
  client.received.length = 0;
  await client.ask('ProtoSmithy_SmithyShopBuyEquipReq');
  // The new hero increases the city's yield and belongs to the strongest team, so the player's new power is pushed
  // after the reply.
  const order = [
    'ItemUpdateReq',
    'HeroNewHeroReq',
    'HeroUpdateInfoReq',
    'SmithyShopBuyEquipReq',
    'PropertySUpdateReq',
    'PlayerSyncLocalAttrReq',
  ];
  // Handlers that run every second may send more messages in between. This test ignores them.
  await expect
    .poll(() => client.received.map((one) => one.name?.split('_')[1] ?? '').filter((name) => order.includes(name)))
    .toEqual(order);
  // The reward brought three pieces and the cost takes two, so one is left. The push with the new
  // gold precedes the reply, so `gold()` can be read without polling.
  expect((await client.ask('ProtoItem_ItemBuffNoticeReq')).errno).toBe(SUCCESS);
  expect(gold()).toBe(before - 60n);
  expect(
    (await client.ask('ProtoItem_ItemGetItemInfoReq')).body.itemInfoResp.map(({ itemId, num }) => [itemId, num]),
  ).toContainEqual([ItemId.BREATH_OF_LIFE, 1n]);
});

it("pushes the heroes' weaker attributes once when a frame expires, even if another player's request noticed it first", async () => {
  const client = await Client.open();
  const { playerUid } = await client.login('cassia');
  const cassia = server.playerByUid(Number(playerUid))!;
  await client.ask('ProtoPlayer_PlayerActivateTitleReq', { titleId: 4 });
  // Moves the end of the frame far into the past, so that it has expired without any change of the
  // clock.
  framesOf(cassia, server.now).held[4].endTime = 1;
  // Looks at the portrait outside any request of this player, as happens when someone else views
  // him. The expiry is noticed here, and the push must still reach him later.
  portraitOf(cassia, server.now);
  client.received.length = 0;
  const refused = 'ProtoPlayer_PlayerModifyNameReq';
  const asked: RequestName[] = ['ProtoItem_ItemGetItemInfoReq', 'ProtoPlayer_PlayerHeartbeatReq', refused];
  // Sent together, so that one push has to serve all three requests, although the last of them is
  // refused. A push for each request would make the list below too long.
  await Promise.all(asked.map((name) => client.ask(name)));
  const attributes = 'ProtoHero_HeroUpdatePropReq';
  // Keeps only the replies asked for and the pushes of hero attributes, since other pushes may
  // come at any time.
  const receivedNames = () =>
    client.received.flatMap(({ name }) => (name === attributes || asked.includes(name!) ? name! : []));
  await expect.poll(() => receivedNames().length).toBeGreaterThan(asked.length);
  // The push may also come before the replies, if a new second begins.
  expect(receivedNames()).toEqual(receivedNames()[0] === attributes ? [attributes, ...asked] : [...asked, attributes]);
});

it("saves only teams of the player's own heroes, and keeps them after a restart", async () => {
  const data = dataFolder();
  const first = await startServer({ data });
  const client = await Client.open(first.port);
  const { batsetupList } = await client.login('gaius', 'secret');
  const [a, b] = batsetupList[100].split(',');
  // A team has six places, and -1 marks an empty one. The first two heroes of the list move to the
  // fifth and second place, so the text differs from the one at login, and finding it again proves
  // that it was saved.
  const team = `-1,${b},-1,-1,${a},-1`;
  // In turn: the same hero twice, a hero that the player does not have, no hero at all, and one
  // place instead of six.
  for (const wrong of [`${a},${a},-1,-1,-1,-1`, '1,-1,-1,-1,-1,-1', '-1,-1,-1,-1,-1,-1', a]) {
    expect((await client.ask('ProtoCampaign_CampaignBatsetupReq', { type: 100, heroStr: wrong })).errno, wrong).toBe(
      Text.NO_TEAM,
    );
  }
  expect((await client.ask('ProtoCampaign_CampaignBatsetupReq', { type: 100, heroStr: team })).errno).toBe(SUCCESS);
  await first.close();
  const second = await startServer({ data });
  const again = await Client.open(second.port);
  // A wrong password is refused, so the account itself has survived. Otherwise this login would
  // have created it anew with that password.
  expect((await again.ask('ProtoPlayer_PlayerLoginReq', { passport: 'gaius', password: 'guess' })).errno).toBe(4);
  expect((await again.login('gaius', 'secret')).batsetupList[100]).toBe(team);
  await second.close();
});

it('refuses a request with too much text, in whatever field it is', async () => {
  const client = await Client.open();
  await client.login('verbose');
  // Each entry has a request, its limit and a way to place the text: directly, within a list of
  // messages, or in a nested map. The entry with `params` splits the text: 2001 characters become
  // 2000 and 1, so it is refused only if the limit counts all texts of a request together.
  const requests: [RequestName, most: number, (text: string) => object][] = [
    ['ProtoChat_ChatReq', 500, (text) => ({ text })],
    ['ProtoItem_ItemUseItemReq', 500, (propStr) => ({ itemInfo: [{ propStr }] })],
    ['ProtoPlayer_PlayerSaveInteriorReq', 500, (text) => ({ interior: { settings: { 1: text } } })],
    ['ProtoPlayer_PlayerRechargeReq', 2000, (text) => ({ params: [text.slice(1), 'x'] })],
    ['ProtoMail_MailWriteMailReq', 1000, (mailContent) => ({ mailContent })],
  ];
  for (const [name, most, body] of requests) {
    let accepted = 0;
    // The handler runs only for requests that pass the limit. Of the two lengths, exactly `most`
    // must reach it and one more character must not, so the count is 1.
    onRequest(name, () => void accepted++);
    for (const length of [most, most + 1]) await client.ask(name, body('x'.repeat(length)));
    expect(accepted, name).toBe(1);
  }
});

// Each case has a title, the way in which the player comes back, the expected events and the
// number of cards left. The title is also the account name, so every case has a fresh player.
it.each<[string, (line: Client, name: string) => Promise<unknown>, string[], cards: number]>([
  ['a new login on the same connection', (line, name) => line.login(name), ['online', 'offline'], 1],
  ['a second connection', async (_line, name) => (await Client.open()).login(name), ['online', 'offline', 'online'], 0],
  [
    'another account on the same connection',
    async (line, name) => {
      // The other account causes events too, but `record` ignores them, since its name differs.
      await line.login(`${name} too`);
      await (await Client.open()).login(name);
    },
    ['online', 'offline', 'online'],
    0,
  ],
  [
    'a lost connection',
    async (line, name) => {
      line.socket.terminate();
      await (await Client.open()).login(name);
    },
    ['online', 'offline', 'online'],
    0,
  ],
  [
    'a lost connection that is restored',
    async (line, name) => {
      line.socket.terminate();
      const next = await Client.open();
      // The token makes this a restored session. The case before differs only in lacking it, and
      // there the cards are gone.
      next.token = line.token;
      await next.login(name);
    },
    ['online', 'offline', 'online'],
    1,
  ],
])(
  'reports once that a player has gone offline, and keeps his online time: %s',
  async (name, comeAgain, expected, cards) => {
    const seen: string[] = [];
    // The handlers of earlier cases stay registered. Comparing the account keeps their events, and
    // those of other players, out of `seen`.
    const record = (event: string) => (context: Context) => {
      if (context.player.record.account === name) seen.push(event);
    };
    onPlayerOnline(record('online'));
    onPlayerOffline(record('offline'));
    const line = await Client.open();
    const player = server.playerByUid(Number((await line.login(name)).playerUid))!;
    offerCards(new Context(server, player), 1, [`3:${GOLD}:1`]);
    // The hour passes before the player comes back, so it belongs to his first session. The clock
    // is not set back, so it stays ahead for the tests that follow.
    server.clockOffset += HOUR;
    await comeAgain(line, name);
    // The hour may be in `before` or in the time since `since`, depending on whether a new session
    // has begun. Only the sum must be right, and rounding removes the few seconds that the test
    // itself takes.
    const { before, since } = onlineToday(new Context(server, player));
    expect(Math.round((before + server.now - since) / HOUR)).toBe(1);
    // Cards with hidden rewards that the player can still turn over. At a new login the server turns over the free ones
    // for him. After a restored connection the cards stay, since his client still shows them.
    expect(player.look('turnOver', () => ({ cards: [] })).cards).toHaveLength(cards);
    // The old connection closes only after the new one has opened. This must not take the player offline.
    line.socket.terminate();
    // The login of another player takes a full round trip, in which the server can notice the
    // closed connection. In the first case this is what brings the event "offline"; in the others
    // it must add nothing.
    await (await Client.open()).login('bystander');
    expect(seen).toEqual(expected);
  },
);

it('repeats the replies to requests that changed something after a reconnect, until the client has received them', async () => {
  // Changes the player's data, so that its reply is one of those to be repeated. The query for
  // items between the two calls changes nothing.
  byDefault(
    'ProtoItem_ItemBuffNoticeReq',
    (_request, { player }) => void player.slice('oath', () => ({ sworn: 0 })).sworn++,
  );
  const reconnect = async ({ token }: Client, sequence: number) => {
    const line = await Client.open();
    // The numbers continue well above those of the first connection, as in a client that keeps
    // counting. So replies to new requests cannot be mistaken for repeated ones.
    Object.assign(line, { token, sequence });
    await line.login('forgetful');
    return line;
  };
  // The first connection used 1 for the login, 2 and 4 for the requests with a change, and 3 for
  // the query. Only 2 and 4 may come again.
  const again = (line: Client) =>
    line.received.flatMap(({ answered }) => (answered && answered <= 4 ? [answered] : []));
  const first = await Client.open();
  await first.login('forgetful');
  await first.ask('ProtoItem_ItemBuffNoticeReq');
  await first.ask('ProtoItem_ItemGetItemInfoReq');
  await first.ask('ProtoItem_ItemBuffNoticeReq');
  const second = await reconnect(first, 10);
  await expect.poll(() => again(second)).toEqual([2, 4]);
  // The second connection is lost before the client has sent a request, so the replies are repeated once more.
  const third = await reconnect(second, 20);
  await expect.poll(() => again(third)).toEqual([2, 4]);
  // A further request on this connection shows the server that the client has received the
  // repeated replies, so it can forget them.
  await third.ask('ProtoPlayer_PlayerHeartbeatReq');
  const fourth = await reconnect(third, 30);
  // Gives repeated replies time to arrive. Without this round trip, the empty list could merely
  // mean that they were not there yet.
  await fourth.ask('ProtoPlayer_PlayerHeartbeatReq');
  expect(again(fourth)).toEqual([]);
});

it('ignores the login of a closed connection, since the player may already use another one', async () => {
  const late = await Client.open();
  // Holds the login back long enough to close its connection in between. The pause of 50 lets the
  // request reach the server first.
  server.faults.delay = 300;
  late.socket.send(encodeRequest('ProtoPlayer_PlayerLoginReq', { passport: 'hasty' }, { sequence: 1, token: '' }));
  await pause(50);
  late.socket.terminate();
  server.faults.delay = 0;
  const client = await Client.open();
  await client.login('hasty', '');
  // Longer than the delay, so the late login has had its turn by now. If it counted, it would
  // replace this session and close the connection.
  await pause(400);
  expect(client.closed).toBe(false);
});

it('lets a player in although a push after his login fails', async () => {
  const report = vi.spyOn(server, 'report').mockReturnValue();
  onTestFinished(() => report.mockRestore());
  // Fails for one account only, since the handler stays registered while players of later tests
  // log in.
  onPlayerOnline(({ player }) => {
    if (player.record.account === 'unlucky') throw new Error('a feature fails');
  });
  const client = await Client.open();
  await client.login('unlucky');
  // This push belongs to those after the login, so its arrival shows that the failure did not end
  // the sequence.
  await expect.poll(() => client.received.map(({ name }) => name)).toContain('ProtoCityWar_CityWarGetActInfoReq');
  expect(report).toHaveBeenCalledOnce();
});

it('sends nothing that is not saved, and ends only when everything is saved', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => error.mockRestore());
  const data = dataFolder();
  const first = await startServer({ data });
  const client = await Client.open(first.port);
  const cato = first.playerByUid(Number((await client.login('cato')).playerUid))!;
  const file = new Database(join(data, 'world.db'));
  const answers = () => client.received.filter(({ answered }) => answered === 99).length;
  // Takes the write lock of SQLite through a second connection to the same file. Until the
  // rollback, the server cannot write to it.
  file.exec('BEGIN IMMEDIATE');
  bagOf(cato)[ITEM] = 7;
  // Sent without `ask`, which would fail when no reply comes in time. The number 99 is far from
  // those that the client has used, so `answers` counts this reply alone.
  client.socket.send(encodeRequest('ProtoItem_ItemGetItemInfoReq', {}, { sequence: 99, token: client.token }));
  await pause(300);
  expect(answers()).toBe(0);
  file.exec('ROLLBACK');
  await expect.poll(answers).toBe(1);
  file.exec('BEGIN IMMEDIATE');
  bagOf(cato)[ITEM] = 8;
  let hasEnded = false;
  // Not awaited, since closing cannot finish while the file is locked. The flag shows whether it
  // ended too early.
  const end = first.close().then(() => (hasEnded = true));
  await pause(300);
  expect(hasEnded).toBe(false);
  file.exec('ROLLBACK');
  file.close();
  await end;
  expect(error.mock.calls.map(([what]) => what).join()).toContain('cannot be saved (database is locked)');
  const second = await startServer({ data });
  // The 8 was set while the file was locked and the server was already about to close, so only a
  // save repeated after the rollback can have stored it.
  expect(bagOf(second.playerByUid(cato.uid)!)[ITEM]).toBe(8);
  await second.close();
});

it('sends a replaced session the reason before its connection closes, also with a slow disk', async () => {
  const { saveToDisk } = Store.prototype;
  // Replaces the method on the prototype, so the delay also applies to the store of the server
  // that is already running. The original is called with the same `this` and does the actual
  // saving.
  const slow = vi.spyOn(Store.prototype, 'saveToDisk').mockImplementation(async function (this: Store) {
    await pause(150);
    return saveToDisk.call(this);
  });
  onTestFinished(() => slow.mockRestore());
  const [phone, computer] = [await Client.open(), await Client.open()];
  await phone.login('varro');
  await computer.login('varro');
  await expect.poll(() => phone.closed).toBe(true);
  expect(phone.received.map(({ name }) => name)).toContain('ProtoPlayer_PlayerKickReq');
});

it('saves what changes when the end of the server sends players offline', async () => {
  const data = dataFolder();
  // Writes to the player's own data at the moment he goes offline. Such a change arises only
  // during the closing, so the last save has to come after it.
  onPlayerOffline(({ player }) => player.slice('farewells', () => [] as string[]).push(player.record.account));
  const first = await startServer({ data });
  const names = ['titus', 'galba', 'otho'];
  // The connections stay open, so it is the closing of the server that takes these players
  // offline.
  for (const name of names) await (await Client.open(first.port)).login(name);
  await first.close();
  const second = await startServer({ data });
  const players = names.map((name) => logInAs(second, name));
  // Each list holds the name exactly once: the event was saved, and it did not run twice for a
  // player.
  expect(players.map((player) => player.slice('farewells', () => []))).toEqual(names.map((name) => [name]));
  await second.close();
});

it('answers every request whatever values its fields have, and creates no resources by it', async () => {
  onMisfit(() => {});
  const client = await Client.open();
  const { playerUid } = await client.login('nero');
  const nero = server.playerByUid(Number(playerUid))!;
  // With a high level and plenty of everything, fewer requests end early at a cost that the player
  // cannot pay, so more of the code behind them runs.
  Object.assign(attributesOf(nero), { [LEVEL]: 60, [VIP_LEVEL]: 10, [GOLD]: RICH });
  for (const id of table('ITEM').keys()) bagOf(nero)[id] = RICH;
  // Values by kind of field; other kinds take `numbers`. The texts include negative and broken
  // amounts in the form of rewards, and `__proto__`, which as a key of a plain object leads to its
  // prototype.
  const values: Record<string, unknown[]> = {
    s: ['', '-1,0', '__proto__', '1:-2:3', '20078:1.5', '1,1'],
    b: [true],
    y: [new Uint8Array(3)],
  };
  // The last one is the largest unsigned number of 32 bits.
  const numbers = [0, 1, 100, 4_294_967_295];
  // Fills every field of a message, and messages within it by calling itself, so it would not end
  // for a type that contains itself. The choice moves on with round and position: the first field
  // gets 0, 1, 100 and 4,294,967,295 in the four rounds, the second begins with 1. Lists get the
  // value twice, and maps get it under the key 1.
  const bodyOf = (name: string, round: number): object =>
    Object.fromEntries(
      fieldsOf(name).map(({ name: field, shape, kind, type }, at) => {
        const choice = values[kind] ?? numbers;
        const value = kind === 'm' ? bodyOf(type, round) : choice[(round + at) % choice.length];
        return [field, shape === 'one' ? value : shape === 'list' ? [value, value] : { 1: value }];
      }),
    );
  const asked: RequestName[] = [];
  for (const name of Object.keys(Proto.API) as RequestName[]) {
    // A login with such values would interfere with the session in which all other requests are
    // sent.
    if (name === 'ProtoPlayer_PlayerLoginReq') continue;
    for (let round = 0; round < 4; round++) {
      asked.push(name);
      const body = bodyOf(requestType(name), round);
      // `asked` has already grown, so the first number is 1001. This keeps the replies apart from
      // the one to the login.
      client.socket.send(encodeRequest(name, body, { sequence: 1000 + asked.length, token: client.token }));
    }
  }
  await expect
    .poll(() => client.received.filter(({ answered }) => answered > 1000).length, { timeout: 60_000 })
    .toBe(asked.length);
  // Compares names instead of a count, so that a failure shows which requests are concerned.
  expect(new Set(client.received.filter((one) => one.errno === 500).map((one) => one.name))).toEqual(new Set());
  const amounts = Object.entries({ ...bagOf(nero), [GOLD]: attributesOf(nero)[GOLD] });
  // Ordinary rewards may add up to a tenth, so 1,100,000 is still accepted. A negative cost that
  // is paid out, or 1.5 pieces taken from a stock, would show up here as too much or as a
  // fraction.
  expect(amounts.filter(([, amount]) => !Number.isInteger(amount) || amount < 0 || amount > 1.1 * RICH)).toEqual([]);
});
