import { tryStep } from '../core/atOnce';
import type { Context } from '../core/Context';
import { Refusal } from '../core/Refusal';
import { row } from '../core/tables';
import { mailRewards } from '../social/letters';
import { forgetRun } from './runRecords';
import { endedRun, type Run, runOf } from './schedule';
import { progressOfAllRuns, CLAIMABLE, type RunProgress, gameOf, kindOf } from './state';

/** Mails what the player has paid for or earned in activities that have ended, and has not claimed. */
export function sendUnclaimed(context: Context): void {
  const { server, player } = context;
  const rewardsByActivity: Record<string, string[]> = {};
  for (const key of Object.keys(progressOfAllRuns(player)))
    // If one activity fails, the rewards of the others are still sent.
    tryStep(server, () => settleRun(context, key, rewardsByActivity));
  mailRewards(context, rewardsByActivity);
}

/** If a run has ended, adds its unclaimed rewards to `rewardsByActivity` and forgets what the player did in it. */
function settleRun(context: Context, key: string, rewardsByActivity: Record<string, string[]>): void {
  const progressByRun = progressOfAllRuns(context.player);
  const progress = progressByRun[key];
  if (!progress) return;
  const { start } = progress;
  // After the clock was set back, a run may begin in the future. Keep its record.
  const isInFuture = start > context.now;
  if (isInFuture) return;

  // The key is "plan" or "plan:start" (see `ofRun`).
  const planId = parseInt(key);
  const plan = row('ACTIVITY_PLAN', planId);
  // Players can still take part in the run, or finish a game of it.
  const isActive = !!plan && (runOf(context, plan)?.start === start || gameOf(context, plan)?.start === start);
  if (isActive) return;

  const run = endedRun(planId, start, context.now);
  // If the tables no longer contain the activity, its rewards are unknown.
  if (run) {
    const unclaimed = unclaimedRewards(context, run, progress);
    if (unclaimed.length) (rewardsByActivity[run.plan.name] ??= []).push(...unclaimed);
  }
  forgetRun(progressByRun, planId, start);
}

/** Claims everything that the player can claim in a run of an activity, and returns the rewards. */
export function unclaimedRewards(context: Context, run: Run, progress: RunProgress): string[] {
  const kind = kindOf(run);
  const rewards: string[] = [];
  const triedRows = new Set<string>();
  const nextClaimableRow = () => {
    const rows = kind?.show(context, run, progress).rows ?? {};
    return Object.keys(rows).find((id) => rows[id].status === CLAIMABLE && !triedRows.has(id));
  };
  // Looks again after each claim, which may have made another row claimable: claimed missions open reward boxes.
  for (let row = nextClaimableRow(); row && kind?.claim; row = nextClaimableRow()) {
    triedRows.add(row);
    try {
      rewards.push(kind.claim(context, run, progress, Number(row)).reward);
    } catch (error) {
      // A refused claim brings nothing, and does not stop the others.
      if (!(error instanceof Refusal)) throw error;
    }
  }
  const rewardsWithoutRow = kind?.owed?.(context, run, progress) ?? [];
  return [...rewards, ...rewardsWithoutRow];
}
