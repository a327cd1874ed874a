/*
 * Checks the king's missions with one player of level 20, one day after the server's opening. Each
 * request runs in a fresh `Context` through `replyTo`, while `countDeed` feeds in deeds directly
 * and `passSecond` drives the work that the server does by the clock. The tests change `player`
 * and `server`, so both are built anew before each test.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Reply, Request } from '../../src/proto/Proto';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import '../heroes/heroRequests';
import './kingMissions';
import { seasonOf } from './missionSeasons';
import '../social/rankings';
import { addFollowingChanges } from '../core/handlers';
import { mailboxOf } from '../social/mailbox';
import type { Player } from '../core/Player';
import { passSecond } from '../core/seconds';
import { table } from '../core/tables';
import { mergeRewards } from '../player/rewards';
import { newPlayer } from '../testing/newPlayer';
import { type TestServer, worldOf } from '../testing/worldOf';
import { replyTo } from '../testing/answerOf';

const UNCLAIMED = 'What you had still to claim';
const OPENED = 20_000 * DAY;
let player: Player;
let server: TestServer;

const contextOf = () => new Context(server, player);
const ask = (request: Request<'ProtoMission_KingMissionComReq'>) =>
  replyTo('ProtoMission_KingMissionComReq', request, contextOf());
/**
 * Returns a function, so that `toThrow` can catch the refusal. A claim that should succeed needs a
 * second pair of parentheses.
 */
const claim = (id: number) => () => ask({ type: 3, id });

beforeEach(() => {
  player = newPlayer(500_007);
  attributesOf(player)[LEVEL] = 20;
  server = worldOf(() => [player], { now: OPENED + DAY, openedAt: OPENED });
  // The first second stores the start of the running season in the contributions, before any deed
  // is counted.
  passSecond(server);
});

it('runs one plan after another, and begins again with the next phase', () => {
  const planOn = (day: number) => {
    const { plan, phase, start } = seasonOf({ now: OPENED + day * DAY, openedAt: OPENED });
    return [plan.id, phase, (start - OPENED) / DAY];
  };
  // Day 6 already gives plan 2, whose start is day 7, so `start` can lie in the future. New phases
  // start on days 20 and 40.
  expect([0, 5.9, 6, 13, 19.9, 20, 45].map(planOn)).toEqual([
    [1, 0, 0],
    [1, 0, 0],
    [2, 0, 7],
    [3, 0, 14],
    [3, 0, 14],
    [1, 1, 20],
    [1, 2, 40],
  ]);
});

it("counts a deed for the server, the ranking and the player's own missions, and pays each mission once", () => {
  expect(claim(1101)).toThrow(`refused with ${Text.NOT_REACHED}`);
  countDeed(contextOf(), Deed.BATTLE_WON, 12);
  const context = contextOf();
  addFollowingChanges(context);
  const sentProgress = context.pushesAfterReply.find(({ name }) => name === 'ProtoPlayer_PlayerAccumulateReq')
    ?.body as Reply<'ProtoPlayer_PlayerAccumulateReq'>;
  // Twelve battles against a goal of 10: the progress shown is `Math.min(12, 10)`, whereas
  // `serPro` below has all 12.
  expect(sentProgress.funcMiss.KingMission.miss[1101].proc[0].unit).toEqual({ s: 1, p: 10, t: 10 });
  const before = attributesOf(player)[GOLD] ?? 0;
  claim(1101)();
  expect(attributesOf(player)[GOLD]).toBe(before + 20);
  // A second claim fails on `taken`, which shares its refusal text with a goal that is not
  // reached.
  expect(claim(1101)).toThrow(`refused with ${Text.NOT_REACHED}`);
  expect(claim(101), 'the server has not done enough').toThrow(`refused with ${Text.NOT_REACHED}`);
  expect(ask({ type: 0, id: 0 })).toMatchObject({ season: 1, serPro: 12, rwdStr: expect.stringContaining('"1101"') });
  expect(ask({ type: 1, id: 0 })).toMatchObject({ rank: 1, rankVal: 12 });
});

it('pays the best players at the end of a plan, and sends each player his unclaimed rewards once', () => {
  countDeed(contextOf(), Deed.BATTLE_WON, 20_000);
  claim(101)();
  server.now = OPENED + 7 * DAY;
  // The player's requests may arrive before or after the server has announced the new plan.
  for (let i = 0; i < 2; i++) {
    passSecond(server);
    addFollowingChanges(contextOf());
  }
  const { mails } = mailboxOf(player, server.now);
  expect(mails.filter(({ title }) => title === 'Call to Arms')).toHaveLength(1);
  // With 20,000 battles, all of the player's own battle missions are reached. The shared goal 101
  // is not expected here, because its reward was claimed above.
  const ownMissions = [...table('KING_MISSION').values()].filter(
    ({ type, deed }) => type === 11 && deed === Deed.BATTLE_WON,
  );
  expect(mails.flatMap(({ title, rewards }) => (title === UNCLAIMED ? rewards : []))).toEqual([
    mergeRewards(ownMissions.map(({ Rewards }) => Rewards)),
  ]);
  expect(ask({ type: 0, id: 0 })).toMatchObject({ season: 2, serPro: 0, rwdStr: '{}' });
});
