/*
 * Runs hero challenge battles against the rules that importing `./heroChallenge` registers. The
 * first two tests start an activity by hand, look up its run to learn the activity id, and pass
 * that id as the battle's `params`. The last one needs no player: it compares table rows with the
 * teams built from them.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { runningActivities } from '../activities/schedule';
import { Context } from '../core/Context';
import './heroChallenge';
import { enemyOf } from './heroChallenge';
import { heroesOf } from '../heroes/heroes';
import { countInBag } from '../player/rewards';
import { row, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { fighter } from '../testing/fighter';
import { enemiesOf } from '../battle/battleSetup';

const TYPE = BattleType.COMBAT_TYPE_SJTZ;

it('stages are fought in their order and rewarded once, while the activity is running', () => {
  const { player, server, fight } = fighter();
  Object.assign(server, { openedAt: server.now });
  startedByHand(server)[PlanId.HERO_CHALLENGE] = server.now;
  const run = runningActivities(new Context(server, player)).find(({ plan }) => plan.id === PlanId.HERO_CHALLENGE)!;
  const go = (stage: number) => fight(TYPE, stage, String(run.activityId));
  // Stage 101 is still unwon, so `nextStage` returns 101 and the id 102 doesn't match.
  expect(go(102)).toBe('closed');
  const before = countInBag(player, ItemId.SOUL_OF_RASHAD);
  expect(go(101)).toBeGreaterThan(0);
  expect(countInBag(player, ItemId.SOUL_OF_RASHAD)).toBe(before + 2);
  // The victory has set `taken[101]`, so the next stage is now 102 and 101 can't be rewarded
  // twice.
  expect(go(101)).toBe('closed');
  expect(go(102)).toBeGreaterThan(0);
  // Stage 103 would be next after 101 and 102, so only the end of the run can refuse it.
  server.now = run.end + 1;
  expect(go(103)).toBe('closed');
});

it('a stage that excludes some heroes refuses a team with one of them', () => {
  const { player, server, fight } = fighter();
  startedByHand(server)[PlanId.HERO_CHALLENGE_OF_FEW] = server.now;
  const { activityId } = runningActivities(new Context(server, player)).find(
    ({ plan }) => plan.id === PlanId.HERO_CHALLENGE_OF_FEW,
  )!;
  const GUARD = 1;
  const go = (admit: (job: number) => boolean) => {
    const team = Object.entries(heroesOf(player)).filter(([, { id }]) => admit(row('HERO', id)!.job));
    // A team is stored by battle type as hero uids joined with commas.
    teamsOf(player)[TYPE] = team.map(([uid]) => uid).join(',');
    return fight(TYPE, 301, String(activityId));
  };
  // The full team includes a hero whom the stage's `ban` excludes. The same stage opens once
  // heroes with job 1 are left out.
  expect(go(() => true)).toBe('closed');
  expect(go((job) => job !== GUARD)).toBeGreaterThan(0);
});

it('the enemies that a stage shows are those in its battle', () => {
  // The order of heroes doesn't matter, so both sides are sorted. Rows whose id is a multiple of
  // 100 are skipped.
  for (const row of [...table('HeroChallenge_1').values(), ...table('HeroChallenge_2' as 'HeroChallenge_1').values()])
    if (row.id % 100)
      expect(enemiesOf(enemyOf(row)).sort().join(), `stage ${row.id}`).toBe(row.herohead.split(',').sort().join());
});
