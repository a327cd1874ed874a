import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { chapterOf, getRelChapterId } from '../../src/activity/treasureGround';
import { rowsOf, type Run } from './schedule';
import { claimPack, packState, sellPack } from './packs';
import { CLAIMABLE, type RunProgress, type Granted, onActivity, OPEN, TAKEN, rewardStatus } from './state';
import { countSince } from './steps';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { type Row, setting } from '../core/tables';

// The treasure exploration, an activity in which players dig for prizes. Each chapter (stage) has as many places as
// prizes, and its best prize opens the next chapter. `taken` of the player's progress has the found prizes by place,
// and also the finished tasks and the bought offers by their id.

/** `grade` of the prize that opens the next chapter. */
const BEST_GRADE = 1;

onActivity(ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION, {
  /** The prizes that the player has dug up, the state of tasks and offers, and how many chapters he has finished. */
  show(context, run, progress) {
    const tasksAndOffers = extras(run);
    const foundPrizes = Object.entries(progress.taken)
      .filter(([key]) => !tasksAndOffers.has(key))
      // Clients read the prize's id from `proc`.
      .map(([place, prize]) => [place, { proc: String(prize), totalproc: '1', status: TAKEN }]);
    const extraStates = [...tasksAndOffers.values()].map((extra) => [
      extra.id,
      extraState(context, run, progress, extra),
    ]);
    return {
      rows: Object.fromEntries([...foundPrizes, ...extraStates]),
      counters: { floor: progress.counters.floor ?? 0 },
    };
  },
  /** Digs at a place, or takes the task or offer with this id. */
  claim(context, run, progress, id) {
    const extra = extras(run).get(String(id));
    return extra ? takeExtra(context, run, progress, extra) : dig(context, run, progress, id);
  },
  sell(_context, run, progress, product, [id]) {
    const extra = extras(run).get(id);
    return sellPack(progress, extra && packOf(extra), product);
  },
});

/**
 * The player digs at a place of a chapter and finds one of the prizes that are left there. The chapter is finished when
 * he finds its best prize.
 */
function dig(context: Context, run: Run, progress: RunProgress, place: number): Granted {
  const { taken: prizeByPlace, counters } = progress;
  const chapter = chapterOf(place);
  const prizes = [...rowsOf(run, 'TreasureExp').values()].filter(({ type }) => type === chapter);
  const firstPlace = getRelChapterId(chapter, 1);
  const isInChapter = place >= firstPlace && place < firstPlace + prizes.length;
  const { floor: finishedChapters = 0 } = counters;
  need(isInChapter && chapter <= finishedChapters + 1, Text.NOT_OPEN);
  need(!prizeByPlace[place], Text.CLAIMED);

  const foundIds = Object.values(prizeByPlace);
  const prizesLeft = prizes.filter(({ id }) => !foundIds.includes(id));
  pay(context, setting(Setting.DIG_COST));
  const prize = prizesLeft[Math.floor(Math.random() * prizesLeft.length)];
  prizeByPlace[place] = prize.id;
  if (prize.grade === BEST_GRADE) counters.floor = chapter;
  return { row: place, reward: prize.rewards };
}

// Tasks and offers of the treasure exploration

/** A task or an offer in the windows of the exploration. */
type Extra = Row<'TreasureExpTask'>;

const TASK = 1;

const extras = (run: Run) => rowsOf(run, 'TreasureExpTask', 1);

const packOf = ({ id, recharge, rewards }: Extra) => ({ id, rechargeid: recharge, rewards });

/** Progress of a task, or whether an offer can still be bought. */
function extraState(context: Context, run: Run, progress: RunProgress, extra: Extra) {
  if (extra.type !== TASK) return packState(progress, packOf(extra));
  const count = countSince(context, run, progress, extra.deed);
  const status = rewardStatus(!!progress.taken[extra.id], count >= extra.goal);
  return { proc: String(Math.min(count, extra.goal)), totalproc: String(extra.goal), status };
}

/** Gives the reward of a task, or sells an offer for items. Offers for money were paid before. */
function takeExtra(context: Context, run: Run, progress: RunProgress, extra: Extra): Granted {
  const isForMoney = !!extra.recharge;
  if (isForMoney) return claimPack(progress, packOf(extra));
  const { status } = extraState(context, run, progress, extra);
  need(status === (extra.type === TASK ? CLAIMABLE : OPEN), Text.NOT_REACHED);
  if (extra.cost) pay(context, extra.cost);
  progress.taken[extra.id] = 1;
  return { row: extra.id, reward: extra.rewards };
}
