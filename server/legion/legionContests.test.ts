/*
 * Plays contests between legions from start to end on a started server, with time moved by hand,
 * and checks rankings, prizes and kept results. The contest tests write a start time into
 * `startedByHand` or add days to `clockOffset`, and then call `passSecond` so that the server acts
 * on the new time. `countDeed` turns the deeds of a member into points of his legion. The checks
 * read replies to requests, mailboxes and the rewards owed to a member. Legions are founded by a
 * direct call, so the gold and VIP level that the request demands play no part.
 */
import { expect, it, onTestFinished } from 'vitest';
import { DAY } from '../../src/core/day';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { attributesOf, LEVEL, GOLD } from '../player/attributes';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import { runPendingTasks } from '../core/later';
import { addMember, foundLegion, leaveLegion } from './membership';
import { mailboxOf } from '../social/mailbox';
import { owedTo } from '../core/records';
import { startServer } from '../main';
import { passSecond } from '../core/seconds';
import { logInAs } from '../testing/logInAs';
import { type Ask, replyTo } from '../testing/answerOf';

/** Ids of contests that follow one another. */
const ROAD = 243;
const WORK = 244;
const VICTORIES = 245;

it('holds the contests one after another, pays the prizes of each, and keeps its result', async () => {
  const server = await startServer({ lords: 0 });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'Anna');
  attributesOf(player)[LEVEL] = 30;
  const ask: Ask = (name, request) => replyTo(name, request, new Context(server, player));
  const running = () =>
    ask('ProtoActivity_ActivityGetAllActivityInfoReq')
      .activitys.filter(({ status }) => status === 1)
      .map(({ planid }) => planid);
  const wolves = foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '' });
  startedByHand(server)[PlanId.LEGION_CONTESTS] = server.now;
  passSecond(server);
  expect(running()).toContain(PlanId.ROAD_OF_CONQUEST);
  expect(running()).not.toContain(PlanId.LEGION_WORK);

  server.clockOffset += 2 * DAY;
  passSecond(server);
  expect(running()).toContain(PlanId.LEGION_WORK);
  countDeed(new Context(server, player), Deed.EARNED_POINTS, 120);
  // Only this legion has points, so it leads. `param` joins its name and its score, here the 120
  // points just counted.
  expect(ask('ProtoActivity_ActivityGetRankReq', { rankType: -203 }).rank).toMatchObject({
    own: { rank: 1, playerUid: wolves.uid, param: 'Wolves:120' },
  });

  // Day 4 of the series: the contest that ran on day 2 is over, which sends its prizes and stores
  // its outcome.
  server.clockOffset += 2 * DAY;
  passSecond(server);
  expect(JSON.stringify(mailboxOf(player, server.now))).toContain('Legions at Work');
  const trials = ask('ProtoActivity_ActivityGetAllActivityInfoReq').activitys.find(
    ({ planid }) => planid === PlanId.LEGION_CONTESTS,
  )!;
  const { resultRecord } = trials.resultInfo!;
  expect(resultRecord[WORK]).toMatchObject({ otherInfo: { warScore: 120 }, templateRank: [{ param: '120' }] });
  // An event appears only once its end has stored an outcome. ROAD ran first but leaves none, and
  // VICTORIES comes last.
  expect([resultRecord[ROAD], resultRecord[VICTORIES]]).toEqual([undefined, undefined]);
});

it.each([
  [PlanId.LEGION_WORK, 'Legions at Work', Deed.EARNED_POINTS],
  [PlanId.LEGION_VICTORIES, 'Victories', Deed.BATTLE_WON],
])(
  'a member who returns after an earlier contest gets its rewards without changing the running one: %s',
  async (plan, name, deed) => {
    const server = await startServer({ lords: 0 });
    onTestFinished(() => server.close());
    const [anna, bob] = ['Anna', 'Bob'].map((passport) => {
      const player = logInAs(server, passport);
      attributesOf(player)[LEVEL] = 30;
      return player;
    });
    const wolves = foundLegion(server, anna, { name: 'Wolves', tag: 'WLV', flag: '' });
    addMember(server, wolves, bob);
    const look = (player: typeof anna) =>
      replyTo('ProtoActivity_ActivityGetAllActivityInfoReq', {}, new Context(server, player));
    const prizesOf = (player: typeof anna) =>
      mailboxOf(player, server.now).mails.filter(({ title, text }) => title === name || text.includes(name));
    const begin = () => {
      startedByHand(server)[plan] = server.now;
      passSecond(server);
    };
    // Three days are enough to end either contest. The loop has no body because going through the
    // pending tasks is what completes them.
    const end = () => {
      server.clockOffset += 3 * DAY;
      passSecond(server);
      for (const _waiting of runPendingTasks(server));
    };
    begin();
    look(bob);
    countDeed(new Context(server, anna), deed, 5000);
    end();
    // The later start makes this a separate run, so its 5000 points must not mix with those of the
    // first one.
    server.clockOffset += 50 * DAY;
    begin();
    look(anna);
    countDeed(new Context(server, anna), deed, 5000);
    expect(prizesOf(bob)).toHaveLength(1);
    // The rewards for goals of the first contest arrive only when the returning member asks for
    // the activities. Until then he has one mail.
    look(bob);
    expect(prizesOf(bob), 'rewards of the first contest').toHaveLength(2);
    leaveLegion(server, wolves, bob);
    expect(owedTo(new Context(server, bob)), 'rewards of the second contest, when the member leaves').toHaveProperty([
      name,
    ]);
    // Anna already has prizes from the first contest, so only the difference shows what the second
    // one brings.
    const before = prizesOf(anna).length;
    end();
    look(anna);
    expect(prizesOf(anna).length - before, 'a prize for the rank, and rewards for goals').toBe(2);
  },
);

it("a member who leaves gets his unclaimed rewards for the legion's cities", async () => {
  const server = await startServer({ lords: 0 });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'Anna');
  const wolves = foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '' });
  startedByHand(server)[PlanId.CITY_GLORY] = server.now;
  // The city must belong to the legion before the member leaves, or nothing would be owed to him.
  handOver(server, cityById(server, 1)!, wolves.uid);
  leaveLegion(server, wolves, player);
  expect(owedTo(new Context(server, player))['City Glory']).toContain(`3:${ItemId.GOLDEN_INVITATION}:1,3:${GOLD}:50`);
});
