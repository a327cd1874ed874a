/*
 * Exercises the court through its request handlers: crowning, appointments, favours, powers,
 * doubled missions and hymns. The bare imports are there for their side effects, since loading
 * those modules registers handlers that the requests rely on. Before each test Anna founds a
 * legion and the three players log in, which makes her king. The tests then send requests as one
 * of the players, and move `server.now` forward to get past locks and into the next day.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { Text } from '../../src/core/texts';
import { attributesOf, GOLD, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { bonusesOf, lordUnits } from '../player/bonuses';
import { Context } from '../core/Context';
import { courtOf, postOf } from './court';
import { crownKing } from './coronation';
import './courtRequests';
import './courtPowers';
import '../items/itemUse';
import '../legion/legionEntry';
import '../legion/legionMissions';
import '../legion/legionMissionsOfKing';
import { runBeforeHandlers, sendAtLogin } from '../core/handlers';
import { Contest, FINAL_STAGE } from '../core/warCalendar';
import { passSecond } from '../core/seconds';
import { changeWar } from '../field/warState';
import { everyLegion, legionOf } from '../legion/legions';
import { addMember } from '../legion/membership';
import { mailboxOf } from '../social/mailbox';
import { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';

/**
 * Uids count from 1 and follow the order of `players`, so the player with uid 3 is `players[2]`.
 */
const ANNA = 1;
const BORIS = 2;
const CLARA = 3;
const KING = 1;
const CHANCELLOR = 2;
const MARSHAL = 3;
/** Requests about the king's favours. */
const ASK = 0;
const RESPECT = 1;
const FAVOUR = 2;
const MESSAGE = 3;
/**
 * The item that pays for raising a power of a post.
 */
const LETTER_OF_PATENT = 20880;
/** The player holds a post that the minister may not take away. */
const MAY_NOT_REMOVE_TEXT = 601745;
let players: Player[];
let server: TestServer;

/**
 * Looks the player up at each call, so a test that replaces an entry of `players` gets the new
 * object here.
 */
const context = (uid: number) => new Context(server, players[uid - 1]);
const ask = <N extends RequestName>(uid: number, name: N, request?: Init<Request<N>>) =>
  answerOf(name, request, context(uid));
const appoint = (uid: number, id: number, playerUid: number) =>
  ask(uid, 'ProtoMinister_MinisterSetReq', { id, playerUid: BigInt(playerUid) });
/**
 * `pms` depends on the type: the text for a MESSAGE, but the uid of the favoured player, as a
 * string, for a FAVOUR.
 */
const gift = (uid: number, type: number, pms = '') =>
  ask(uid, 'ProtoCityPos_CityPosKingGiftReq', {
    type,
    pms,
  });
/**
 * A refused request is answered with a number instead of a reply. Tests that care which rule
 * refused it compare with the text id itself.
 */
const refused = expect.any(Number);

beforeEach(() => {
  players = [ANNA, BORIS, CLARA].map(newPlayer);
  for (const one of players)
    Object.assign(attributesOf(one), { [LEVEL]: 40, [GOLD]: 1000, [VIP_LEVEL]: 2, [POWER]: 1000 });
  server = worldOf(() => players, { now: 1_700_000_000 });
  ask(ANNA, 'ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  for (const uid of [ANNA, BORIS, CLARA]) {
    // Must precede `sendAtLogin`: it records the player's server, without which the bonus rules
    // find no post for him. The first `sendAtLogin` then finds a court without a ruling legion and
    // crowns Anna.
    runBeforeHandlers('ProtoPlayer_PlayerLoginReq', context(uid), {});
    sendAtLogin(context(uid));
  }
});

it("includes the bonuses of the court in a player's power from the login on, also after a restart", () => {
  // A new object with the same record stands for a restart. The server is remembered per player
  // object, so this one has no court bonuses until its login is handled.
  players[ANNA - 1] = new Player({ ...players[ANNA - 1].record }, () => {});
  const courtUnits = () => Object.keys(lordUnits(players[ANNA - 1]));
  expect(courtUnits()).toEqual([]);
  runBeforeHandlers('ProtoPlayer_PlayerLoginReq', context(ANNA), {});
  expect(courtUnits()).toHaveLength(1);
});

it('crowns the leader of the ruling legion, who appoints the holders of the other posts', () => {
  expect(postOf(server, ANNA)).toBe(KING);
  const skillsBeside = (uid: number) => Object.values(lordUnits(players[uid - 1])).map(({ skills }) => skills);
  expect([skillsBeside(ANNA), skillsBeside(BORIS)], 'only the king has decrees in battle').toEqual([
    [{ 7000011: 1 }],
    [],
  ]);
  // Anna's legion still rules and she still leads it, so nothing changes.
  expect(crownKing(server)).toBe(false);
  expect(appoint(BORIS, MARSHAL, CLARA), 'without a post').toEqual(refused);
  appoint(ANNA, CHANCELLOR, BORIS);
  expect(appoint(BORIS, MARSHAL, CLARA), 'a post that he may not fill').toEqual(refused);
  // Boris became Chancellor at this same moment, and a post can't be given to someone else until
  // its lock has run out.
  expect(appoint(ANNA, CHANCELLOR, CLARA), 'too early').toEqual(refused);
  expect(appoint(ANNA, MARSHAL, ANNA), 'the king himself').toEqual(refused);

  // A player who gets another post leaves the first. Both posts are then locked for an hour.
  appoint(ANNA, MARSHAL, BORIS);
  expect(postOf(server, BORIS)).toBe(MARSHAL);
  // Moving Boris to Marshal also stamped the post he left, so Chancellor is locked although it is
  // vacant.
  expect(appoint(ANNA, CHANCELLOR, CLARA)).toEqual(refused);
  server.now += HOUR;
  appoint(ANNA, CHANCELLOR, CLARA);
  expect(postOf(server, CLARA)).toBe(CHANCELLOR);
  const cityBonus = () => bonusesOf(players[CLARA - 1], 'city');
  expect(cityBonus()).toContain('bt_500');
  // Uid 0 dismisses the holder. The lock applies only to appointments, so this works right after
  // Clara got the post.
  appoint(ANNA, CHANCELLOR, 0);
  expect(postOf(server, CLARA)).toBe(0);
  expect(cityBonus()).not.toContain('bt_500');
});

it('refuses to change a post without power over it, or whose holder the player has not yet seen', () => {
  const [TREASURER, HERALD] = [4, 5];
  appoint(ANNA, CHANCELLOR, BORIS);
  appoint(ANNA, MARSHAL, CLARA);
  // Boris has power over Herald, but Clara would have to leave Marshal for it, which is outside
  // his power. Clara therefore keeps her post.
  expect(appoint(BORIS, HERALD, CLARA)).toBe(MAY_NOT_REMOVE_TEXT);
  expect(postOf(server, CLARA)).toBe(MARSHAL);
  server.now += HOUR;
  appoint(ANNA, HERALD, CLARA);
  // Anna moved Clara to Herald at this very moment, which Boris can't have seen. The first request
  // changes that post directly; the second would take Clara out of it, so the post she leaves is
  // checked as well.
  expect([appoint(BORIS, HERALD, 0), appoint(BORIS, TREASURER, CLARA)]).toEqual([Text.POST_CHANGED, Text.POST_CHANGED]);
  // A few seconds later the change counts as seen, and the same dismissal succeeds.
  server.now += 5;
  appoint(BORIS, HERALD, 0);
  expect(postOf(server, CLARA)).toBe(0);
  expect(mailboxOf(players[CLARA - 1], server.now).mails.at(-1)!.text).toMatch('no longer Herald');
});

it('notifies the former king and his ministers by mail when a new king rules', () => {
  appoint(ANNA, MARSHAL, CLARA);
  ask(BORIS, 'ProtoFaction_FactionCreateReq', { name: 'Bears', iconName: 'BRS', iconStr: '1100:1:#ffffff' });
  const ranks = [legionOf(context(BORIS))!.uid];
  // A finished final whose first rank is Boris's legion makes that legion the winner of the
  // throne.
  changeWar(server).rounds.push({ contest: Contest.LEGIONS, stage: FINAL_STAGE, scores: [], ranks });
  // The winner differs from the ruling legion, so the king is updated without waiting for a full
  // minute. The new legion starts with empty posts, which costs Clara hers too.
  passSecond(server);
  const letters = players.map((player) =>
    mailboxOf(player, server.now)
      .mails.map(({ text }) => text)
      .join(''),
  );
  expect(postOf(server, BORIS)).toBe(KING);
  expect(letters).toEqual([expect.stringMatching('no longer King'), '', expect.stringMatching('no longer Marshal')]);
});

it('notifies all players of the first king', () => {
  const sentNames: string[] = [];
  Object.assign(server, { pushToAll: (name: string) => sentNames.push(name) });
  server.now += 60;
  // Puts the court back to the state before its first king, so that the next login crowns one.
  courtOf(server).legion = 0;
  courtOf(server).posts = {};
  sendAtLogin(context(BORIS));
  // The second login finds a ruling legion and adds nothing to the list, so the three names below
  // all come from Boris's login.
  sendAtLogin(context(CLARA));
  expect(sentNames).toEqual([
    'ProtoFaction_FactionGetFactionSimpleInfoReq',
    'ProtoMinister_MinisterGetInfoReq',
    'ProtoMinister_MinisterGetWorshipReq',
  ]);
});

it('accepts one respect and one message a day, and lets the king promote players who hold a post', () => {
  expect(gift(BORIS, MESSAGE, 'Long live the king'), 'without a post').toEqual(refused);
  expect(gift(ANNA, RESPECT), 'the king himself').toEqual(refused);
  expect(gift(BORIS, RESPECT).respectTimes).toBe(1);
  expect(gift(BORIS, RESPECT)).toEqual(refused);
  // `infos` is a JSON text keyed by uid; the keys tell whose entries the player receives.
  const uidsSentTo = (uid: number) => Object.keys(JSON.parse(gift(uid, ASK).infos));
  expect([uidsSentTo(BORIS), uidsSentTo(CLARA)], 'players without a post are sent only to themselves').toEqual([
    [String(BORIS)],
    [],
  ]);
  appoint(ANNA, MARSHAL, BORIS);
  expect(uidsSentTo(CLARA)).toEqual([String(BORIS)]);
  gift(BORIS, MESSAGE, 'Long live the king');
  expect(gift(BORIS, MESSAGE, 'Again')).toEqual(refused);

  expect(gift(BORIS, FAVOUR, String(BORIS)), 'not the king').toEqual(refused);
  expect(gift(ANNA, FAVOUR, String(CLARA)), 'without a post').toEqual(refused);
  const { graceTimes, infos } = gift(ANNA, FAVOUR, String(BORIS));
  expect(graceTimes).toBe(1);
  expect(JSON.parse(infos)[BORIS]).toMatchObject({ posLv: 102, gt: 1, allGt: 1, rt: 1, text: 'Long live the king' });
  expect(gift(ANNA, FAVOUR, String(BORIS))).toEqual(refused);
  server.now += DAY;
  // `gt` covers one day only: it was 1 after the favour and is 0 on the next day. The king's count
  // starts again too, so the next favour gives 1, not 2.
  expect(JSON.parse(gift(CLARA, ASK).infos)[BORIS].gt).toBe(0);
  expect(gift(ANNA, FAVOUR, String(BORIS)).graceTimes).toBe(1);
});

it('limits the favours of a day, also after a change of the king', () => {
  appoint(ANNA, MARSHAL, BORIS);
  expect(gift(ANNA, FAVOUR, String(BORIS)).graceTimes).toBe(1);
  const [wolves] = everyLegion(server);
  addMember(server, wolves, players[CLARA - 1]);
  // Swaps the jobs of Anna and Clara, which makes Clara the leader. The same legion goes on
  // ruling, so the court keeps its other posts and only the king changes.
  [wolves.members[ANNA].job, wolves.members[CLARA].job] = [4, 1];
  crownKing(server);
  expect(postOf(server, CLARA)).toBe(KING);
  // Clara has granted nothing yet, but the count belongs to the court and not to the king: Anna's
  // favour is the 1, and Clara's own makes it 2.
  expect(gift(CLARA, ASK).graceTimes).toBe(1);
  // Anna lost her post with the crown, and a favour needs a player who holds one.
  appoint(CLARA, CHANCELLOR, ANNA);
  expect(gift(CLARA, FAVOUR, String(ANNA)).graceTimes).toBe(2);
});

it('raises the level of a power only after the king has put the powers in force', () => {
  // Each player raises his own powers, so Boris can do this without a post. `item` is the post
  // whose power goes up.
  const raiseLevel = () => ask(BORIS, 'ProtoMinister_MinisterPowerUpgradeReq', { item: KING });
  bagOf(players[BORIS - 1])[LETTER_OF_PATENT] = 50;
  expect(raiseLevel()).toEqual(refused);
  expect(ask(BORIS, 'ProtoMinister_MinisterPowerActivateReq')).toEqual(refused);
  ask(ANNA, 'ProtoMinister_MinisterPowerActivateReq');
  // Boris starts at the first level of the king's power, 101, and gets 102; his power for
  // Chancellor stays at its first level, 201. The step costs 20 letters, which leaves 30 of 50.
  expect(raiseLevel().ministerPowers).toMatchObject({ [KING]: 102, [CHANCELLOR]: 201 });
  expect(bagOf(players[BORIS - 1])[LETTER_OF_PATENT]).toBe(30);
  expect(raiseLevel(), 'not enough letters of patent').toEqual(refused);
});

it('lets the king double the reward of some daily missions', () => {
  const missions = () => ask(BORIS, 'ProtoFaction_FactionGetPublicMissionReq').factionMissions;
  const double = (uid: number, id: number) => ask(uid, 'ProtoFaction_FactionDoubleRewardReq', { id });
  // Picks missions with a plain reward, so that a doubled one must show exactly 2.
  const plain = missions().filter(({ ratio }) => ratio === 1);
  const [{ id }] = plain;
  expect(double(BORIS, id), 'not the king').toEqual(refused);
  expect(double(ANNA, id)).toEqual({});
  expect(missions().find((one) => one.id === id)!.ratio).toBe(2);
  expect(double(ANNA, id), 'twice').toEqual(refused);
  server.now += DAY;
  expect(missions().every(({ ratio }) => ratio < 4)).toBe(true);
});

it('lets a hymn strengthen the whole legion, or all players if its user holds a post at the court', () => {
  const OF_LEGION = 30115;
  const OF_REALM = 30160;
  for (const one of players) Object.assign(bagOf(one), { [OF_LEGION]: 1, [OF_REALM]: 1 });
  const use = (uid: number, itemId: number) =>
    ask(uid, 'ProtoItem_ItemUseItemReq', { itemInfo: [{ itemId, num: 1n, buyNum: 0, shopId: 0 }], itemDefStr: '' });
  // The keys are the kinds of buff in effect; a player who has never had one gives an empty list.
  const buffs = (uid: number) => Object.keys(players[uid - 1].slice('itemBuffs', () => ({})));
  expect(use(BORIS, OF_LEGION), 'without a legion').toEqual(refused);
  expect(use(BORIS, OF_REALM), 'without a post').toEqual(refused);
  // Clara joins the legion while Boris stays outside, so the next hymn must reach her and pass him
  // by.
  addMember(server, everyLegion(server)[0], players[CLARA - 1]);
  use(ANNA, OF_LEGION);
  expect([ANNA, BORIS, CLARA].map(buffs)).toEqual([['21'], [], ['21']]);
  // Only Boris counts as connected here. Anna still gets the buff of her own hymn, although she is
  // not in this list.
  Object.assign(server, { everyone: [{ player: players[BORIS - 1], push() {} }] });
  use(ANNA, OF_REALM);
  expect([ANNA, BORIS].map(buffs), 'in addition to the hymn of the legion').toEqual([['21', '22'], ['22']]);
});
