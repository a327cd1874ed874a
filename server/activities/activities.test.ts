/*
 * Runs the activity requests against a small test world and checks both the replies and the
 * messages that go with them. The server, the player list and the current player are rebuilt
 * before each test. Requests run in a fresh context whose pushes replace those of the request
 * before, so a test must look at them before it asks again. Time moves only when a test assigns
 * `server.now`, and progress is made by writing straight into the player's attributes, bag or
 * slices.
 */
import { FORTUNE_CARDS } from '../../src/activity/fortuneRules';
import { DAY, HOUR } from '../../src/core/day';
import { beforeEach, expect, it } from 'vitest';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { HeroId, ItemId, PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { attributesOf, GOLD, LEVEL, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import './activities';
import '../recruit/heroCall';
import '../recruit/recruitWheel';
import './activityRules';
import './dayRewards';
import './coinGame';
import './fortunes';
import '../social/rankings';
import { addFollowingChanges } from '../core/handlers';
import { POWER_RANKING } from '../core/Standings';
import type { Player } from '../core/Player';
import { newPlayer } from '../testing/newPlayer';
import { type TestServer, worldOf } from '../testing/worldOf';
import { bagOf } from '../player/rewards';
import { type Answer, replyTo } from '../testing/answerOf';

/** Ten in the morning, in server seconds. */
const STARTED = 20_000 * DAY + 10 * HOUR;

type Activity = Answer<'ProtoActivity_ActivityGetAllActivityInfoReq'>['activitys'][number];
type Update = Answer<'ProtoActivity_ActivityUpdateItemReq'>;

let server: TestServer;
let players: Player[];
let player: Player;
let pushes: Context['pushesBeforeReply'];

/** A player who has joined on this day. */
function newcomer(uid: number): Player {
  const created = newPlayer(uid);
  created.record.created = STARTED;
  return created;
}

function ask<N extends RequestName>(name: N, request?: Init<Request<N>>): Answer<N> {
  // The pushes are taken from the context before the request runs, so they belong to this request
  // even if it is refused.
  const context = new Context(server, player);
  pushes = context.pushesBeforeReply;
  return replyTo(name, request, context);
}

/** Messages about activities that the server sends after a reply. */
function activityMessages(): { name: RequestName; body: unknown }[] {
  // Looking uses up the changes: a second call at the same time, with nothing altered in between,
  // returns an empty list.
  const context = new Context(server, player);
  addFollowingChanges(context);
  return context.pushesAfterReply.filter(({ name }) => name.startsWith('ProtoActivity'));
}

const all = () => ask('ProtoActivity_ActivityGetAllActivityInfoReq').activitys;
/**
 * The `!` only quiets the compiler. A plan that is not offered gives undefined, and one test
 * relies on that.
 */
const ofPlan = (plan: number): Activity => all().find((one) => one.planid === plan)!;
const update = () => pushes.find(({ name }) => name === 'ProtoActivity_ActivityUpdateItemReq')?.body as Update;
const claim = (activityId: number, awardId: number) =>
  ask('ProtoActivity_ActivityGetActivityRewardReq', { activityId, awardId });

beforeEach(() => {
  player = newcomer(1);
  players = [player];
  // The world gets a function, not the list, so it sees players that a test adds later. The age of
  // 20 days matters too: some runs depend on it, and a test that sets 18 days finds the level
  // targets not yet begun.
  server = worldOf(() => players, { now: STARTED, openedAt: STARTED - 20 * DAY });
});

it('an activity is announced, sent once when it begins and when it ends, and reset for its next run', () => {
  const first = ofPlan(PlanId.STAR_HUNT);
  // Activity times are in milliseconds, while `server.now` is in seconds.
  const begins = Number(first.startTime) / 1000;
  expect([first.status, begins > server.now]).toEqual([0, true]);
  expect(() => claim(first.activityId, 1)).toThrow(`refused with ${Text.EVENT_CLOSED}`);
  // This call also sets the baseline: what has been announced so far is no news, so the next call
  // reports only what happens after it.
  expect(activityMessages()).toEqual([]);
  server.now = begins;
  expect(ask('ProtoActivity_ActivityGetActivityInfoReq', { activityId: first.activityId }).detailInfos).toHaveProperty(
    '1',
  );
  // Other activities may begin at the same moment, so only messages about this one are kept.
  // `more` must be empty, which proves that the start is told once, although the client has just
  // asked for the same activity.
  const [begun, ...more] = activityMessages().filter(
    ({ body }) => (body as { activity?: Activity }).activity?.activityId === first.activityId,
  );
  expect([begun.name, more]).toEqual(['ProtoActivity_ActivityUpdateBaseReq', []]);
  expect(begun.body).toMatchObject({
    activity: { activityId: first.activityId, status: 1, selfInfo: { detailInfos: { 1: { status: 0 } } } },
  });
  expect(activityMessages()).toEqual([]);
  server.now += DAY;
  // The comparison is exact: the message about the end carries the id and status 2, but no
  // progress of the player.
  expect(activityMessages()).toContainEqual({
    name: 'ProtoActivity_ActivityUpdateBaseReq',
    body: { activity: { activityId: first.activityId, status: 2 } },
  });

  attributesOf(player)[LEVEL] = 5;
  const week = ofPlan(PlanId.LEVEL_TARGETS);
  claim(week.activityId, 1);
  server.now += 56 * DAY;
  // The activity counts the player's level. Its next run is offered only to players who joined after the last one.
  expect(ofPlan(PlanId.LEVEL_TARGETS)).toBeUndefined();
  player.record.created = server.now;
  const next = ofPlan(PlanId.LEVEL_TARGETS);
  // Status 1 means claimable and 2 claimed. Row 1 was claimed in the earlier run, yet it is 1
  // here, because this run has its own id and its own progress.
  expect([next.activityId === week.activityId, next.selfInfo!.detailInfos[1].status]).toEqual([false, 1]);

  // In the next run, a player who joined on the last day of a run can claim the rewards that he has missed.
  claim(next.activityId, 1);
  player.record.created = Number(next.endTime) / 1000 - HOUR;
  server.now += 56 * DAY;
  // Opens the new run before the level rises to 6, so that the rise happens during the run. Row 1
  // then stays claimed from the run before, row 2 becomes claimable, and rows 3 and 4 are still
  // out of reach.
  all();
  attributesOf(player)[LEVEL] = 6;
  expect(Object.values(ofPlan(PlanId.LEVEL_TARGETS).selfInfo!.detailInfos).map(({ status }) => status)).toEqual([
    2, 1, 0, 0,
  ]);
});

it('nothing can be claimed from an activity that is only announced', () => {
  server.openedAt = STARTED - 18 * DAY;
  // Level 40 is enough for row 1 at least, so its status 0 can only come from the run not having
  // begun. One day later the same level makes it claimable.
  attributesOf(player)[LEVEL] = 40;
  const { activityId, selfInfo } = ofPlan(PlanId.LEVEL_TARGETS);
  expect(Object.values(selfInfo!.detailInfos).map(({ status }) => status)).toEqual([0, 0, 0, 0]);
  expect(() => claim(activityId, 1)).toThrow(String(Text.EVENT_CLOSED));
  server.now += DAY;
  expect(ofPlan(PlanId.LEVEL_TARGETS).selfInfo!.detailInfos[1].status).toBe(1);
});

it('a reached target is paid once; reward and changed row are sent before the reply', () => {
  const { activityId, selfInfo } = ofPlan(PlanId.LEVEL_TARGETS);
  expect(selfInfo!.detailInfos[1]).toMatchObject({ proc: '4', totalproc: '5', status: 0 });
  expect(() => claim(activityId, 1)).toThrow(`refused with ${Text.NOT_REACHED}`);
  attributesOf(player)[LEVEL] = 5;
  // One message carries all four rows, because the new level changes the progress shown in each of
  // them.
  expect(activityMessages().map(({ body }) => (body as Update).detailInfos)).toEqual([
    { 1: { proc: '5', totalproc: '5', status: 1 }, 2: expect.anything(), 3: expect.anything(), 4: expect.anything() },
  ]);
  const silver = attributesOf(player)[SILVER];
  claim(activityId, 1);
  // The update must be the last push, after the reward, and holds only row 1, since a claim
  // changes no other row.
  expect([pushes.at(-1)!.name, Object.keys(update().detailInfos), update().awardIds]).toEqual([
    'ProtoActivity_ActivityUpdateItemReq',
    ['1'],
    '1',
  ]);
  expect(attributesOf(player)[SILVER]).toBe(silver + 5000);
  expect(() => claim(activityId, 1)).toThrow(`refused with ${Text.NOT_REACHED}`);
});

it("exchanges are limited by the offer and by the player's items", () => {
  const { activityId } = ofPlan(PlanId.EXCHANGE);
  const exchange = (num: number) => ask('ProtoActivity_ActivityExchangeReq', { activityId, id: 1, num });
  bagOf(player)[ItemId.DRILL_NOTES] = 49;
  // Eleven would cost 55 notes and also exceed the offer of 10, and the refusal names the offer.
  // Ten are within the offer but cost 50, one more than the 49 in the bag.
  expect(() => exchange(11)).toThrow(`refused with ${Text.NONE_LEFT_FOR_YOU}`);
  expect(() => exchange(10)).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  exchange(8);
  // Eight exchanges at 5 notes each take 40 of the 49 and leave 9; of the offer's 10, 2 remain.
  expect([
    bagOf(player)[ItemId.DRILL_NOTES],
    bagOf(player)[ItemId.FIELD_MANUAL],
    update().detailInfos[1].leftnum,
    update().tempStr.rewards,
  ]).toEqual([9, 8, 2, `1_3:${ItemId.FIELD_MANUAL}:8`]);
  // A count of 0 is treated as 1: 9 notes less 5 leaves 4.
  exchange(0);
  expect(bagOf(player)[ItemId.DRILL_NOTES]).toBe(4);
});

it('counts the days with a login and gives each free reward once', () => {
  const { activityId, selfInfo } = ofPlan(PlanId.LOGIN_DAYS);
  expect(selfInfo!.otherInfo.proc).toBe(1);
  server.now += DAY;
  const claimReward = (awardId: number) => ask('ProtoActivity_ActivityLateLoginRewardReq', { activityId, awardId });
  for (const wrong of [11, 30])
    expect(() => claimReward(wrong), String(wrong)).toThrow(`refused with ${Text.NOT_REACHED}`);
  // Award 0 claims everything that is open, here 10 and 20 for two days. The second day counts
  // although the player sent nothing but claims on it.
  claimReward(0);
  expect([update().awardIds, update().selfRecord, update().otherInfo]).toEqual(['10,20', [10, 20], { proc: 2 }]);
  expect(() => claimReward(0)).toThrow(`refused with ${Text.NOT_REACHED}`);
});

it('the wheel gives a free draw a day, others for gold, and a sure win after enough draws', () => {
  const { activityId } = ofPlan(PlanId.WHEEL);
  const draw = (num: number) => ask('ProtoActivity_ActivityRecruitReq', { activityId, num });
  attributesOf(player)[GOLD] = 450;
  expect(draw(1).recruitIds).toHaveLength(1);
  // The free draw may itself win gold, so the check is that none was lost, not that the amount is
  // unchanged.
  expect([attributesOf(player)[GOLD] >= 450, update().otherInfo.freeTime, update().selfRecord]).toEqual([true, 0, []]);
  attributesOf(player)[GOLD] = 450;
  // The slice exists since the first draw, so the empty default is not used. Starting at 95, the
  // ten draws below must reach the sure win.
  player.slice<Record<string, { counters: Record<string, number> }>>('activities', () => ({}))[32].counters.lucky = 95;
  expect(draw(10).recruitIds).toContain(1);
  expect(() => draw(2)).toThrow('refused');
  // The draws may have won gold, so it is set to 0 to make sure that a further draw, no longer
  // free today, cannot be paid.
  attributesOf(player)[GOLD] = 0;
  expect(() => draw(1)).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  claim(activityId, 101);
  claim(activityId, 102);
  expect(() => claim(activityId, 103)).toThrow(`refused with ${Text.NOT_REACHED}`);
  // One draw and then ten make 11 records; the refused draws and the claims add none.
  expect(ofPlan(PlanId.WHEEL).selfInfo!.selfRecord).toHaveLength(11);
});

it('the call of heroes features the chosen hero and sells packs for him', () => {
  const { RASHAD, FARROKH, ZAHIRA } = HeroId;
  const { activityId, selfInfo } = ofPlan(PlanId.CALL_OF_HEROES);
  expect(selfInfo!.replaceStr).toEqual([`${RASHAD}:${FARROKH}:${ZAHIRA}`]);
  expect(ask('ProtoActivity_ActivityChangeHeroReq').activityId).toBe(activityId);
  // The first hero in the string is the featured one. A change moves him to the end, so the next
  // hero's souls are what the pack below brings.
  expect(pushes[0].body).toMatchObject({ replaceStr: [`${FARROKH}:${ZAHIRA}:${RASHAD}`] });
  attributesOf(player)[GOLD] = 100;
  claim(activityId, 1003);
  // The pack costs 90 of the 100 gold and brings 3 souls. The 10 gold left do not pay for award
  // 1001.
  expect([bagOf(player)[ItemId.SOUL_OF_FARROKH], attributesOf(player)[GOLD], update().detailInfos[1].leftnum]).toEqual([
    3, 10, 7,
  ]);
  expect(() => claim(activityId, 1001)).toThrow(`refused with ${Text.NOT_ENOUGH}`);
});

it('the coin game pays no more things than can fall in a game', () => {
  startedByHand(server)[PlanId.COIN_GAME] = server.now;
  const { activityId } = ofPlan(PlanId.COIN_GAME);
  /** Reports what the player has caught in a game, as "kind:count,…": 1 is a coin, 2 a bag of silver. */
  const drop = (items: string, game: number) =>
    ask('ProtoActivity_ActivityHolidayDropRewardReq', { activityId, items, game }).rewardStr;
  // The same report for game 1 is sent twice and answered alike, but the bag below holds 50 coins,
  // not 100. Unknown kinds and negative counts are ignored, and the 1000 bags are cut to 1800
  // silver.
  for (const _sentAgain of [false, true])
    expect(drop('1:50,2:1000,9:3,x:1,3:-4,', 1)).toBe(`3:${ItemId.FESTIVAL_COIN}:50,3:${SILVER}:1800`);
  expect(bagOf(player)[ItemId.FESTIVAL_COIN]).toBe(50);
  // Coins are also limited across games: after 50, the second game brings only 10 of its 50, and
  // the third none.
  expect(drop('1:50,', 2)).toBe(`3:${ItemId.FESTIVAL_COIN}:10`);
  expect(drop('1:1,', 3)).toBe('');
  // The event ends while the player is catching coins.
  server.now += 7 * DAY + 60;
  // The silver of game 1 and this game adds up to 1800 + 6200 = 8000, after which another bag
  // brings nothing.
  expect(drop('1:1,2:40,', 4)).toBe(`3:${SILVER}:6200`);
  expect(drop('2:1,', 5)).toBe('');
  // A game that began before the end of the event still brings rewards hours later. A game that began afterwards does
  // not.
  const began = server.now - 120;
  server.now += 3 * HOUR;
  expect(drop('3:1,', began)).not.toBe('');
  expect(() => drop('3:1,', began + 120)).toThrow(`refused with ${Text.IS_OVER}`);
});

it("full sets of cards become fortunes, and blank cards copy souls of other players' heroes", () => {
  Object.assign(startedByHand(server), { [PlanId.FORTUNES]: server.now, [PlanId.SOUL_COPIES]: server.now });
  for (const card of FORTUNE_CARDS) bagOf(player)[card] = 3;
  const [ALL_SETS, ONE_SET] = [1, 2];
  const exchange = (option: number) => ask('ProtoActivity_ActivitySynthesisItemReq', { type: 1, option }).rewardStr;
  // The order matters: three of each card make three sets, the first call takes one and the second
  // the remaining two.
  expect([exchange(ONE_SET), exchange(ALL_SETS)]).toEqual([
    `3:${ItemId.SEALED_FORTUNE}:1`,
    `3:${ItemId.SEALED_FORTUNE}:2`,
  ]);
  expect(() => exchange(ALL_SETS)).toThrow(`refused with ${Text.NOT_ENOUGH}`);

  const other = newcomer(2);
  players.push(other);
  const copy = (playerUid: number, heroId: number) =>
    ask('ProtoActivity_ActivityStoleHeroReq', { playerUid: BigInt(playerUid), heroId }).rewardStr;
  expect(() => copy(2, HeroId.LEANDROS)).toThrow(`refused with ${Text.NOT_ENOUGH}`);
  bagOf(player)[ItemId.BLANK_LIKENESS] = 1;
  // The blank card is in the bag by now, so these refusals concern the hero: the player's own, one
  // that cannot be copied from player 2, and one of a player who does not exist. The copy below
  // still succeeds, so they did not use up the card.
  for (const [uid, hero] of [
    [1, HeroId.LEANDROS],
    [2, HeroId.TSEHAY],
    [3, HeroId.LEANDROS],
  ])
    expect(() => copy(uid, hero), `${uid} ${hero}`).toThrow(`refused with ${Text.HERO_NOT_AVAILABLE}`);
  expect(copy(2, HeroId.LEANDROS)).toBe(`3:${ItemId.SOUL_OF_LEANDROS}:5`);
  const card = all().find((one) => one.planid === PlanId.SOUL_COPIES)!;
  expect(card.resultInfo!.stoleRecord).toEqual([`---,Lord 1,${HeroId.LEANDROS}`]);
});

it('ranks all players by power and finds them by name', () => {
  const weak = newcomer(2);
  const heroes = weak.slice<Record<string, { level: number }>>('heroes', () => ({}));
  // Heroes are deleted from the slice in place, which leaves this player with less power than the
  // other.
  for (const id of Object.keys(heroes)) delete heroes[id];
  // The weaker player goes first in the list, so the list's order cannot produce the expected
  // ranking by chance.
  players.unshift(weak);
  const LEGIONS_IN_CONTESTS = -203;
  const rank = (rankType: number) => ask('ProtoActivity_ActivityGetRankReq', { rankType, count: 1, serverId: 0 }).rank!;
  expect(rank(POWER_RANKING)).toMatchObject({ own: { rank: 1 }, templateRank: [{ playerUid: 1, rank: 1 }] });
  expect(rank(LEGIONS_IN_CONTESTS).templateRank ?? []).toEqual([]);
  // The search ignores case and matches part of a name. The rank stays 2, the place among all
  // players, not among those found.
  expect(ask('ProtoActivity_ActivitySearchRankReq', { name: 'ORD 2' }).rank!.templateRank).toMatchObject([
    { playerUid: 2, rank: 2 },
  ]);
});
