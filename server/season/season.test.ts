/*
 * Runs the seasons of a simulated world through the real request handlers: work is counted, goals
 * are claimed, and rankings and prizes follow when the clock passes the end. Each test gets a new
 * player and server, and drives them by changing `server.now`, by `passSecond`, which lets work
 * that is due happen, and by requests sent through `ask`. The imports without names matter, since
 * loading those modules registers the handlers and the settlements.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { SERVER_RANKING } from '../../src/pvp/season/seasonRules';
import type { Reply } from '../../src/proto/Proto';
import { startSeason, seasonAt } from '../core/season';
import { Context } from '../core/Context';
import { FIRST_UID } from '../core/uids';
import { countDeed, Deed } from '../tasks/deeds';
import '../cities/cityBattleRequests';
import '../profile/login';
import '../troops/groupRequests';
import '../troops/warRequests';
import '../legion/legion';
import { attributesOf, FOOD, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { cityById } from '../cities/cities';
import { beginWar, handOver } from '../cities/cityWars';
import { legionOf } from '../legion/legions';
import { Side } from '../../src/worldmap/cityRules';
import '../social/rankings';
import './seasonRequests';
import './seasonGoals';
import './seasonEnds';
import { groupsOf, newGroup } from '../troops/groups';
import { addFollowingChanges, sendAtLogin } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { mailboxOf } from '../social/mailbox';
import type { Player } from '../core/Player';
import { partOf, Work, countSeasonWork } from './rivalry';
import { contributors } from './serverRankings';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { type TestServer, worldOf } from '../testing/worldOf';
import { type Ask, replyTo } from '../testing/answerOf';

const OPENED = 20_000 * DAY;

let player: Player;
let others: Player[];
let server: TestServer;

const ask: Ask = (name, request) => replyTo(name, request, new Context(server, player));

const login = () => ask('ProtoPlayer_PlayerLoginReq', { loginAdd: '' });

/** Calls `push`, and returns the message about the season that it has added to the context. */
function seasonMessage(push: (context: Context) => void) {
  // A new context for each call, so that a message found here was added by this `push` and not by
  // an earlier one. The result is undefined if nothing was added.
  const context = new Context(server, player);
  push(context);
  return context.pushesAfterReply.find(({ name }) => name === 'ProtoFourWar_FourWarWgbyReq')?.body as
    | Reply<'ProtoFourWar_FourWarWgbyReq'>
    | undefined;
}

beforeEach(() => {
  player = newPlayer(FIRST_UID + 7);
  others = [];
  server = worldOf(() => [player, ...others], {
    now: OPENED,
    openedAt: OPENED,
    // A getter, because the season depends on the clock: a test that changes `server.now` gets the
    // matching season without setting it.
    get season() {
      return seasonAt(server);
    },
  });
});

it('runs a whole season: counts deeds, pays goals once, pays the best, and resets everything for the next season', () => {
  expect([login().scope, server.season]).toEqual([undefined, null]);
  // The number before the first bar is the season's issue: 0 before any season, then 1 and 2
  // further down.
  expect(login().fourwarInfo[2]).toMatch(/^0\|Highmoor\|/);
  server.now = OPENED + 42 * DAY + 6 * HOUR;
  passSecond(server);
  const { scope, fourwarInfo } = login();
  expect([scope, fourwarInfo[2]]).toEqual([1, '1|Highmoor|1102:2:#f1d7cf']);
  expect(seasonMessage(sendAtLogin)).toMatchObject({ cover: true, dts: [{ k: 'own' }, { k: 'server' }, { k: 'all' }] });

  // A goal is paid only once, and only after it is reached.
  const claim = (type = 'ach') => ask('ProtoFourWar_FourWarWgbyReq', { type, id: 10201 });
  expect(() => claim()).toThrow('refused');
  countDeed(new Context(server, player), Deed.BATTLE_WON, 50);
  expect(seasonMessage(addFollowingChanges)?.dts[0].records).toContainEqual({ tk: 'season', k: '20002', v: 50 });
  expect(claim().dts[0].history.season.his).toEqual({ ach_10201: 1 });
  // The first type repeats the claim that has just been paid. The others are no types of goals;
  // 'constructor' is a name that ordinary objects inherit, so finding a property of that name must
  // not be enough.
  for (const type of ['ach', 'a1', 'constructor']) expect(() => claim(type), type).toThrow('refused');
  const { rank } = ask('ProtoCrossRank_CrossRankInfoReq', { rankType: 2, count: 50 });
  expect(rank?.own).toMatchObject({ rank: 1, value: 50 });
  const servers = ask('ProtoCrossRank_CrossRankInfoReq', { rankType: SERVER_RANKING.type, count: 4 }).rank!;
  expect([servers.templateRank.length, servers.own?.name]).toEqual([4, 'Riverlands']);
  expect(() => ask('ProtoCrossRank_CrossServerResultReq')).toThrow('refused');

  // The season ends correctly without any requests on the other days.
  countDeed(new Context(server, player), Deed.BATTLE_WON, 5000);
  // The clock jumps over both the time of the shared goals and the end of the season, so a single
  // `passSecond` has to settle both.
  server.now = OPENED + 56 * DAY + 6 * HOUR;
  passSecond(server);
  expect(login()).toMatchObject({ crossShowState: true });
  const { fourRank, gloryList, issue } = ask('ProtoCrossRank_CrossServerResultReq');
  expect([issue, fourRank.length, gloryList.map(({ name }) => name)]).toEqual([1, 4, [`Lord ${player.uid}`]]);
  expect(Number(fourRank[0].value)).toBeGreaterThan(Number(fourRank[3].value));
  const titles = mailboxOf(player, server.now).mails.map(({ title }) => title);
  // 'Riverlands' is this server's name, which serves as the title of the prize for its place among
  // the four. Other mails may be there as well.
  expect(titles).toEqual(expect.arrayContaining(['Banners Everywhere', 'Contribution', 'Riverlands']));
  // Another second must not pay again, so the number of mails stays the same.
  passSecond(server);
  expect(mailboxOf(player, server.now).mails).toHaveLength(titles.length);
  // Between seasons `partOf` adds 0.5 to the issue, so the record of season 1 is out of date and
  // its unclaimed rewards fall due. The pushes are repeated to show that they arrive in one mail
  // only.
  for (let i = 0; i < 2; i++) for (const push of [sendAtLogin, addFollowingChanges]) seasonMessage(push);
  const unclaimed = mailboxOf(player, server.now).mails.filter(({ text }) => text.includes('Goals of the season'));
  expect(unclaimed.map(({ rewards }) => rewards)).toEqual([expect.stringContaining('3:')]);
  expect(ask('ProtoFourWar_FourWarHistoryInfoReq', { season: 0 })).toMatchObject({ season: 1, total: 1 });
  ask('ProtoCrossRank_UpdateResultStateReq');
  expect(login()).toMatchObject({ crossShowState: false });

  server.now = OPENED + 98 * DAY + 6 * HOUR;
  expect(login().fourwarInfo[1]).toMatch(/^2\|/);
  // The new season has emptied both the counts and the season's claims, so the goal is refused
  // because it has to be reached again.
  expect(() => claim()).toThrow('refused');
});

it('checks achievements about the heroes in one group and about the level of monsters', () => {
  startSeason(server);
  const claim = (id: number) => () => ask('ProtoFourWar_FourWarWgbyReq', { type: 'ach', id });
  const heroes = Object.values(heroesOf(player)).slice(0, 3);
  const group = { uid: 1, heroes: heroes.map(({ uid }) => uid).join() };
  // Group 1 has one of the three heroes and group 2 has all of them, so a check that stopped at
  // the first group would see a single hero.
  Object.assign(groupsOf(player).all, { 1: { ...group, heroes: String(heroes[0].uid) }, 2: group });
  expect(claim(10301)).toThrow('refused');
  for (const hero of heroes) hero.star = 8;
  expect(claim(10301)).not.toThrow();

  // The level is part of the key, so ten hunts at level 11 and ten at level 12 are added up
  // separately.
  const beat = (level: number) => countSeasonWork(server, player.uid, Work.HUNT, 10, { [`10105_${level}`]: 10 });
  beat(11);
  expect(claim(20501)).toThrow('refused');
  beat(12);
  expect(claim(20501)).not.toThrow();
});

it('lets a legion of players lead the ranking of all four servers', () => {
  startSeason(server);
  Object.assign(attributesOf(player), { [LEVEL]: 24, [GOLD]: 1000, [VIP_LEVEL]: 2 });
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const { rank } = ask('ProtoCrossRank_CrossRankInfoReq', { rankType: 4, count: 10 });
  expect(rank!.own).toMatchObject({ name: 'Wolves', rank: 1 });
});

it('ranks the player first who has reached the same points earlier', () => {
  startSeason(server);
  others = [newPlayer(FIRST_UID + 8)];
  // Each earns 1 point for one battle, the other player after 60 seconds and `player` after 120.
  // Order by uid would give the opposite result, so the time has to decide.
  for (const { uid } of [...others, player]) {
    server.now += 60;
    countSeasonWork(server, uid, Work.BATTLE);
  }
  expect(contributors(server, server.season!).map(({ uid }) => uid)).toEqual([FIRST_UID + 8, FIRST_UID + 7]);
});

it('starts a season at once when a developer asks for it', () => {
  startSeason(server);
  // By the usual schedule there is no season at `OPENED`, as the first test shows, so this one
  // comes from the call.
  expect(server.season).toMatchObject({ issue: 1, start: OPENED, end: OPENED + 14 * DAY });
});

it('counts a city war when a group fights in it, not when the group is sent', () => {
  startSeason(server);
  Object.assign(attributesOf(player), { [LEVEL]: 24, [GOLD]: 1000, [VIP_LEVEL]: 2, [FOOD]: 1e6 });
  player.slice('campaign', () => ({ 1: { stars: Array(6).fill(3), heroStars: [], passedAt: 1, taken: [] } }));
  const [hero] = Object.keys(heroesOf(player));
  groupsOf(player).all[1] = Object.assign(newGroup(player, 1), { heroes: `${hero},-1,-1,-1,-1,-1` });
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  const city = cityById(server, 1)!;
  handOver(server, city, legionOf(new Context(server, player))!.uid);
  // A new record has an empty list of counts, so work that was never done is undefined and not 0.
  const wars = () => partOf(new Context(server, player)).counts[Work.CITY_WAR] ?? 0;
  ask('ProtoCityWar_CityWarEnterReq', { cityId: 1 });
  const send = () => ask('ProtoCityWar_CityWarDispatchGroupReq', { patchType: Side.DEFENCE, groupUid: 1 });
  const { groupUid } = send();
  ask('ProtoCityWar_CityWarRetreatSingleGroupReq', { groupUid });
  // The group has now been sent twice and withdrawn once. Counting at dispatch would give 2 here.
  send();
  expect(wars()).toBe(0);
  beginWar(server, city, 0);
  const attacker = { player: 0, group: 0, side: Side.ATTACK, power: 1e9 };
  city.troops.push(attacker);
  // The clock moves by one second per round, after `passSecond` has handled the present one, so no
  // second of the war is skipped.
  for (let i = 0; i < 200; i++, server.now++) passSecond(server);
  // One fight counts once, although the group was sent twice.
  expect(wars()).toBe(1);
});
