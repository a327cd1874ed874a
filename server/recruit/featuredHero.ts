import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { ownStateMessage } from '../activities/activityChanges';
import { type Run, runningOf } from '../activities/schedule';
import { fillText, type RunProgress, runProgressOf } from '../activities/state';
import { on } from '../core/handlers';
import { row } from '../core/tables';

// The hero that a hero call (an event, see `heroCall`) features. The player chooses him among a few.

/** Heroes that the player can feature, the featured one first. */
export function candidatesOf(run: Run, { counters }: RunProgress): string[] {
  const heroes = run.define.param.split(':');
  const first = (counters.featured ?? 0) % heroes.length;
  return [...heroes.slice(first), ...heroes.slice(0, first)];
}

export const heroOfCall = (run: Run, progress: RunProgress) => Number(candidatesOf(run, progress)[0]);

/** Features the next of the heroes among which the player can choose. */
on('ProtoActivity_ActivityChangeHeroReq', (_request, context) => {
  const run = runningOf(context, PanelManageIdx.ACTIVITY_HERO_RECRUIT);
  const { counters } = runProgressOf(context.player, run);
  counters.featured = (counters.featured ?? 0) + 1;
  context.push('ProtoActivity_ActivityGetActivityInfoReq', ownStateMessage(context, run));
  return { activityId: run.activityId };
});

/** Replaces the placeholders in a reward by the souls and the talent stones of the featured hero. */
export function rewardForHero(run: Run, progress: RunProgress, reward: string): string {
  const [hero] = candidatesOf(run, progress);
  const talentStone = `14${hero}`;
  return fillText(reward, String(row('HERO', hero)?.needSoul), talentStone);
}
