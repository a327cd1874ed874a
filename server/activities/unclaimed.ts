import { tryStep } from '../core/atOnce';
import type { Context } from '../core/Context';
import { Refusal } from '../core/Refusal';
import { row } from '../core/tables';
import { mailRewards } from '../social/letters';
import { forgetRun } from './runRecords';
import { endedRun, type Run, runOf } from './schedule';
import { allDeeds, CLAIMABLE, type Deeds, gameOf, kindOf } from './state';

/** Mails what the player has paid for or earned in activities that have ended, and has not claimed. */
export function sendUnclaimed(context: Context): void {
  const { server, player } = context;
  const rewards: Record<string, string[]> = {};
  for (const key of Object.keys(allDeeds(player)))
    tryStep(server, () => {
      const deedsByRun = allDeeds(player);
      const deeds = deedsByRun[key];
      const planId = parseInt(key);
      const plan = row('ACTIVITY_PLAN', planId);
      const isActive = plan && [runOf, gameOf].some((find) => find(context, plan)?.start === deeds?.start);
      // After the clock was set back, a run may begin in the future. Keep its record.
      if (!deeds || isActive || deeds.start > context.now) return;
      const run = endedRun(planId, deeds.start, context.now);
      const unclaimed = run ? unclaimedRewards(context, run, deeds) : [];
      forgetRun(deedsByRun, { plan: { id: planId }, start: deeds.start });
      if (unclaimed.length) (rewards[run!.plan.name] ??= []).push(...unclaimed);
    });
  mailRewards(context, rewards);
}

/** Claims all rewards of a run that the player can claim, and returns them. */
export function unclaimedRewards(context: Context, run: Run, deeds: Deeds): string[] {
  const kind = kindOf(run);
  const rewards: string[] = [];
  const tried = new Set<string>();
  // A claim can make another reward claimable: claimed missions open reward boxes, for example.
  const next = () =>
    Object.entries(kind?.show(context, run, deeds).rows ?? {}).find(
      ([id, { status }]) => status === CLAIMABLE && !tried.has(id),
    );
  for (let open = next(); open && kind?.claim; open = next()) {
    tried.add(open[0]);
    try {
      rewards.push(kind.claim(context, run, deeds, Number(open[0])).reward);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
    }
  }
  return [...rewards, ...(kind?.owed?.(context, run, deeds) ?? [])];
}
