/*
 * Tests the hero challenge in two ways: it fights stages during and after a run of the activity,
 * and it compares the enemies built from the table rows with those that the rows show.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../src/core/BattleType';
import { byHand } from './activities/byHand';
import { runs } from './activities/schedule';
import { Context } from './Context';
import './features/heroChallenge';
import { enemiesOf } from './battles';
import { enemyOf } from './features/heroChallenge';
import { owned } from './rewards';
import { table } from './tables';
import { fighter } from './testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_SJTZ;
const SOULS = 70011;
const PLAN = 90;

it('stages of a ladder are fought in their order, each rewarded once, while the activity lasts', () => {
  const { player, server, fight } = fighter();
  Object.assign(server, { openedAt: server.now, startedAt: server.now });
  // Starts the plan now, so that `runs` has a run of it whose id the fights can name.
  byHand(server as never)[PLAN] = server.now;
  const run = runs(new Context(server as never, player)).find(({ plan }) => plan.id === PLAN)!;
  const go = (stage: number) => fight(TYPE, stage, String(run.activityId));
  expect(go(102)).toBe('closed');
  const before = owned(player, SOULS);
  expect(go(101)).toBeGreaterThan(0);
  expect(owned(player, SOULS)).toBe(before + 2);
  expect(go(101)).toBe('closed');
  expect(go(102)).toBeGreaterThan(0);
  // Stage 102 has been won, so only the end of the run can close stage 103.
  server.now = run.end + 1;
  expect(go(103)).toBe('closed');
});

it('the enemies whom a stage shows are those who fight', () => {
  // Both lists are sorted as text, so the order of the enemies does not matter. Rows whose id is a
  // multiple of 100 are left out.
  for (const row of table('HeroChallenge_1').values())
    if (row.id % 100)
      expect(enemiesOf(enemyOf(row)).sort().join(), `stage ${row.id}`).toBe(
        String(row.herohead).split(',').sort().join(),
      );
});
