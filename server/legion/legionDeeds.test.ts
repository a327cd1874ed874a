/*
 * Sends requests of two members of one legion to the handlers and checks answers, pushes and
 * changed state. The imports without names are there for what those modules do when they load,
 * such as registering handlers. Before each test a new world is built in which Anna founds a
 * legion and Boris joins it, so no test depends on another. A refused request comes back as a
 * value, either `REFUSED` or the number of a text, and can be compared like any answer. Time
 * stands still unless a test changes `server.now`, and `passSecond` lets the server act on it.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attributesOf, GOLD, LEVEL, POWER, SILVER, VIP_LEVEL } from '../player/attributes';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import './crusades';
import '../cities/cityBattles';
import { Context } from '../core/Context';
import { openStages } from '../campaign/campaign';
import '../social/chatHistory';
import '../social/chatRequests';
import './harvest';
import './specialties';
import './legion';
import './personMissions';
import { heroesOf } from '../heroes/heroes';
import { landsOf } from '../home/city';
import '../home/manor';
import { askForHelp, openRequests } from './legionHelp';
import { legionOf } from './legions';
import { addMember } from './membership';
import { Deed, deedCountsOf } from '../tasks/deeds';
import '../social/mailRequests';
import { mailboxOf, MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { visitsOf } from '../player/visits';
import { passSecond } from '../core/seconds';
import { bagOf } from '../player/rewards';
import { specialtyOf } from '../cities/specialties';
import { row } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';
import './freedRewards';
import './legionLeaving';
import './crusadeBattles';
import { firstsOf } from './crusadeMessages';

const ANNA = 1;
const BORIS = 2;
/** Noon, in server seconds. */
const START = 1_700_049_600;
/** A city for crusades. */
const GOAL = 1001;
let server: TestServer;
let players: Player[];

/**
 * Uids start at 1 and the array at 0, so Boris with uid 2 is `players[1]`. A player added later
 * must have the next free uid.
 */
const player = (uid: number) => players[uid - 1];
/**
 * Each call makes a new context, which loses its pushes after the request. Tests that check pushes
 * keep one context of their own.
 */
const context = (uid: number) => new Context(server, player(uid));
const ask = <N extends RequestName>(uid: number, name: N, request?: Init<Request<N>>) =>
  answerOf(name, request, context(uid));

// The order matters: founding needs the VIP level and the gold set just before it, and Boris can
// join only a legion that exists. The flag must have the form "background:sign:colour", or the
// founding is refused.
beforeEach(() => {
  players = [ANNA, BORIS].map(newPlayer);
  server = worldOf(() => players, { now: START, openedAt: START });
  for (const one of players) Object.assign(attributesOf(one), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2 });
  ask(ANNA, 'ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  ask(BORIS, 'ProtoFaction_FactionJoinReq', { factionUid: legionOf(context(ANNA))!.uid, state: 1 });
});

it('a crusade needs the right and a free hour, and rewards each member once', () => {
  const plan = (startTime: number) =>
    ask(ANNA, 'ProtoFactionCrusadeCity_CrusadeCreateReq', { cityId: GOAL, startTime: BigInt(startTime), slogan: '' });
  openStages(player(ANNA), row('CITY', GOAL)!.preCity + 1, 0);
  expect(plan(server.now + HOUR)).toBeUndefined();
  expect(plan(server.now + 5 * HOUR)).toBe(Text.CONDITIONS_NOT_MET);
  // The plan is announced in the legion's chat as "city:legion:start". With the start an hour
  // after noon, the last part is 1700049600 + 3600 = 1700053200.
  expect(ask(BORIS, 'ProtoChat_ChatGetMsgReq', { channelId: 2, messageId: -1n })).toMatchObject({
    chatMessages: [
      { lineId: 67, lineValue: `${GOAL}:${legionOf(context(ANNA))!.uid}:${server.now + HOUR}`, factionName: 'Wolves' },
    ],
  });
  const list = () => ask(BORIS, 'ProtoFactionCrusadeCity_CrusadeGetCityInfoReq');
  const [{ crusadeCityUid }] = list().crusadeCityInfos;
  ask(BORIS, 'ProtoFactionCrusadeCity_CrusadeResponseReq', { crusadeCityUid: BigInt(crusadeCityUid), status: 1 });
  // Such power leaves no doubt about who wins the battle.
  for (const one of players) attributesOf(one)[POWER] = 1e12;

  // The crusade begins now, and from here on its participants cannot be removed from the legion.
  server.now += HOUR;
  expect(ask(ANNA, 'ProtoFaction_FactionKickFactionMemberReq', { playerUid: 2n })).toBe(Text.NOT_IN_CRUSADE);
  // Plays five minutes second by second: the server acts on the current second before the clock
  // moves on.
  for (let i = 0; i < 300; i++, server.now++) passSecond(server);
  // Only Boris has sent a response, yet two are counted, because Anna takes part as the one who
  // planned the crusade.
  expect(list().crusadeCityInfos[0]).toMatchObject({ responseNum: 2, crusadeResult: 1 });
  const claim = () => ask(BORIS, 'ProtoFaction_FactionGetCityResetAwardReq', { cityId: GOAL });
  const gold = attributesOf(player(BORIS))[GOLD];
  // The array runs both claims in order: the first succeeds and the second is refused. The gold
  // must therefore grow by 100 once, not twice.
  expect([claim(), claim()]).toEqual([{ cityId: GOAL }, REFUSED]);
  expect(attributesOf(player(BORIS))[GOLD]).toBe(gold + 100);
  // This player joins after the victory, so he must get neither the reward nor the mark of a first
  // conquest.
  const away = newPlayer(3);
  players.push(away);
  visitsOf(away).lastDay = 1;
  addMember(server, legionOf(context(ANNA))!, away);
  // Two hours later the city is reset and its crusades are forgotten. Rewards that nobody has
  // claimed by then go out by mail, so Boris, who has claimed his, gets no mail.
  server.now += 2 * HOUR;
  passSecond(server);
  expect(cityById(server, GOAL)).toMatchObject({ freed: null, crusades: {} });
  const mails = players.map((one) =>
    mailboxOf(one, server.now).mails.filter(({ title }) => title.startsWith('The freeing')),
  );
  expect(mails, 'Anna gets her unclaimed reward by mail').toMatchObject([
    [{ rewards: expect.stringContaining(`3:${GOLD}:`) }],
    [],
    [],
  ]);
  expect(players.map(firstsOf), 'the reward of a first conquest is given once').toEqual([[GOAL], [GOAL], []]);
});

it('sends heroes on a limited number of missions a day, which end by themselves or for gold', () => {
  const info = () => ask(ANNA, 'ProtoFaction_FactionGetPersonMissionInfoReq');
  const [first] = info().missions;
  const { num, time } = row('FACTION_PERSON_MISSION', first.id)!;
  const uids = Object.keys(heroesOf(player(ANNA)));
  const send = (id: number, team: string[]) =>
    ask(ANNA, 'ProtoFaction_FactionDispatchMissionReq', { id, heroUid: team.join(',') });
  const claim = (type = 0) => ask(ANNA, 'ProtoFaction_FactionGetPersonRewardReq', { id: first.id, type });
  expect(send(first.id, uids.slice(0, num - 1))).toBe(REFUSED);
  // These are names that every plain object inherits. A lookup that accepted inherited properties
  // would take them for heroes, so they must be refused like unknown uids.
  expect(send(first.id, ['constructor', 'toString', 'valueOf', 'hasOwnProperty', '__proto__'].slice(0, num))).toBe(
    REFUSED,
  );
  expect(send(first.id, uids.slice(0, num))).toMatchObject({ finishTime: server.now + time });
  // An empty `heroStr` marks a mission without a team. The list sent here includes the heroes who
  // are already away on the first mission.
  expect(send(info().missions.find(({ heroStr }) => !heroStr)!.id, uids)).toBe(REFUSED);
  expect(claim()).toBe(REFUSED);
  const gold = attributesOf(player(ANNA))[GOLD];
  // Type 1 ends the mission at once for gold, while the plain claim above is refused until the
  // time is up.
  expect(claim(1)).toMatchObject({ id: first.id });
  expect(attributesOf(player(ANNA))[GOLD]).toBeLessThan(gold);
  expect(info().finishTimes).toBe(1);
  server.now += DAY;
  expect(info().finishTimes).toBe(0);
});

it('each mission updates the number left today, and without any left no new offer can be bought', () => {
  const aDay = row('USERLV', 20)!.factionMissionNum;
  // All requests of this test share one context, so that `done` can read the count from the newest
  // push.
  const own = context(ANNA);
  const done = () => (own.pushesAfterReply.at(-1)!.body as { finishTimes: number }).finishTimes;
  const offer = () => answerOf('ProtoFaction_FactionRefreshPersonMissionReq', {}, own);
  attributesOf(player(ANNA))[GOLD] = 10_000;
  for (let sent = 1; sent <= aDay; sent++) {
    const { missions } = offer() as { missions: { id: number }[] };
    const [{ id }] = missions;
    const heroUid = Object.keys(heroesOf(player(ANNA))).slice(0, row('FACTION_PERSON_MISSION', id)!.num);
    answerOf('ProtoFaction_FactionDispatchMissionReq', { id, heroUid: heroUid.join() }, own);
    // A mission counts from the moment when the heroes leave, before its reward is claimed.
    expect(done()).toBe(sent);
    // Ending the mission for gold brings the heroes back, so the same ones can go again in the
    // next round.
    answerOf('ProtoFaction_FactionGetPersonRewardReq', { id, type: 1 }, own);
  }
  const gold = attributesOf(player(ANNA))[GOLD];
  // The array is filled from left to right, so the gold is read after the refused offer and must
  // be unchanged.
  expect([offer(), attributesOf(player(ANNA))[GOLD]]).toEqual([Text.NO_MISSION_LEFT, gold]);
});

it('each letter to the legion updates the number left today', () => {
  const ownContext = context(ANNA);
  const letter = { type: MailKind.LEGION, playerUid: [], mailTitle: 'To all', mailContent: 'Come' };
  answerOf('ProtoMail_MailWriteMailReq', letter, ownContext);
  // The array must match in length too, so one letter causes exactly one push.
  expect(ownContext.pushesAfterReply).toMatchObject([{ body: { info: { mcount: 1 } } }]);
});

it('each member harvests only what has grown since he joined', () => {
  const levy = () => ask(BORIS, 'ProtoFaction_FactionHarvestReq');
  server.now += 3 * HOUR;
  expect(levy()).toBe(REFUSED);
  // The city arrives after the three hours, yet the harvest succeeds at once: the time counts for
  // the member, not from the conquest.
  handOver(server, cityById(server, 1)!, legionOf(context(ANNA))!.uid);
  const silver = attributesOf(player(BORIS))[SILVER];
  expect(levy().rewardStr).toContain(`3:${SILVER}:`);
  expect(attributesOf(player(BORIS))[SILVER]).toBeGreaterThan(silver);
  expect(levy()).toBe(REFUSED);
});

it("each member gets the specialties of the legion's cities once a day", () => {
  const take = () => ask(BORIS, 'ProtoFaction_FactionGetSpecialtyBoxReq');
  expect(take()).toBe(REFUSED);
  handOver(server, cityById(server, 1)!, legionOf(context(ANNA))!.uid);
  // The expected specialty depends on the time, so it is worked out for the same moment as the
  // request.
  const { itemId, itemNum } = specialtyOf(1, server.now);
  expect(take()).toEqual({ rewardStr: `3:${itemId}:${itemNum}` });
  expect([bagOf(player(BORIS))[itemId], take()]).toEqual([itemNum, REFUSED]);
  server.now += DAY;
  expect(take()).not.toBe(REFUSED);
});

it('in a season members harvest each city separately, which lowers its stock', () => {
  Object.assign(server, { season: { issue: 1, start: server.now, end: server.now + DAY } });
  const harvest = (uid: number, cityId = 0) => ask(uid, 'ProtoFaction_FactionHarvestReq', { cityId });
  for (const id of [1, 2]) handOver(server, cityById(server, id)!, legionOf(context(ANNA))!.uid);
  server.now += 2 * HOUR;
  // Two harvests of 3 % each, and 10 % more for the leader because of the legion's fame.
  expect(harvest(ANNA, 1)).toMatchObject({ rewardStr: expect.stringContaining(`3:${SILVER}:1320`) });
  // The stock falls by 3 for each of the two harvests, from 100 to 94.
  expect([harvest(ANNA, 1), cityById(server, 1)!.stock]).toEqual([REFUSED, 94]);
  // Without a city the request covers all cities of the legion, so both now show the current time.
  expect(harvest(ANNA)).toMatchObject({ infos: [{ lastLevyTime: server.now }, { lastLevyTime: server.now }] });
  // Two hours would take 6 from the stock, but only 1 is left, a third of one harvest. A full one
  // gives 1320 / 1.1 / 2 = 600 silver, so Boris gets about 200.
  Object.assign(cityById(server, 1)!, { stock: 1 });
  const { rewardStr, infos } = harvest(BORIS, 1) as { rewardStr: string; infos: { lastLevyTime: number }[] };
  expect(rewardStr).toMatch(/^3:10002:2\d\d,/);
  // The remaining stock was worth a third of a harvest. The other two thirds can be harvested later.
  expect(infos[0].lastLevyTime).toBe(server.now - 2 * HOUR + HOUR / 3);
});

it('counts each request for help only once', () => {
  const legion = legionOf(context(ANNA))!;
  askForHelp(server, legion, { player: ANNA, land: 0, build: 0, tech: 1, level: 1, until: server.now + HOUR });
  const [{ id }] = openRequests(server, legion);
  const help = (helpId: number[]) => ask(BORIS, 'ProtoFaction_FactionHelpReq', { helpId });
  // The same id 500 times over must earn merit for a single act of help, and sending it all again
  // must add nothing to the deeds.
  expect(help(Array(500).fill(id))).toMatchObject({ exploit: 10 });
  help(Array(500).fill(id));
  expect(deedCountsOf(player(BORIS))[Deed.HELPED_MEMBER]).toBe(1);
});

it('help shortens only the level for which it was requested, not the next one', () => {
  const legion = legionOf(context(ANNA))!;
  // `hall` is the land itself, not a copy, so the test sees at once what the help does to `end`.
  const hall = Object.assign(landsOf(player(ANNA))[1], { end: server.now + HOUR });
  const askNow = () =>
    askForHelp(server, legion, {
      ...{ player: ANNA, land: 1, build: hall.build, tech: 0 },
      ...{ level: hall.level, until: hall.end },
    });
  askNow();
  // The first request now names a level that the building has passed, and only the second one
  // fits.
  hall.level++;
  askNow();
  const helpId = openRequests(server, legion).map(({ id }) => id);
  ask(BORIS, 'ProtoFaction_FactionHelpReq', { helpId });
  // One act of help takes 120 seconds off, which leaves 3480 of 3600. If the outdated request
  // counted as well, less would remain.
  expect(hall.end).toBe(server.now + HOUR - 120);
});
