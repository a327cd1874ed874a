/*
 * Plays a legion's shared activities through the game's own requests and checks the replies,
 * mails, gold and owed rewards that follow. A legion of Anna and Boris is set up anew before each
 * test. `ask` sends a request as one player, while `give`, `countDeed` and `handOver` bring about
 * results without the play that normally leads to them. Time moves when a test changes
 * `server.now`, and work due at the end of a day or week is done by a following `passSecond`.
 * Imports without names are needed for their side effects, such as registering request handlers.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR, WEEK } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { ItemId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attemptsLeft, useAttempts } from '../modes/attempts';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL, SILVER } from '../player/attributes';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import { Context } from '../core/Context';
import { countDeed, Deed, deedCountsOf } from '../tasks/deeds';
import '../modes/interior';
import './legion';
import './legionBoss';
import './legionMissions';
import './legionRace';
import './legionWheel';
import './crusades';
import './harvest';
import './specialties';
import { bringGift } from './legionGifts';
import './personMissions';
import '../profile/vipRequests';
import { heroesOf } from '../heroes/heroes';
import { teamsOf } from '../heroes/teams';
import { legionOf } from './legions';
import { mailboxOf } from '../social/mailbox';
import { awardFor } from '../social/rankPrizes';
import type { Player } from '../core/Player';
import { give, countInBag } from '../player/rewards';
import { owedTo } from '../core/records';
import { passSecond } from '../core/seconds';
import { row } from '../core/tables';
import { weekStart } from '../core/weekly';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';
import '../cities/troopMoves';
import './freedRewards';
import './legionBossAttacks';
import './legionLeaving';

/**
 * The uids must be consecutive and start with Anna's, because `player` uses the distance from
 * `ANNA` as the index in `players`. Boris is at 10002 - 10001 = 1, and Clara must be pushed third
 * to be found at 2.
 */
const ANNA = 10_001;
const BORIS = 10_002;
const CLARA = 10_003;
/**
 * The same number is the type of the battle, the key of the team in `teamsOf`, the row of
 * `PURCHASE` and the key for counting attempts.
 */
const BOSS = BattleType.COMBAT_TYPE_LEGION_BOSS;
/** `job` of heroes who ride. */
const RIDER = 2;
/** A Wednesday at noon, in server seconds. */
const START = 1_700_049_600;
/**
 * Both are replaced before each test. The server gets the players through a function, so it also
 * finds those that a test pushes later.
 */
let server: TestServer;
let players: Player[];

const player = (uid: number) => players[uid - ANNA];
const context = (uid = ANNA) => new Context(server, player(uid));
/**
 * A refused request does not throw here: its error, such as `REFUSED` or a `Text`, is returned in
 * place of the reply, so tests can compare it directly.
 */
const ask = <N extends RequestName>(name: N, request?: Init<Request<N>>, uid = ANNA) =>
  answerOf(name, request, context(uid));
/**
 * Pairs of title and rewards, because tests look for mails by title and then check what is
 * attached.
 */
const mailsOf = (uid = ANNA) => mailboxOf(player(uid), server.now).mails.map(({ title, rewards }) => [title, rewards]);

// Levels and gold are set before the requests that found and join the legion. Anna founds it,
// which gives her the post she needs to dismiss Boris in later tests.
beforeEach(() => {
  players = [ANNA, BORIS].map(newPlayer);
  server = worldOf(() => players, { now: START });
  for (const one of players) Object.assign(attributesOf(one), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2 });
  ask('ProtoFaction_FactionCreateReq', { name: 'Wolves', iconName: 'WLV', iconStr: '1100:1:#ffffff' });
  ask('ProtoFaction_FactionJoinReq', { factionUid: legionOf(context())!.uid, state: 1 }, BORIS);
  passSecond(server);
});

// Follows one boss over a day and a week: three attacks bring it to about 0.9, an attack on the
// next day beats it, and a new week starts again with boss 0.
it('attacks add up until a boss is beaten, and unclaimed boxes come by mail at the end of the week', () => {
  for (const hero of Object.values(heroesOf(player(ANNA)))) Object.assign(hero, { level: 100, star: 10 });
  const info = () => ask('ProtoFactionBoss_FactionBossGetMainInfoReq', { enterInterface: true });
  const fight = (instId = 0) => ask('ProtoCampaign_CampaignBatValidReq', { type: BOSS, instId, params: '' });
  const open = (site: number, type: number, uid = ANNA) =>
    ask('ProtoFactionBoss_FactionBossDrawRewardReq', { instId: 0, site, type }, uid);
  // Boss 0 is the current one, so an attack on boss 1 is answered with `HAS_CHANGED`. No box can
  // be opened before the first attack.
  expect([fight(1), open(1, 1)]).toEqual([Text.HAS_CHANGED, REFUSED]);
  for (let i = 0; i < 3; i++) expect(fight().type).toBe(BOSS);
  expect(fight()).toBe(REFUSED);
  const { instId, ratio } = info();
  expect(instId).toBe(0);
  // With one digit of precision, `toBeCloseTo` accepts values less than 0.05 away, so between 0.85
  // and 0.95. The boss must survive the day for the next steps to work.
  expect(ratio).toBeCloseTo(0.9, 1);
  expect(open(4, 1)).toBe(REFUSED);
  expect(open(1, 1).reward).toContain(`3:${SILVER}:`);
  expect(info().reward).toBe('0_1');
  // The elements are evaluated in order: the first call takes the box, and the second finds it
  // taken.
  expect([open(0, 2).reward !== '', open(0, 2)]).toEqual([true, REFUSED]);

  server.now += DAY;
  fight();
  expect(info()).toMatchObject({ instId: 1, ratio: 0, clearanceTimes: 1 });
  server.now += WEEK;
  passSecond(server);
  expect(info()).toMatchObject({ instId: 0, ratio: 0, reward: '' });
  expect(mailsOf().filter(([title]) => title === "Chests of the legion's boss")).toHaveLength(1);
  // Boris has neither attacked nor opened a box, yet he is owed the boxes that the legion's
  // attacks have earned.
  expect(mailsOf(BORIS).find(([title]) => title === "Chests of the legion's boss")![1]).toContain('3:10002:9000');
});

it('bosses last for all members, even after a day on which only one member attacked', () => {
  // Anna and Boris are already members, so the loop below adds the 16 others, in the order of
  // their uids as `player` requires.
  const uids = Array.from({ length: 18 }, (_, i) => ANNA + i);
  for (const uid of uids.slice(2)) {
    players.push(newPlayer(uid));
    attributesOf(player(uid))[LEVEL] = 20;
    ask('ProtoFaction_FactionJoinReq', { factionUid: legionOf(context())!.uid, state: 1 }, uid);
  }
  // Starts at the beginning of a week, so that the three days of attacks fall into the same week
  // and the bosses are not reset between them.
  server.now = weekStart(server.now) + WEEK;
  for (const uid of uids) {
    const all = Object.values(heroesOf(player(uid)));
    for (const hero of all) Object.assign(hero, { level: 100, star: 10 });
    // Riders are not allowed against one of the bosses.
    const walkers = all.filter(({ id }) => row('HERO', id)!.job !== RIDER);
    teamsOf(player(uid))[BOSS] = walkers.map((hero) => hero.uid).join();
  }
  const boss = () => ask('ProtoFactionBoss_FactionBossGetMainInfoReq');
  // A refusal is a plain value without `type`, so the comparison gives false for it.
  const fight = (uid: number) =>
    ask('ProtoCampaign_CampaignBatValidReq', { type: BOSS, instId: boss().instId, params: '' }, uid).type === BOSS;
  for (const come of [uids, [ANNA], uids]) {
    // Each member attacks three times, but just the first result is checked: every member must
    // find a boss to attack, even if his later attacks are refused.
    expect(come.map((uid) => [fight(uid), fight(uid), fight(uid)][0])).not.toContain(false);
    server.now += DAY;
  }
  // Bosses are numbered from 0, so a number above 2 means that at least three were beaten.
  expect(boss().instId).toBeGreaterThan(2);
});

// Two attempts cost 40 gold, which leaves 960 of 1000. Boris uses the free attempts and one bought
// one, so 20 gold count as spent and 20 are owed to him. The refund is not added to his gold
// directly.
it('a member who leaves gets back the price of his unused attempts at the boss', () => {
  // A day must pass, or the request to leave would return the earliest time for leaving and keep
  // him in the legion.
  server.now += DAY;
  ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id: BOSS, num: 2 }, BORIS);
  const spent = () => deedCountsOf(player(BORIS))[Deed.SPENT];
  expect(spent()).toBeUndefined();
  useAttempts(context(BORIS), BOSS, row('PURCHASE', BOSS)!.freetime + 1);
  ask('ProtoFaction_FactionExitReq', {}, BORIS);
  expect([attributesOf(player(BORIS))[GOLD], spent()]).toEqual([960, 20]);
  expect(Object.values(owedTo(context(BORIS)))).toContainEqual([`3:${GOLD}:20`]);
});

// Each row has the title under which the reward is owed, and a function that earns it without
// Boris claiming it.
it.each<[string, () => void]>([
  ["Chests of the legion's boss", () => void ask('ProtoCampaign_CampaignBatValidReq', { type: BOSS, instId: 0 })],
  ["Goals of the legion's prestige", () => give(context(), '3:10027:250')],
  [
    'Helping Hands',
    () =>
      [Deed.GAVE_TO_LEGION, Deed.LEGION_MISSION, Deed.FOUGHT_BOSS].forEach((deed) => countDeed(context(), deed, 20)),
  ],
  ['Gifts of the legion', () => bringGift(server, legionOf(context())!, ANNA, 30251)],
  ['The harvest of the cities', () => handOver(server, cityById(server, 1)!, legionOf(context())!.uid)],
  [
    'The freeing of Millbrook',
    () => {
      cityById(server, 1)!.freed = { legion: legionOf(context())!.uid, player: ANNA, rewarded: [] };
    },
  ],
  [
    'Missions for the legion',
    () => {
      const { missions } = ask('ProtoFaction_FactionGetPersonMissionInfoReq', {}, BORIS);
      const [{ id }] = missions;
      // The mission demands a certain number of heroes, so exactly `num` of them are sent.
      const heroUid = Object.keys(heroesOf(player(BORIS)))
        .slice(0, row('FACTION_PERSON_MISSION', id)!.num)
        .join();
      ask('ProtoFaction_FactionDispatchMissionReq', { id, heroUid }, BORIS);
    },
  ],
])('a dismissed member gets the rewards that he could still claim, once: %s', (from, earn) => {
  for (const hero of Object.values(heroesOf(player(ANNA)))) Object.assign(hero, { level: 100, star: 10 });
  const { uid } = legionOf(context())!;
  // Waits a day because new members cannot be dismissed yet. It removes the reward from what is
  // owed, so that a second call sees just what the second dismissal has added.
  const dismissed = () => {
    server.now += DAY;
    ask('ProtoFaction_FactionKickFactionMemberReq', { playerUid: BigInt(BORIS) });
    const owed = owedTo(context(BORIS));
    const rewards = owed[from];
    delete owed[from];
    return rewards;
  };
  earn();
  expect(dismissed()?.join()).toContain('3:');
  if (from.startsWith('The harvest')) return;
  // The handler for dismissals sets no `freeAt`, unlike the one for leaving, so Boris can join
  // again at once. He earns nothing new, so the second dismissal must owe him nothing.
  ask('ProtoFaction_FactionJoinReq', { factionUid: uid, state: 1 }, BORIS);
  expect(dismissed()).toBeUndefined();
});

it('counts only the health that an attack has taken from the boss', () => {
  const [first] = Object.keys(heroesOf(player(ANNA)));
  // One hero who was not strengthened, and five empty places: too weak to beat the boss, but
  // strong enough to hurt it.
  teamsOf(player(ANNA))[BOSS] = `${first},-1,-1,-1,-1,-1`;
  ask('ProtoCampaign_CampaignBatValidReq', { type: BOSS, instId: 0, params: '' });
  const { ratio } = ask('ProtoFactionBoss_FactionBossGetMainInfoReq', { enterInterface: true });
  expect(ratio).toBeGreaterThan(0);
  expect(ratio).toBeLessThan(0.1);
});

it('sweeps attack with the teams that the council has chosen', () => {
  attributesOf(player(ANNA))[LEVEL] = 30;
  ask('ProtoPlayer_PlayerGetInteriorInfoReq');
  const team = Object.keys(heroesOf(player(ANNA)))
    .slice(0, 5)
    .join();
  const order = (teams: string) =>
    ask('ProtoPlayer_PlayerInteriorMopupReq', { atkInfo: { [FBInteriorID.JTSL]: `0_2_${teams}` } });
  expect(order('1,1')).not.toHaveProperty('awards');
  expect(order(team).awards[FBInteriorID.JTSL].awards).toContain(`3:${ItemId.WAR_MERIT}:`);
  // Of the three attempts of a day, the sweep has used two. The order with heroes that do not
  // exist has used none.
  expect(attemptsLeft(context(), BOSS)).toBe(1);
});

it("counts prestige for the legion and the member, and keeps the member's last week", () => {
  const info = () => ask('ProtoFaction_FactionGetPrestigeInfoReq');
  give(context(), `3:${ItemId.LEGION_PRESTIGE}:250`);
  expect(info()).toMatchObject({ prestige: 250, rank: 1, dayPrestige: 250 });
  const [FIRST_GOAL, SECOND_GOAL] = [11, 12];
  const claim = (id: number, uid = ANNA) => ask('ProtoFaction_FactionGetPrestigeRewardReq', { id }, uid);
  // 250 prestige reach the first goal but not the second. The goals depend on the legion's
  // prestige, so Boris can claim too, although Anna earned all of it.
  expect([claim(SECOND_GOAL), claim(FIRST_GOAL).id, claim(FIRST_GOAL), claim(FIRST_GOAL, BORIS).id]).toEqual([
    REFUSED,
    FIRST_GOAL,
    REFUSED,
    FIRST_GOAL,
  ]);
  server.now += WEEK;
  expect(info(), 'no place without prestige').toMatchObject({ prestige: 0, rank: 0, stage: '' });
  const member = ask('ProtoFaction_FactionGetMemberReq').members.find(
    ({ playerUid }: { playerUid: number }) => playerUid === ANNA,
  );
  expect(member).toMatchObject({ lastWeek: 250, thisWeek: 0 });
});

it('weekly prizes skip legions that no longer exist or have no points', () => {
  const clara = newPlayer(CLARA);
  players.push(clara);
  Object.assign(attributesOf(clara), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2 });
  for (const hero of Object.values(heroesOf(clara))) Object.assign(hero, { level: 100, star: 10 });
  ask('ProtoFaction_FactionCreateReq', { name: 'Bears', iconName: 'BRS', iconStr: '1100:1:#ffffff' }, CLARA);
  const fight = (uid: number) => ask('ProtoCampaign_CampaignBatValidReq', { type: BOSS, instId: 0, params: '' }, uid);
  // Counts mails whose rewards equal a first prize of either ranking. Mails stay in the box, so
  // the number grows over the weeks.
  const prizes = (uid: number) =>
    mailsOf(uid).filter(([, rewards]) => [20, 31].some((type) => awardFor(type, 1)!.reward === rewards)).length;
  give(context(CLARA), `3:${ItemId.LEGION_PRESTIGE}:500`);
  give(context(), `3:${ItemId.LEGION_PRESTIGE}:250`);
  fight(CLARA);
  server.now += DAY;
  // Clara is the last member, so her legion ends. It led with 500 prestige against 250, and the
  // first prize must now go to Anna's legion.
  ask('ProtoFaction_FactionExitReq', {}, CLARA);
  ask('ProtoFactionBoss_FactionBossGetMainInfoReq');
  server.now = weekStart(server.now) + WEEK;
  passSecond(server);
  expect(prizes(ANNA), 'for prestige alone').toBe(1);
  server.now = weekStart(server.now) + HOUR;
  fight(ANNA);
  server.now += WEEK;
  passSecond(server);
  // The second prize is for the boss alone, because the legion has earned no prestige in this
  // week.
  expect(prizes(ANNA)).toBe(2);
});

it('rewards taken in a world saved by an older version cannot be taken again in the same week', () => {
  const claim = (uid: number) => ask('ProtoFaction_FactionGetPrestigeRewardReq', { id: 11 }, uid);
  for (const uid of [ANNA, BORIS])
    player(uid).slice('prestigeRewards', () => ({ week: weekStart(server.now), taken: [11] }));
  give(context(), `3:${ItemId.LEGION_PRESTIGE}:250`);
  expect(claim(ANNA)).toBe(REFUSED);
  server.now += WEEK;
  passSecond(server);
  expect(mailsOf(BORIS).map(([title]) => title)).not.toContain("Goals of the legion's prestige");
  give(context(), `3:${ItemId.LEGION_PRESTIGE}:250`);
  expect(claim(ANNA).id).toBe(11);
});

it("only deeds of the week's race bring points, and each goal is paid once", () => {
  const state = () => ask('ProtoFaction_FactionTaskGetRaceRankReq');
  // The race of the week decides which deed counts, so the deed is looked up and the test works
  // with each of the three.
  const deed = { 1: Deed.GAVE_TO_LEGION, 2: Deed.LEGION_MISSION, 3: Deed.FOUGHT_BOSS }[state().race.missionId as 1]!;
  countDeed(context(BORIS), Deed.WROTE, 500);
  expect(state().race.factionScore).toBe(0);
  countDeed(context(BORIS), deed, 20);
  // Anna asks, so `rank` and `score` are hers and stay 0, while Boris is listed with his points.
  expect(state()).toMatchObject({ rank: 0, score: 0, info: [{ playerUid: BORIS }] });
  const claim = (site: number) => ask('ProtoFaction_FactionTaskRaceRewardReq', { site });
  expect([claim(1).state[0], claim(1), claim(6)]).toEqual([1, REFUSED, REFUSED]);
  server.now += WEEK;
  passSecond(server);
  expect(mailsOf(BORIS)).toHaveLength(3);
  expect(state().race.factionScore).toBe(0);
});

it('of players and legions with equal scores, the first to reach the score ranks higher', () => {
  const race = () => ask('ProtoFaction_FactionTaskGetRaceRankReq');
  const deed = { 1: Deed.GAVE_TO_LEGION, 2: Deed.LEGION_MISSION, 3: Deed.FOUGHT_BOSS }[race().race.missionId as 1]!;
  const clara = newPlayer(CLARA);
  players.push(clara);
  Object.assign(attributesOf(clara), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2 });
  ask('ProtoFaction_FactionCreateReq', { name: 'Bears', iconName: 'BRS', iconStr: '1100:1:#ffffff' }, CLARA);
  for (const uid of [CLARA, ANNA]) {
    // Moves the clock between the two, so that Clara reaches the same score a second before Anna.
    server.now++;
    countDeed(context(uid), deed, 20);
    give(context(uid), `3:${ItemId.LEGION_PRESTIGE}:250`);
  }
  expect(race().info.map(({ playerUid }: { playerUid: number }) => playerUid)).toEqual([CLARA, ANNA]);
  expect(ask('ProtoFaction_FactionGetPrestigeInfoReq').rank).toBe(2);
});

it('pays missions at the end of the day for cities that the legion has taken or holds', () => {
  const list = () => ask('ProtoFaction_FactionGetFactionMissionReq');
  const { factionMissions } = list();
  const [first] = factionMissions;
  const cities = first.cityIds.map((text: string) => Number(text.split('_')[0]));
  expect(factionMissions.filter((one: { settlementTime?: number }) => !one.settlementTime)).toHaveLength(2);
  const legion = legionOf(context())!;
  for (const id of cities) handOver(server, cityById(server, id)!, legion.uid);
  // The legion has lost this city again, but a city taken today counts.
  handOver(server, cityById(server, cities[0])!, 0);
  expect(list().factionMissions[0].cityIds).toEqual(cities.map((id: number) => `${id}_1`));
  server.now += DAY;
  passSecond(server);
  expect(mailsOf(BORIS).map(([title]) => title)).toContain(first.missionName);
  expect(list().factionMissions[0].uid).not.toBe(first.uid);
});

it("Sunday's missions count for the prestige of the old week", () => {
  server.now = weekStart(server.now) + WEEK - HOUR;
  passSecond(server);
  const [first] = ask('ProtoFaction_FactionGetFactionMissionReq').factionMissions;
  const [id] = first.cityIds.map((text: string) => Number(text.split('_')[0]));
  handOver(server, cityById(server, id)!, legionOf(context())!.uid);
  server.now += 2 * HOUR;
  // This single pass has to pay the missions before it closes the week. In the other order, their
  // prestige would appear in the new week, and the legion would get no prize for the old one.
  passSecond(server);
  expect(mailsOf().map(([title]) => title)).toContain('Legions by prestige');
  expect(ask('ProtoFaction_FactionGetPrestigeInfoReq').prestige).toBe(0);
});

it('a draw at the wheel costs tokens, and good boxes run out for the day', () => {
  const draw = (num: number) => ask('ProtoFaction_FactionTurntableAwardsReq', { num });
  expect(draw(1)).toBeGreaterThan(0);
  give(context(), `3:${ItemId.WHEEL_TOKEN}:41`);
  // Fixes the random number, so that each draw picks the same box as long as it lasts.
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  expect(draw(1)).toMatchObject({ num: 2, turntableAwards: `3:${ItemId.IRON_CASKET}:1`, turntableMap: { 2: 19 } });
  draw(10);
  // 20 iron caskets are available per day: 1 + 10 are gone, so this draw gets the last 9 and a
  // wooden one. The 21 draws cost one token each, which leaves 20 of 41.
  expect(draw(10)).toMatchObject({
    num: 1,
    turntableAwards: `3:${ItemId.IRON_CASKET}:9,3:${ItemId.WOODEN_CASKET}:1`,
    turntableMap: { 2: 0 },
  });
  expect(countInBag(player(ANNA), ItemId.WHEEL_TOKEN)).toBe(20);
  vi.restoreAllMocks();
});
