/*
 * The tests play the western campaign through client requests, and set `best` or the stars of the
 * run directly where winning many stages would take too long. A battle id is the stage followed by
 * two digits for the boss, so 10103 is boss 3 of stage 101. The run and `best` are separate: a new
 * day or a reset empties the run, while `best` stays and decides about sweeps, guards and star
 * rewards. The last test needs no such player, but a whole server with computer players.
 */
import { expect, it, onTestFinished } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import './westernCampaign';
import { westernCampaignOf } from './westernRun';
import { table } from '../core/tables';
import { heroesOf } from '../heroes/heroes';
import { runHabits } from '../lords/lords';
import { computerPlayersOf } from '../lords/computerPlayers';
import { startServer } from '../main';
import { isOpen } from '../player/functions';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_ZSXY;
const info = 'ProtoCampaign_CampaignGetFbWestReq';

it('lost and abandoned battles leave the stage open, and a new run begins every day', () => {
  const { player, server, ask, fight } = fighter();
  // Stage 102 is not the next one yet, and stage 101 has no boss 4.
  expect([fight(TYPE, 10201), fight(TYPE, 10104)]).toEqual(['closed', 'closed']);
  // The player begins this battle and never reports its end.
  expect(ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 10103 }).refused).toBeUndefined();
  expect(ask(info).reply.nfloor).toEqual([]);
  // The heroes are weakened in place, so a deep copy is needed to restore them after the defeat.
  const fit = structuredClone(heroesOf(player));
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 1, star: 1 });
  expect(fight(TYPE, 10103)).toBe(0);
  expect(ask(info).reply).toMatchObject({ nfloor: [], hstar: 0 });
  Object.assign(heroesOf(player), fit);
  // Boss 2 gives two stars and the four others one each, 6 in all. That all five battles open
  // shows that the abandoned and the lost one took no attempt.
  for (const instId of [10102, 10201, 10301, 10401, 10501]) expect(fight(TYPE, instId), `${instId}`).toBeGreaterThan(0);
  expect(fight(TYPE, 10601), 'the sixth attempt of a day').toBe('closed');
  expect(ask(info).reply).toMatchObject({ hstar: 6, nstar: 6, hfloor: { length: 5 } });
  server.now += DAY;
  expect(ask(info).reply).toMatchObject({ hstar: 6, nstar: 0, nfloor: [] });
  // The attempts are back, but the new run starts at stage 101 again, so stage 106 is out of
  // order.
  expect(fight(TYPE, 10601)).toBe('closed');
});

it('a sweep passes all stages whose strongest boss was beaten, once per run', () => {
  const { player, ask } = fighter();
  const sweep = () => ask('ProtoCampaign_CampaignSweepFbWestReq');
  const reset = () => ask('ProtoCampaign_CampaignResetFbWestReq');
  // Without a beaten boss 3 there is nothing to sweep, and a run without stars cannot be reset.
  expect([sweep().refused, reset().refused]).toEqual([true, true]);
  // The sweep stops before stage 103, which has only two stars. Stage 104 is not reached despite
  // its three, so the run gets 2 × 3 = 6 stars.
  westernCampaignOf(player).best = { 101: 3, 102: 3, 103: 2, 104: 3 };
  expect(sweep().reply).toMatchObject({ nstar: 6, btimes: 1, rewardStr: [{ id: 101 }, { id: 102 }] });
  expect(sweep().refused).toBe(true);
  expect(reset().reply).toEqual({ ftimes: 1 });
  expect(sweep().reply.nstar).toBe(6);
  // The run has stars again, so it is the limit of one reset that refuses this.
  expect(reset().refused).toBe(true);
});

it('stars buy one buff of each offer, which strengthens the team', () => {
  const { player, ask } = fighter();
  const buy = (type: number) => ask('ProtoCampaign_CampaignBuyFbWestBuffReq', { type });
  expect(buy(1).refused).toBe(true);
  ask(info);
  const { run } = westernCampaignOf(player);
  // One star for each of the stages 101 to 110 gives 10 stars to spend, and passes the offers at
  // stages 105 and 110.
  run.stars = Object.fromEntries(Array.from({ length: 10 }, (_, i) => [101 + i, 1]));
  westernCampaignOf(player).best = { ...run.stars };
  // Opening a battle is enough to read the attributes with buffs. It records no stars, so stage
  // 201 remains the next one for the second reading.
  const props = () =>
    ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 20101 }).reply.atkInfos[0].heroInfo.props;
  const before = props();
  // The oldest open offer, that of stage 105, is answered first. Option 3 costs 9 of the 10 stars.
  expect(buy(3).reply).toMatchObject({ ustar: 9, buff: [{ id: 105, str: '3' }] });
  expect(buy(1).refused, 'one star is left').toBe(true);
  // Option 0 is free and still answers the offer of stage 110, so it is recorded too.
  expect(buy(0).reply).toMatchObject({ ustar: 9, buff: [{ id: 105 }, { id: 110, str: '0' }] });
  const after = props();
  expect(['atk', 'def', 'maxhp'].filter((name) => after[name] > before[name])).toHaveLength(1);
});

it('guards make chapters safe, which weakens the enemies; a hero guards only one chapter', () => {
  const { player, ask } = fighter();
  ask(info);
  // Chapter 1 is won in `best` only. The present run is still empty, so battle 10101 can be
  // opened.
  westernCampaignOf(player).best = Object.fromEntries(Array.from({ length: 10 }, (_, i) => [101 + i, 3]));
  const set = (teams: string) => ask('ProtoCampaign_CampaignSetFbWestTeamsReq', { teams });
  const enemy = () => {
    const { reply } = ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 10101 });
    return reply.defInfos[0].heroInfo.props.atk;
  };
  const open = enemy();
  const uids = Object.keys(heroesOf(player)).join(':');
  // Refused are guards for chapter 2, which is not won yet, a uid that is no hero of the player,
  // and heroes named twice. Guards are saved only after all checks, so these requests change
  // nothing.
  expect([set(`2:${uids}`).refused, set(`1:${uids}:999`).refused, set(`1:${uids}:${uids}`).refused]).toEqual([
    true,
    true,
    true,
  ]);
  expect(set(`1:${uids}`).reply.teams).toBe(`1:${uids}`);
  expect(enemy()).toBeLessThan(open);
  // A chapter named without uids loses its guards.
  expect(set('1').reply.teams).toBe('');
});

it('rewards for the total of stars are given once', () => {
  const { player, ask } = fighter();
  const claim = () => ask('ProtoCampaign_CampaignGetFbWestStarsAwardReq', { id: 1 });
  expect(claim().refused).toBe(true);
  westernCampaignOf(player).best = { 101: 3, 102: 2 };
  // The reply lists the star totals of claimed awards, not the player's own stars. Both happen to
  // be 5 here.
  expect(claim().reply.stars).toBe('5');
  expect(claim().refused).toBe(true);
});

it('computer players who have won all stages lose some within a day, so that players can rank above them', async () => {
  const server = await startServer({ lords: 300 });
  onTestFinished(() => server.close());
  runHabits(server);
  const computerPlayers = computerPlayersOf(server).filter((computerPlayer) =>
    isOpen(computerPlayer, FunctionManageIdx.INSTANCE_ZSXY),
  );
  // Everyone starts with all stages won, so lower numbers after the next `runHabits` can only come
  // from losses.
  for (const computerPlayer of computerPlayers)
    westernCampaignOf(computerPlayer).best = Object.fromEntries([...table('FB_WEST').keys()].map((id) => [id, 3]));
  server.clockOffset += DAY;
  runHabits(server);
  const stages = computerPlayers
    .map((computerPlayer) => Object.keys(westernCampaignOf(computerPlayer).best).length)
    .sort((a, b) => b - a);
  // The list is sorted from most to fewest, so the first entry is the leader and the middle one
  // the median. An empty list would fail here.
  expect(stages[0]).toBeLessThan(100);
  expect(stages[Math.floor(computerPlayers.length / 2)], 'most computer players have won few stages').toBeLessThan(30);
});
