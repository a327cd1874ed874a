/*
 * Plays the treasure hunt through the requests a client would send, and checks replies, pushed
 * messages and the player's bag. `hunter` prepares a lord with strong heroes and returns helpers
 * that save teams, open the map and walk through it. Their order matters: teams must be saved
 * before the map opens, and opening it begins the run that the later steps need. Each test gets a
 * new lord, and two of them weaken the heroes so that battles are lost.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { canReach, cellAt, CellKind, ENDED_SHORT, mapRowId } from '../../src/pve/treasureHunt/huntRules';
import { attributesOf, GOLD } from '../player/attributes';
import './treasureHunt';
import '../profile/vipRequests';
import { heroesOf, newHero } from '../heroes/heroes';
import { countInBag } from '../player/rewards';
import { row, table } from '../core/tables';
import type { Answer } from '../testing/answerOf';
import { fighter } from '../testing/fighter';

const COIN = 20814;
/** Id of the energy for treasure hunts in the table `PURCHASE`. */
const ENERGY = 1181;
const { COMBAT_TYPE_XUNBAO: TYPE } = BattleType;

function hunter() {
  const lord = fighter();
  const all = heroesOf(lord.player);
  // Three teams of three need nine different heroes, since no hero may be in two teams. Heroes the
  // lord already has are kept.
  for (const id of [...table('HERO').keys()].slice(0, 12)) if (!all[id]) newHero(lord.player, all, Number(id));
  for (const hero of Object.values(all)) Object.assign(hero, { level: 100, star: 10 });
  const uids = Object.values(all).map(({ uid }) => uid);
  // Uids 0 to 2 form the first team, 3 to 5 the second and 6 to 8 the third, with commas inside a
  // team and colons between teams.
  const teams = [0, 1, 2].map((team) => uids.slice(3 * team, 3 * team + 3).join());
  const create = () => lord.ask('ProtoCampaign_CampaignExplorationCreTeamReq', { teamArrStr: teams.join(':') });
  const info = () => lord.ask('ProtoCampaign_CampaignExplorationInfoReq').reply;
  const map = () => lord.ask('ProtoCampaign_CampaignExplorationFbReq');
  /** Enters a cell of the next row, with an enemy if possible, and returns the reply. */
  const step = () => {
    // `sweep` counts the explored stages, so the run takes place in the one after them. `floor` is
    // the row to enter next, not the row where the teams stand.
    const stage = info().sweep + 1;
    const { floor, index } = map().reply.fbData;
    const cells = [index - 1, index, index + 1].flatMap((column) => {
      const cell = cellAt(row('FB_DRUM_MAP', mapRowId(stage, floor)), column);
      return cell && canReach(index, column) ? [{ column, ...cell }] : [];
    });
    const { column, kind } = cells.find((cell) => cell.kind === CellKind.ENEMY) ?? cells[0];
    if (kind !== CellKind.ENEMY)
      return lord.ask('ProtoCampaign_CampaignExplorationStepRowReq', { index: column }).reply;
    const params = `${mapRowId(stage, floor)},1`;
    lord.ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: column, params });
    const report = { type: TYPE, instId: column, star: 3, validStr: 'x' };
    // A won battle moves the teams itself, so the step arrives as a pushed message and not as the
    // reply to a step request.
    const { pushed } = lord.ask('ProtoCampaign_CampaignBattleCallBackReq', report);
    const name = 'ProtoCampaign_CampaignExplorationStepRowReq';
    return pushed.find((push) => push.name === name)?.body as Answer<typeof name> | undefined;
  };
  const run = () => {
    // Ends at the first step whose `finish` is not 0, or with undefined if a battle pushed no
    // step.
    for (;;) {
      const reply = step();
      if (!reply || reply.finish) return reply?.finish;
    }
  };
  return { ...lord, uids, create, info, map, run };
}

let lord: ReturnType<typeof hunter>;
beforeEach(() => void (lord = hunter()));

describe('the treasure hunt', () => {
  it('is crossed row by row until a stage is explored, with teams that cannot be changed during a run', () => {
    expect(lord.map().refused).toBe(true);
    lord.create();
    lord.map();
    expect([lord.info().isInFb, lord.create().refused]).toEqual([1, true]);
    // The second run ends short, so stage 2 needs a third run before `sweep` reaches 2.
    const ends = [lord.run(), lord.run(), lord.run()];
    expect(ends).toEqual([1, ENDED_SHORT, 2]);
    expect([lord.info().sweep, lord.info().isInFb, lord.create().refused]).toEqual([2, 0, undefined]);
  });

  it('keeps wounds between battles until a team is revived or the run ends', () => {
    for (const hero of Object.values(heroesOf(lord.player))) Object.assign(hero, { level: 1, star: 1, troop: 0 });
    lord.ask('ProtoCampaign_CampaignExplorationCreTeamReq', { teamArrStr: `${lord.uids[0]}:-1:-1` });
    lord.map();
    const fight = (team: number) => lord.fight(TYPE, 2, `${mapRowId(1, 1)},${team}`);
    const units = (): string[] => lord.ask('ProtoCampaign_CampaignExplorationGetTeamReq').reply.teamArr;
    const enemies = () => lord.map().reply.npcInfo[2];
    const before = enemies();
    expect(fight(1)).toBe(0);
    // The team's only hero fell in the first battle, which leaves nobody to open a second one.
    expect(fight(1)).toBe('closed');
    expect(enemies()).not.toBe(before);
    const fallen = units()[0];
    expect(lord.ask('ProtoCampaign_CampaignExplorationRebornReq', { groupId: 1 }).refused).toBeUndefined();
    expect(units()[0]).not.toBe(fallen);
    // The first revival deleted the wounds, and a team without wounds cannot be revived.
    expect(lord.ask('ProtoCampaign_CampaignExplorationRebornReq', { groupId: 1 }).refused).toBe(true);
  });

  it('decides a battle that the player leaves before he can enter another cell, and keeps its wounds', () => {
    for (const hero of Object.values(heroesOf(lord.player))) Object.assign(hero, { level: 1, star: 1, troop: 0 });
    lord.ask('ProtoCampaign_CampaignExplorationCreTeamReq', { teamArrStr: `${lord.uids[0]}:-1:-1` });
    lord.map();
    const params = `${mapRowId(1, 1)},1`;
    lord.ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 2, params });
    // No result was reported for the battle in column 2, so this step first settles it as a
    // defeat. The teams are still before row 1 and may enter column 3.
    expect(lord.ask('ProtoCampaign_CampaignExplorationStepRowReq', { index: 3 }).refused).toBeUndefined();
    const [unit] = lord.ask('ProtoCampaign_CampaignExplorationGetTeamReq').reply.teamArr;
    expect(unit).toMatch(/^\d+,0,/);
  });

  it('sweeps explored stages for power, which is regained with time and can be bought', () => {
    const sweep = (fid: number) => lord.ask('ProtoCampaign_CampaignExplorationSweepReq', { fid });
    expect(sweep(1).refused).toBe(true);
    lord.create();
    lord.run();
    const before = countInBag(lord.player, COIN);
    const { swapsteps } = row('FB_DRUM', 1)!;
    expect(sweep(1).reply.awards).toHaveLength(swapsteps);
    expect([lord.info().power, countInBag(lord.player, COIN) - before]).toEqual([100 - swapsteps, swapsteps]);
    // A point returns every 360 seconds, counted from the sweep because the power was full until
    // then. Two intervals give two points: with 10 sweeps, 100 falls to 90 and rises to 92.
    lord.server.now += 2 * 360 + 1;
    expect(lord.info().power).toBe(102 - swapsteps);
    // Uses up the power until too little is left for another sweep, so that the last one can
    // succeed only through the purchase.
    while (!sweep(1).refused);
    attributesOf(lord.player)[GOLD] = 1000;
    lord.ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id: ENERGY, num: 1 });
    expect([lord.info().power >= 20, sweep(1).refused]).toEqual([true, undefined]);
  });
});
