import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { Period, periodAt, periodEnd } from '../../src/pve/challengeTasks/challengeRules';
import { claimPack, packState, paidRewards, sellPack } from '../activities/packs';
import { rowsOf, type Run } from '../activities/schedule';
import { CLAIMABLE, type RunProgress, onActivity, rewardStatus } from '../activities/state';
import { addOwed } from '../core/records';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { type Row } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';
import { byId } from './offerRecords';

// Gift packs. Some are sold, and renewed each day or each week; others are free after reaching a target.

/** Values of the column `paytype`. */
const RENEWED = 1;
const FREE = 2;
/** Value of the column `time` of packs that are renewed each week. All others are renewed each day. */
const WEEKLY = 2;

/** The first digit of a pack's id is the number of its table among those of the activity. */
const giftRow = (run: Run, id: number) => rowsOf(run, 'GiftPackage_1', Number(String(id)[0]) - 1).get(String(id));
const giftRows = (run: Run) => {
  const tables = run.define.template.split(',');
  return tables.flatMap((_name, at) => [...rowsOf(run, 'GiftPackage_1', at).values()]);
};

/** Whether the player can buy or claim a gift pack. Free packs have a goal, such as a level. */
function giftState({ player }: Context, runProgress: RunProgress, gift: Row<'GiftPackage_1'>) {
  if (gift.paytype !== FREE) return packState(runProgress, gift);
  const goal = Number(gift.target);
  const progress = reachedCount(player, gift.missiontype, 0);
  const status = rewardStatus(!!runProgress.taken[gift.id], progress >= goal);
  return { status, proc: String(Math.min(progress, goal)), totalproc: String(goal) };
}

/** Resets some packs each day or each week, so that the player can buy them again. */
function renewGifts(context: Context, run: Run, runProgress: RunProgress): void {
  for (const gift of giftRows(run)) {
    const { id, paytype, time } = gift;
    if (paytype !== RENEWED) continue;
    const lastPeriodKey = `period_${id}`;
    const period = periodAt(time === WEEKLY ? Period.WEEK : Period.DAY, context.now);
    // Not `===`: worlds from older versions may have a week number that is too high by one.
    const isUpToDate = runProgress.counters[lastPeriodKey] >= period;
    if (isUpToDate) continue;
    runProgress.counters[lastPeriodKey] = period;
    // A pack that was paid but not claimed is mailed, since the player can no longer claim it after the reset.
    addOwed(context, { [run.plan.name]: paidRewards(runProgress, [gift]) });
    delete runProgress.taken[id];
  }
}

onActivity(ACTIVITY_TAB.ACTIVITY_GIFT, {
  /** Shows the packs, and when the packs of the day and of the week are renewed. */
  show(context, run, runProgress) {
    renewGifts(context, run, runProgress);
    return {
      rows: byId(giftRows(run).map((gift) => [gift.id, giftState(context, runProgress, gift)])),
      counters: { refTime: periodEnd(Period.DAY, context.now), weekRef: periodEnd(Period.WEEK, context.now) },
    };
  },
  sell(context, run, runProgress, product, [id]) {
    renewGifts(context, run, runProgress);
    return sellPack(runProgress, giftRow(run, Number(id)), product);
  },
  claim(context, run, runProgress, id) {
    const gift = giftRow(run, id);
    if (gift?.paytype !== FREE) return claimPack(runProgress, gift);
    need(giftState(context, runProgress, gift).status === CLAIMABLE, Text.NOT_REACHED);
    runProgress.taken[id] = 1;
    return { row: id, reward: gift.rewards };
  },
});
