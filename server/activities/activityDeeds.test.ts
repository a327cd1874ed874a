/*
 * Plays sequences of requests against a test world and checks replies, mails and pushed messages
 * for sign-in, missed resources, archery, hero couples and the quiz. `beforeEach` builds a fresh
 * player and server and starts three plans by hand at NOON. Requests go through `ask`, which takes
 * a new context for each one, while time passes by changing `server.now` or by calling
 * `passSecond`. Handlers are found by request name, so the imports without names are needed to
 * load the modules behind them.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { DAY, HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { HeroId, ItemId, PlanId } from '../../src/core/testing/ids';
import { attributesOf, GOLD, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import './activities';
import './archery';
import './getBack';
import './heroCouples';
import '../contests/quizRequests';
import './signIn';
import { addFollowingChanges } from '../core/handlers';
import { startedByHand } from '../core/byHand';
import { bagOf } from '../player/rewards';
import { row } from '../core/tables';
import { passSecond } from '../core/seconds';
import { mailboxOf } from '../social/mailbox';
import { countDeed, Deed } from '../tasks/deeds';
import { testPlayer } from '../testing/testPlayer';
import { worldOf } from '../testing/worldOf';
import { type Answer, replyTo } from '../testing/answerOf';

/**
 * In seconds, like `server.now`. The value is a whole number of hours, on which `idOf` relies.
 */
const NOON = 20_000 * DAY + 12 * HOUR;
const ARCHERY_RANKING = 125;

let { player, server, context: newContext } = testPlayer();
let pushed: Context['pushesAfterReply'];

/**
 * If the request is refused, `replyTo` throws: `pushed` then still holds the messages of the
 * previous successful request, and no following changes are added.
 */
function ask<N extends RequestName>(name: N, request?: Init<Request<N>>): Answer<N> {
  const context = newContext();
  const reply = replyTo(name, request, context);
  pushed = context.pushesAfterReply;
  addFollowingChanges(context);
  return reply;
}

beforeEach(() => {
  ({ player, server, context: newContext } = testPlayer({ uid: 1, level: 20, now: NOON, openedAt: NOON }));
  // A start equal to the present time makes these plans run at once, whatever the calendar says.
  for (const plan of [PlanId.ARCHERY, PlanId.HERO_COUPLES, PlanId.QUIZ]) startedByHand(server)[plan] = NOON;
});

it('the player signs in once a day, again after a payment, and gets each box once', () => {
  const silver = attributesOf(player)[SILVER];
  expect(ask('ProtoWorldBoss_SignInReq')).toEqual({ addUpSignInCount: 1, rechargeState: 0 });
  expect(attributesOf(player)[SILVER]).toBe(silver + 5000);
  expect(() => ask('ProtoWorldBoss_SignInReq')).toThrow('refused');
  expect(() => ask('ProtoWorldBoss_SignInAddRewardReq')).toThrow('refused');
  // Two more days bring the count to three signings, which is what the box with `rewardId` 3
  // needs. With one signing it was refused above.
  for (let day = 0; day < 2; day++) {
    server.now += DAY;
    ask('ProtoWorldBoss_SignInReq');
  }
  expect(ask('ProtoWorldBoss_SignInAddRewardReq')).toEqual({ rewardId: 3 });
  expect(() => ask('ProtoWorldBoss_SignInAddRewardReq')).toThrow('refused');
  const PAID_AFTER_SIGNING = 1;
  // Writes the saved state directly, as if the player had paid after signing in and not come back
  // that day.
  Object.assign(player.slices.signIn as object, { again: PAID_AFTER_SIGNING });
  server.now += DAY;
  // The second request shows that the missed signing is mailed once: the list of mails below must
  // have exactly one entry after the welcome mail.
  for (let times = 0; times < 2; times++) ask('ProtoWorldBoss_SignInInfoReq');
  const [_welcome, ...mails] = mailboxOf(player, server.now).mails;
  expect(mails.map(({ rewards }) => rewards)).toEqual([row('SIGN_DAY', 3)!.rewards]);
});

// Here the payment comes first, so `rechargeState` goes from 1 to 2. The second signing on the
// same day leaves the count of days at 1, and a third is refused.
it('a player who has already paid today can sign in a second time at once', () => {
  countDeed(new Context(server, player), Deed.PAID, 6);
  expect(ask('ProtoWorldBoss_SignInReq')).toMatchObject({ rechargeState: 1 });
  expect(ask('ProtoWorldBoss_SignInReq')).toMatchObject({ addUpSignInCount: 1, rechargeState: 2 });
  expect(() => ask('ProtoWorldBoss_SignInReq')).toThrow('refused');
  server.now += DAY;
  expect(ask('ProtoWorldBoss_SignInReq')).toMatchObject({ rechargeState: 0 });
});

it('gives back the resources of a missed day: half for free, the rest for gold', () => {
  const missedDay = () => ask('ProtoActivity_ActivityResourceRecoveryInfoReq').resourceRecovery;
  expect(missedDay()).toEqual([]);
  server.now += DAY;
  expect(missedDay().map(({ state }) => state)).toEqual([0, 0, 0]);
  const silver = attributesOf(player)[SILVER];
  // Sets the gold to a known 100 and keeps that number. The paid half costs 20, so 80 must be
  // left, while both halves together bring 9000 silver.
  const gold = (attributesOf(player)[GOLD] = 100);
  const [FREE_HALF, PAID_HALF] = [1, 2];
  const getBack = (type: number) =>
    ask('ProtoActivity_ActivityReceiveResourceInfoReq', { type, functionId: FunctionManageIdx.HOME_TAXES });
  getBack(FREE_HALF);
  expect(() => getBack(FREE_HALF)).toThrow('refused');
  getBack(PAID_HALF);
  expect([attributesOf(player)[SILVER], attributesOf(player)[GOLD]]).toEqual([silver + 9000, gold - 20]);
  expect(() => getBack(PAID_HALF)).toThrow('refused');
});

it('the first arrow has a wind and a target, also after the ranking was read', () => {
  // Reads the ranking before there is any score, so that the scene request has to work after such
  // a read.
  server.standings.top(ARCHERY_RANKING, 1);
  // Accepts 0 as well, but fails if a field is missing or undefined.
  const index = expect.any(Number);
  expect(ask('ProtoActivity_ActivityGetArrowSceneReq')).toMatchObject({
    windType: index,
    disType: index,
    moveType: index,
  });
});

it('archery allows ten arrows a day, limits impossible results, and gives each box once', () => {
  const shoot = (result: number, useTime = 900) =>
    ask('ProtoActivity_ActivityArrowCourseReq', { activityId: idOf(PlanId.ARCHERY), result, useTime });
  for (let arrow = 0; arrow < 9; arrow++) shoot(99);
  // The tenth arrow has no time. The result 100 means that each 99 was cut to 10 points, and the
  // total time 8200 is 9 × 900 = 8100 plus 100 for this arrow.
  shoot(99, 0);
  expect(() => shoot(1)).toThrow(`refused with ${Text.NO_ARROWS_LEFT}`);
  expect(ask('ProtoActivity_ActivityGetArrowSceneReq')).toMatchObject({ score: 100, freshTime: 0 });
  const claim = (awardId: number) => ask('ProtoActivity_ActivityGetArrowAwdReq', { awardId });
  expect(claim(1).getRwd).toBe(1);
  // Box 1 has just been claimed, and box 2 cannot be claimed in this state.
  for (const wrong of [1, 2]) expect(() => claim(wrong), `box ${wrong}`).toThrow('refused');
  expect(ask('ProtoActivity_ActivityGetArrowRankReq').rank!.own).toMatchObject({ rank: 1, param: 'Lord 1:100:8200' });
});

it('pays the best archers when the event ends, and resets their scores for the next one', () => {
  const shoot = () => {
    // Looks the id up instead of calling `idOf`, because the second event starts four days later
    // and so has another id.
    const { activitys } = ask('ProtoActivity_ActivityGetAllActivityInfoReq');
    const { activityId } = activitys.find(({ planid }) => planid === PlanId.ARCHERY)!;
    ask('ProtoActivity_ActivityArrowCourseReq', { activityId, result: 9, useTime: 900 });
  };
  shoot();
  // One second passes while the event runs and one after its end, so the server sees both states
  // before the prizes are checked.
  passSecond(server);
  server.now += 4 * DAY;
  passSecond(server);
  const prizes = mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Archery');
  expect(prizes.map(({ text }) => text)).toEqual(['1']);
  startedByHand(server)[PlanId.ARCHERY] = server.now;
  const ranking = () => ask('ProtoActivity_ActivityGetArrowRankReq').rank!;
  expect(ranking()).toMatchObject({ templateRank: [] });
  shoot();
  // One arrow of the new event gives 9 points in 900. If the old score were kept, this would be 18
  // and 1800.
  expect(ranking().own).toMatchObject({ rank: 1, param: 'Lord 1:9:900' });
});

it.each(['meanwhile', 'and returns during the next events'])(
  'mails unclaimed boxes of archery and hero couples: %s',
  (when) => {
    ask('ProtoActivity_ActivityGetAllActivityInfoReq');
    for (let arrow = 0; arrow < 10; arrow++)
      ask('ProtoActivity_ActivityArrowCourseReq', { activityId: idOf(PlanId.ARCHERY), result: 10, useTime: 900 });
    ask('ProtoActivity_ActivityGetLOLMsgReq');
    // Sets the score directly instead of performing the deeds. The factory is used if the slice
    // does not exist yet.
    player.slice<{ score: number }>('heroCouples', () => ({ score: 0 })).score = 1000;
    const mails = () => mailboxOf(player, server.now).mails.filter(({ text }) => /Archery|Companions/.test(text));
    // In the first case the player visits daily while the events end. In the second he is away for
    // 28 days and comes back when new runs have already begun, so the old results must be mailed
    // before the new ones start from 0.
    if (when === 'meanwhile') {
      for (let day = 0; day < 9; day++, server.now += DAY) ask('ProtoActivity_ActivityGetAllActivityInfoReq');
    } else {
      server.now += 28 * DAY;
      for (const plan of [PlanId.ARCHERY, PlanId.HERO_COUPLES]) startedByHand(server)[plan] = server.now;
      expect(ask('ProtoActivity_ActivityGetArrowSceneReq').score).toBe(0);
      ask('ProtoActivity_ActivityGetLOLMsgReq');
    }
    // Collects the names from the texts, so the comparison fails if an event is mailed twice or
    // not at all.
    const titles = mails().flatMap(({ text }) => text.match(/Archery|Companions/g)!);
    expect(titles.sort()).toEqual(['Archery', 'Companions']);
    expect(mails()[0].rewards).toContain(row('ARROWAWARD', 1)!.reward.split(',')[1]);
  },
);

it('hero couples: deeds count before the player opens the page', () => {
  ask('ProtoActivity_ActivityGetAllActivityInfoReq');
  // The page of the event has not been requested at this point, yet the ten victories must appear
  // in the score a day later.
  countDeed(new Context(server, player), Deed.BATTLE_WON, 10);
  server.now += DAY;
  expect(ask('ProtoActivity_ActivityGetLOLMissionRewardReq', { type: 1, id: 1 })).toMatchObject({ score: 10 });
});

it('hero couples: rewards are mailed even if the player has never opened the page', () => {
  ask('ProtoActivity_ActivityGetAllActivityInfoReq');
  countDeed(new Context(server, player), Deed.BATTLE_WON, 10);
  server.now += 9 * DAY;
  ask('ProtoActivity_ActivityGetAllActivityInfoReq');
  const mails = mailboxOf(player, server.now).mails.filter(({ text }) => /Companions/.test(text));
  // The mail may contain further rewards, so it is enough that those of the first aim are part of
  // it.
  expect(mails.map(({ rewards }) => rewards)).toEqual([expect.stringContaining(row('COUPLE_AIM', 1)!.rewards)]);
});

it('hero couples: only owned heroes can be registered, each once', () => {
  const register = (id: number, heroId: number) =>
    ask('ProtoActivity_ActivityGetLOLRewardReq', { type: 1, id, heroId });
  expect(register(101, HeroId.LEANDROS)).toMatchObject({ lol: { 101: String(HeroId.LEANDROS) }, score: 10 });
  // Tries the same pair again, another hero for the id that is taken, and the registered hero
  // under a second id.
  for (const [id, hero] of [
    [101, HeroId.LEANDROS],
    [101, HeroId.BRANNOC],
    [102, HeroId.LEANDROS],
  ])
    expect(() => register(id, hero)).toThrow('refused');
  expect(bagOf(player)[ItemId.FIELD_MANUAL]).toBeGreaterThan(0);
});

it('the quiz gives points for standing at the right answer in time, and mails the prizes', () => {
  // Runs the seconds one by one, because the quiz moves on in `passSecond`; adding to `server.now`
  // alone would skip its steps. `server` is read in each turn, so this also works after the
  // restart below.
  const pass = (seconds: number) => {
    for (let second = 0; second < seconds; second++, server.now++) passSecond(server);
  };
  // Reads the answers from the message pushed when the player enters. 0 marks the right answer and
  // 1 a wrong one, and the index plus 1 is the quadrant for `walk`.
  const answers = (): number[] => {
    ask('ProtoQuest_QuestEnterReq');
    return (
      pushed.find(({ name }) => name === 'ProtoQuest_QuestStateSysReq')!.body as { questInfo: { answers: number[] } }
    ).questInfo.answers;
  };
  // Odd quadrants have a negative x, and quadrants 1 and 2 a negative y. Quadrant 3, for example,
  // becomes "-0.2,0.2".
  const walk = (quadrant: number) =>
    ask('ProtoQuest_QuestMoveAndAnswerReq', { pos: `${quadrant % 2 ? -0.2 : 0.2},${quadrant < 3 ? -0.2 : 0.2}` });
  const points = () => ask('ProtoQuest_QuestRankReq').point;
  const pushedNames: string[] = [];
  const everyone = [{ player, push: (name: string) => pushedNames.push(name) }];
  Object.assign(server, { everyone });
  pass(2);
  walk(answers().indexOf(0) + 1);
  pass(15);
  expect(pushedNames.slice(-2)).toEqual(['ProtoQuest_QuestRankReq', 'ProtoQuest_QuestStateSysReq']);
  expect(points()).toBe(10);
  // The server restarts with its saved state.
  const { now, openedAt, world } = server;
  // Builds a new server from the same time and world, so points survive only if they are kept in
  // the world or with the player.
  server = worldOf(() => [player], { now, openedAt, world, everyone });
  expect(points()).toBe(10);
  // The player's second answer is wrong. Moving to the right quadrant after the answer is shown does not help.
  pass(4);
  walk(answers().indexOf(1) + 1);
  pass(16);
  walk(answers().indexOf(0) + 1);
  pass(2);
  expect(points()).toBe(10);
  // The third answer is right, but the player leaves before it is shown.
  pass(4);
  walk(answers().indexOf(0) + 1);
  ask('ProtoQuest_QuestQuitReq');
  pass(16);
  expect(points()).toBe(10);
  const mailsBefore = mailboxOf(player, server.now).mails.length;
  // Long enough for the remaining questions and the end of the quiz, after which exactly one new
  // mail is expected.
  pass(200);
  expect(mailboxOf(player, server.now).mails.slice(mailsBefore)).toMatchObject([{ title: 'The Royal Quiz' }]);
  expect(ask('ProtoActivity_ActivityGetRankLogReq', { planid: PlanId.QUIZ }).rankLog).toMatch(/^\d+,Lord 1,\d+,,1$/);
});

it('a player who enters after the last question of the quiz gets no place', () => {
  // Passes through the whole quiz second by second without the player, then lets him enter while
  // the page still answers.
  for (; server.now < NOON + 205; server.now++) passSecond(server);
  ask('ProtoQuest_QuestEnterReq');
  expect(ask('ProtoQuest_QuestRankReq')).toMatchObject({ ranks: [], rank: 0 });
});

it('players can enter the quiz before its first question', () => {
  // The time must be read before the next line deletes it. Without the entry the calendar decides,
  // and at one hour before noon the quiz has not asked anything yet.
  server.now = startedByHand(server)[PlanId.QUIZ] - HOUR;
  delete startedByHand(server)[PlanId.QUIZ];
  expect(ask('ProtoQuest_QuestEnterReq').players).toMatchObject([{ playerUid: player.uid }]);
  ask('ProtoQuest_QuestMoveAndAnswerReq', { pos: '0.1,0.2' });
  expect(ask('ProtoQuest_QuestEnterReq').players).toMatchObject([{ pos: '0.1,0.2' }]);
  // Only players with points get a place and a prize.
  expect(ask('ProtoQuest_QuestRankReq')).toMatchObject({ ranks: [], rank: 0 });
});

/**
 * The id of a run that started at NOON: the plan, then the hours since 1970 with at most five
 * digits. NOON is hour 480,012, so plan 7 would get 700,000 + 80,012 = 780,012.
 */
function idOf(plan: number): number {
  return plan * 100_000 + (Math.floor(NOON / HOUR) % 100_000);
}
