/*
 * Plays one evening of the ring contest from preparation to the mails of the next evening, on a
 * world with five players and a clock that the test moves itself. Requests go through `ask` to the
 * real handlers, and `pass` runs the seconds in which teams arrive and points are counted. All
 * steps share one world, so their order matters: each builds on the ring holders, recovery times
 * and victory counts that the earlier ones left behind.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import type { BattleSetup } from '../../src/battle/sim/types';
import { DAY, HOUR } from '../../src/core/day';
import type { RequestName } from '../../src/proto/Proto';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import './limitArena';
import './limitArenaRequests';
import { keepBattle } from '../battle/battleReports';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { heroesOf } from '../heroes/heroes';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { worldOf } from '../testing/worldOf';
import { replyTo } from '../testing/answerOf';

/**
 * The contest starts at this second and is closed an hour later. The clock begins 60 seconds
 * before it, when teams can already be set up.
 */
const EVENING = 20_000 * DAY + 20 * HOUR;
/** Seconds after which a team has reached its ring. */
const TRIP = 20;
/** Strength of the heroes of each player below, in the same order. */
const STRENGTHS = [
  { level: 90, star: 8, rank: 12 },
  { level: 1 },
  { level: 60, star: 8 },
  { level: 90, star: 8, rank: 12 },
  { level: 40, star: 5 },
];
const CLOSED = 0;
const PREPARING = 1;
const RUNNING = 2;

it('teams hold and attack the three rings for points until the contest ends, which frees all teams and pays rewards', () => {
  const players = [7, 8, 9, FIRST_COMPUTER_PLAYER, 10].map(newPlayer);
  players.forEach((player, i) => {
    attributesOf(player)[LEVEL] = 30;
    for (const hero of Object.values(heroesOf(player))) Object.assign(hero, STRENGTHS[i]);
  });
  // Points that `strong` got for each attack he repelled, by the attacker's uid and in order of
  // time.
  const repelled: Record<number, number[]> = {};
  const server = worldOf(() => players, {
    now: EVENING - 60,
    // Pushes without a berth give an empty text, whose missing holder never equals `strong.uid`.
    pushToAll: (_name: string, { actArenaTargetC: berth }: { actArenaTargetC?: { info: string } }) => {
      const [, attacker, , holderUid, points] = (berth?.info ?? '').split(',').map(Number);
      if (holderUid === strong.uid) (repelled[attacker] ??= []).push(points);
    },
  });
  // Moves the clock second by second instead of jumping. One update pays at most 10 seconds of
  // points, so a jump of 60 seconds would pay a holder once instead of six times.
  const pass = (seconds: number) => {
    for (const end = server.now + seconds; server.now < end;) {
      server.now += 1;
      passSecond(server);
    }
  };
  // The names follow the order of the uids and of `STRENGTHS`. `team` is filled up with -1 to six
  // places, because a team text with another number of places is refused.
  const [strong, weak, equal, computerPlayer, weaker] = players.map((player) => ({
    player,
    uid: player.uid,
    ask: (name: string, request: object = {}) =>
      replyTo(`ProtoActivity_ActArena${name}Req` as RequestName, request, new Context(server, player)) as Record<
        string,
        never
      >,
    team: [...Object.keys(heroesOf(player)), -1, -1, -1, -1, -1, -1].slice(0, 6).join(),
  }));
  const status = () => Number(strong.ask('GetInfo').status);
  const send = (who: typeof weak, target: string) => who.ask('OnAtkUp', { teamId: 1, target, unStay: 0 });
  const holder = () => Number((strong.ask('GetInfo').targetList as { playerUid?: number }[])[0].playerUid);

  // The first second after the clock is set notices the coming run, resets the contest and opens
  // the preparation. Before that, `TeamUp` would be refused.
  pass(1);
  expect(status()).toBe(PREPARING);
  for (const who of [strong, weak, equal, computerPlayer, weaker]) who.ask('TeamUp', { teamId: 1, teamStr: who.team });
  // Teams can be set up before the start, but not sent.
  expect(() => send(weak, 'A')).toThrow('refused');
  pass(60);
  expect(status()).toBe(RUNNING);

  send(weak, 'A');
  expect(() => send(weak, 'B'), 'the team is already marching').toThrow('refused');
  pass(TRIP + 1);
  expect(holder()).toBe(weak.uid);
  send(strong, 'A');
  pass(TRIP + 1);
  expect(holder()).toBe(strong.uid);
  expect(() => send(weak, 'A'), 'the team recovers').toThrow('refused');

  pass(60);
  send(weak, 'A');
  pass(TRIP + 1);
  // The player who holds the ring keeps his wounds, but an attack by so weak a player does not add to his fatigue.
  const { actArenaTargetC, logList } = strong.ask('TargetInfo', { target: 'A' });
  // `strong` has won twice here, once to take the ring and once to hold it. Only the second
  // victory is in `winCount` and in the log.
  expect(actArenaTargetC).toMatchObject({
    playerUid: strong.uid,
    winCount: 1,
    easyWins: 1,
    hps: expect.stringMatching(/,9\d{3};/),
  });
  expect(logList).toHaveLength(1);
  // The battle can be replayed. It is saved in a separate list, so it does not replace battles of other modes.
  const reportId = (logList as { params: string }[])[0].params.split(',').at(-1)!;
  const battle = replyTo('ProtoCampaign_CampaignViewReportReq', { reportId }, new Context(server, weak.player));
  expect(battle).toMatchObject({ type: BattleType.COMBAT_TYPE_LIMIT_ARENA });
  // The first battle kept in the common list still gets 1, though two ring battles came before it.
  expect(keepBattle(server, {} as BattleSetup)).toBe(1);
  const points = (strong.ask('GetInfo').actArenaMyC as { point: number }).point;
  expect(points).toBeGreaterThan(100);
  expect(strong.ask('GetSelfAward', { awardId: 401 }).selfAwards).toEqual([401]);
  expect(() => strong.ask('GetSelfAward', { awardId: 401 })).toThrow('refused');
  expect((strong.ask('GetRank').rankList as { playerUid: number }[])[0].playerUid).toBe(strong.uid);

  // Victories over an equal opponent always bring all points.
  for (const ring of ['B', 'C', 'B', 'C', 'B', 'C', 'B', 'C'])
    for (const who of [strong, equal]) {
      // `strong` leaves his last ring for this one, then `equal` attacks him there. The rings
      // alternate because a player can't send a team to a ring that he holds already.
      send(who, ring);
      pass(60);
    }
  expect(repelled[equal.uid]).toEqual(Array(8).fill(10));

  // Only two victories over weaker players count at the same ring, and only 30 in an evening.
  const attack = (who: typeof weak, ring: string) => {
    send(who, ring);
    // Long enough for the walk, the battle and the recovery, so the same team can be sent again at
    // once.
    pass(90);
  };
  for (let i = 0; i < 3; i++) attack(weaker, 'C');
  attack(strong, 'B');
  // With 29 counted victories, the next one at B is the 30th and pays 10, and the one after it
  // pays 0. Both are within the limit of two at this ring, so the second 0 can only come from the
  // limit of the evening.
  server.world.slice('limitArena', () => ({ overWeaker: {} })).overWeaker = { [strong.uid]: 29 };
  for (let i = 0; i < 2; i++) attack(weaker, 'B');
  expect(repelled[weaker.uid]).toEqual([10, 10, 0, 10, 0]);

  for (const who of [computerPlayer, weak]) {
    send(who, 'A');
    pass(TRIP + 1);
  }
  const held = strong.ask('TargetInfo', { target: 'A' }).actArenaTargetC;
  // The same weak attacker gave `strong` an easy win at this ring, but here `easyWins` stays 0.
  expect(held, 'even a weak attacker tires a computer player').toMatchObject({
    playerUid: computerPlayer.uid,
    winCount: 1,
    easyWins: 0,
  });

  Object.assign(server, { now: EVENING + HOUR });
  pass(1);
  expect(status()).toBe(CLOSED);
  expect(strong.ask('GetInfo').myGroupList[0], 'the team is free again').toMatchObject({ times: [0, 0, 0] });
  // The winners stay visible until the next contest.
  expect(server.world.slice('rankLogs', () => ({}) as Record<number, string>)[166]).toMatch(/^7,/);

  // Unclaimed rewards are mailed when the next contest begins.
  const mails = () => JSON.stringify(strong.player.slice('mails', () => ({})));
  expect(mails()).not.toContain('still to claim');
  // The preparation of the next evening has a run with another start, which triggers the mails
  // before the old points are deleted.
  Object.assign(server, { now: EVENING + DAY - 60 });
  pass(1);
  expect(mails()).toContain('still to claim');
});
