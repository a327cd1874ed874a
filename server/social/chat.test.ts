/*
 * Tests the chat through the requests that a client would send. `ask` gives a request to
 * `answerOf` with a context for one player, and the imports without names load the modules under
 * test. All tests share `players`, `server` and `pushed`, which are set up again before each test,
 * so a test can add players or move the clock freely. What a request returns, what is pushed to
 * players and what can be read back later are checked separately. Two kinds of time pass only by
 * hand: timers through `vi`, and the game's seconds through `server.now`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { Text } from '../../src/core/texts';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import './chatHistory';
import './chatRequests';
import '../items/exchanges';
import './news';
import { on, runAfterHandlers } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import type { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { passSecond } from '../core/seconds';
import type { Slices } from '../core/Slices';
import { newPlayer } from '../testing/newPlayer';
import { type TestServer, worldOf } from '../testing/worldOf';
import { row, table } from '../core/tables';
import { answerOf } from '../testing/answerOf';

const NOT_ENOUGH: number = Text.NOT_ENOUGH;
const SOLD_OUT: number = Text.SOLD_OUT;
type Message = {
  channelId: number;
  messageId: number;
  text: string;
  playerUid: number;
  lineValue?: string;
  name: string;
};
/**
 * One entry for each receiver and text, in the order of sending. The array is emptied in place
 * before each test, since the functions of the server below write to this same array.
 */
const pushed: [uid: number, text: string][] = [];
let players: Player[];
let server: TestServer;

vi.useFakeTimers();

beforeEach(() => {
  // A timer left over from the previous test would otherwise add its messages to this test's
  // record.
  vi.clearAllTimers();
  pushed.length = 0;
  players = [1, 2, 3].map(newPlayer);
  for (const player of players) attributesOf(player)[LEVEL] = 10;
  server = worldOf(() => players, {
    now: 1_700_000_000,
    // Records a message once for each player, grouped by player: two messages for three players
    // give six entries. A push without chat messages adds nothing.
    pushToAll: (_name: string, { chatMessages = [] }: { chatMessages?: Message[] }) =>
      pushed.push(...players.flatMap(({ uid }) => chatMessages.map(({ text }): [number, string] => [uid, text]))),
    get everyone() {
      return players.map((player) => ({
        player,
        // Only the first message of a push to a single player is recorded, and pushes of other
        // kinds are ignored.
        push: (_name: string, { chatMessages }: { chatMessages?: Message[] }) =>
          chatMessages && pushed.push([player.uid, chatMessages[0].text]),
      }));
    },
  });
});

type Name = Extract<RequestName, `ProtoChat_${string}`>;

/** The reply, or the id of the text with which the request was refused. */
const ask = <N extends Name>(uid: number, name: N, request?: Init<Request<N>>) =>
  answerOf(name, request, new Context(server, players[uid - 1]));

/**
 * `fields` comes last, so a test names only what differs from a plain message to the world
 * channel.
 */
const write = (uid: number, fields: object) =>
  ask(uid, 'ProtoChat_ChatReq', {
    channelId: Channel.CHAT_TYPE_WORLD,
    text: 'Hello',
    receiverUid: 0n,
    lineId: 0,
    lineValue: '',
    ...fields,
  });
/**
 * With the default `messageId` of -1 the newest messages are read. Any other number asks for those
 * before it.
 */
const messages = (uid: number, channelId: number, messageId = -1, receiverUid = 0) =>
  ask(uid, 'ProtoChat_ChatGetMsgReq', {
    channelId,
    messageId: BigInt(messageId),
    receiverUid: BigInt(receiverUid),
  }).chatMessages;

it('sends public messages to all players together and keeps them for players who log in later', () => {
  write(1, { text: 'One' });
  write(2, { text: 'Two' });
  // Public messages wait for a timer, so nothing has been sent yet.
  expect(pushed).toEqual([]);
  vi.runAllTimers();
  expect(pushed).toEqual([1, 2, 3].flatMap((uid) => ['One', 'Two'].map((text) => [uid, text])));
  expect(messages(3, Channel.CHAT_TYPE_WORLD).map(({ messageId, text, name }) => [messageId, text, name])).toEqual([
    [1, 'One', 'Lord 1'],
    [2, 'Two', 'Lord 2'],
  ]);
  // Message 2 itself is not repeated: only the older one is returned.
  expect(messages(3, Channel.CHAT_TYPE_WORLD, 2).map(({ text }) => text)).toEqual(['One']);
});

it('replaces line breaks in messages', () => {
  // Each run of breaks becomes a single space, and the Unicode line separator counts as a break
  // too.
  write(1, { text: 'A\nB\r\n\r\nC\u2028D' });
  expect(messages(2, Channel.CHAT_TYPE_WORLD)[0].text).toBe('A B C D');
});

it('shows a private conversation only to its two players', () => {
  write(1, { channelId: Channel.CHAT_TYPE_PRIVATE, receiverUid: 2n, text: 'Psst' });
  // Player 1 wrote with the general private type. The conversation has its own channel id, which
  // player 2 finds by naming the other player and then uses for his answer.
  const [{ channelId }] = messages(2, Channel.CHAT_TYPE_PRIVATE, -1, 1);
  write(2, { channelId, receiverUid: 1n, text: 'Yes?' });
  write(3, { channelId: Channel.CHAT_TYPE_PRIVATE, receiverUid: 1n, text: 'Me too' });
  // Private messages are pushed without waiting for a timer, and only to the receiver: the writer
  // has no entry.
  expect([pushed, channelId >= Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID]).toEqual([
    [
      [2, 'Psst'],
      [1, 'Yes?'],
      [1, 'Me too'],
    ],
    true,
  ]);
  // Knowing the channel id is not enough: player 3 gets an empty list.
  expect([1, 2, 3].map((uid) => messages(uid, channelId).map(({ text }) => text))).toEqual([
    ['Psst', 'Yes?'],
    ['Psst', 'Yes?'],
    [],
  ]);
  expect(ask(2, 'ProtoChat_ChatRecentContactsReq', {})).toEqual({
    recentContacts: [expect.objectContaining({ receiverUid: 1, channelId })],
  });
});

it('strangers cannot displace conversations in which the player has written', () => {
  const strangers = Array.from({ length: 400 }, (_, i) => i + 4);
  players.push(...strangers.map(newPlayer));
  for (const player of players) attributesOf(player)[LEVEL] = 10;
  const writeTo = (from: number, to: number) =>
    write(from, { channelId: Channel.CHAT_TYPE_PRIVATE, receiverUid: BigInt(to) });
  writeTo(1, 2);
  writeTo(2, 1);
  for (const uid of strangers) {
    // Gives each conversation a later time than the one before.
    server.now++;
    writeTo(uid, 1);
  }
  const kept = [2, ...strangers].filter((uid) => messages(1, Channel.CHAT_TYPE_PRIVATE, -1, uid).length);
  // Of 401 conversations fewer than 310 remain. The one with player 2 is the oldest but stays,
  // because player 1 has answered in it, and so does the newest, with player 403.
  expect([kept[0], kept.at(-1), kept.length < 310]).toEqual([2, 403, true]);
  // Player 1 has lost his conversation with player 4. It is restored from the copy of player 4.
  writeTo(1, 4);
  // The new message continues the old numbering. A conversation begun afresh would have only
  // message 1.
  expect(messages(1, Channel.CHAT_TYPE_PRIVATE, -1, 4).map(({ messageId }) => messageId)).toEqual([1, 2]);
});

it('refuses messages of a player who writes too many, until he stops for a while', () => {
  // A reply is an object and a refusal a number: five messages in the same second pass, the next
  // two do not.
  const answers = Array.from({ length: 7 }, () => write(1, {})).map((answer) => typeof answer);
  expect(answers).toEqual(['object', 'object', 'object', 'object', 'object', 'number', 'number']);
  server.now += 15;
  expect(write(1, {})).toBe(Text.WAIT_BETWEEN_LINES);
  // Now 36 seconds have passed since the burst, and 21 since the last refused attempt.
  server.now += 21;
  expect(write(1, {})).toMatchObject({ chatMessages: [{ text: 'Hello' }] });
});

it.each([
  ['without a text', { text: ' ' }, Text.WRITE_SOMETHING],
  ['too long', { text: 'x'.repeat(61) }, REFUSED],
  ['for a legion', { channelId: Channel.CHAT_TYPE_LEGION }, Text.JOIN_LEGION_FIRST],
  ['as the system', { channelId: Channel.CHAT_TYPE_SYSTEM }, REFUSED],
  ['to oneself', { channelId: Channel.CHAT_TYPE_PRIVATE, receiverUid: 1n }, REFUSED],
  ['to a stranger', { channelId: 1001, receiverUid: 99n }, REFUSED],
  ['with a link of the system', { lineId: 27, lineValue: '5' }, REFUSED],
  ['with a hero of another player', { lineId: 4, lineValue: '2:20001:1001' }, REFUSED],
])('refuses a message %s', (_why, fields, errno) => {
  expect([write(1, fields), pushed]).toEqual([errno, []]);
});

it("a hero link shows the hero's real values, whatever the client sends", () => {
  const [hero] = Object.values(heroesOf(players[0]));
  // The link names player 2 as the owner and invents the hero's values. Only the hero's uid is
  // kept from it, and the text is dropped as well.
  write(1, { text: 'Forged', lineId: 4, lineValue: `2:${hero.uid}:1004:9:99:9:9` });
  expect(messages(2, Channel.CHAT_TYPE_WORLD)).toMatchObject([
    { text: '', lineValue: expect.stringMatching(new RegExp(`^1:${hero.uid}:${hero.id}:${hero.rank}:${hero.level}:`)) },
  ]);
});

it('announces the best recruited heroes to all players and keeps the announcement in the system channel', () => {
  const context = new Context(server, players[0]);
  const recruited = (itemId: number, owned = 0) => ({
    itemType: GameDataConfig.COST_TYPE_HERO,
    itemId,
    itemNum: 1,
    owned,
  });
  const [best, other] = [6, 4].map(
    (grade) => [...table('HERO').values()].find(({ potential }) => potential === grade)!.id,
  );
  on('ProtoHero_HeroGoldOneRecruitReq', () => ({}));
  // The reply is made up, so the result does not depend on a random recruit. Of its three heroes
  // only the first is announced: the second is already owned, and the third has a potential of 4.
  runAfterHandlers(
    'ProtoHero_HeroGoldOneRecruitReq',
    context,
    {},
    { rewardInfo: [recruited(best), recruited(best, 1), recruited(other)] },
  );
  expect(messages(2, Channel.CHAT_TYPE_SYSTEM).map(({ text }) => text)).toEqual([
    `Lord 1 has called the hero ${row('HERO', best)!.name}.`,
  ]);
});

it('only one player can accept an exchange that a computer player offers, and he pays its price', () => {
  const computerPlayer = newPlayer(FIRST_COMPUTER_PLAYER);
  players.push(computerPlayer);
  // This state must exist before the second passes, as the computer player makes his offer then.
  (server as { world: Slices }).world.slice('lords', () => ({ count: 1, minute: server.now / 60 }));
  passSecond(server);
  const offer = messages(1, Channel.CHAT_TYPE_WORLD).at(-1)!;
  // The value has the form "uid,offered,asked", and both items are "type:id:count". Their types
  // are skipped.
  const [uid, offered, asked] = offer.lineValue!.split(',');
  const [[, given, count], [, price, cost]] = [offered, asked].map((item) => item.split(':').map(Number));
  const take = (player: number): unknown =>
    answerOf(
      'ProtoItem_ItemExchangeItemReq',
      { exchangeItemUid: BigInt(uid) },
      new Context(server, players[player - 1]),
    );
  const [poor, first, late] = players.map(bagOf);
  expect([offer.playerUid, take(1)]).toEqual([FIRST_COMPUTER_PLAYER, NOT_ENOUGH]);
  first[price] = late[price] = cost;
  // The order matters: player 2 asks first and ends the offer, so player 3 is refused although he
  // can pay.
  expect([take(2), take(3)]).toEqual([{}, SOLD_OUT]);
  // A refused player neither gains the item nor loses the price.
  expect([poor[given] ?? 0, first[given], first[price] ?? 0, late[price]]).toEqual([0, count, 0, cost]);
});
