/*
 * Tests the server's battle rules with sample tables: computer opponents are repeatable and have
 * the requested combat power, and a report passes only if repeating the battle gives the same
 * stars and text.
 */
import { expect, it } from 'vitest';
import { HeroId } from '../core/testing/ids';
import { battleRands, checkReport, npcTeam } from './rules';
import { runBattle, useTables } from './sim/runBattle';
import type { BattleSetup } from './sim/types';
import { battleTables } from './testing/sampleBattle';

const team = (stage: string, power: number) => npcTeam({ stage, power, level: 10, chief: HeroId.TSUKIKO });

it('creates the same team for a stage each time, with the given combat power', () => {
  useTables(battleTables());
  const units = team('city 3', 50_000);
  expect(units).toEqual(team('city 3', 50_000));
  expect(units).not.toEqual(team('city 4', 50_000));
  expect(units.map((unit) => unit.heroInfo.isChief).sort()).toEqual([0, 0, 0, 0, 1]);
  const power = units.reduce((sum, unit) => sum + unit.heroInfo.power! + unit.armyInfo!.power!, 0);
  // Scaling rounds the power of each unit separately. Five heroes and five troops can each be off
  // by 0.5, so the sum may miss the target by up to 5.
  expect(Math.abs(power - 50_000)).toBeLessThan(10);
});

it('accepts only the result that the battle engine computes', () => {
  useTables(battleTables());
  const setup: BattleSetup = {
    type: 100,
    mapId: 1,
    mask: 'token',
    rands: battleRands('token'),
    atkInfos: team('a', 90_000),
    defInfos: team('b', 50_000),
    atkBaseArr: [{ playerUid: '7' }],
    defBaseArr: [{}],
  };
  const { star, result } = runBattle(setup, battleTables());
  expect(star).toBeGreaterThan(0);
  expect(checkReport(setup, battleTables(), star, result).accepted).toBe(true);
  // With whole stars, `3 - star` always differs from `star`: 3 becomes 0, and 2 becomes 1.
  expect(checkReport(setup, battleTables(), 3 - star, result).accepted).toBe(false);
  expect(checkReport(setup, battleTables(), star, result.replace('|', '|1')).accepted).toBe(false);
});
