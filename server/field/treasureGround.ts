import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { chapterOf, getRelChapterId } from '../../src/activity/treasureGround';
import { rowsOf, type Run } from '../activities/schedule';
import { claimPack, packState, sellPack } from '../activities/packs';
import { CLAIMABLE, type Deeds, type Granted, onActivity, OPEN, TAKEN, rewardStatus } from '../activities/state';
import { countSince } from '../activities/steps';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { type Row, setting } from '../core/tables';

/** `grade` of the prize that opens the next chapter. */
const BEST_GRADE = 1;

/** The prizes that are buried in a chapter (a stage of the exploration). */
const prizesOf = (run: Run, chapter: number) =>
  [...rowsOf(run, 'TreasureExp').values()].filter(({ type }) => type === chapter);

// Tasks and offers of the treasure exploration

/** A task or an offer in the windows of the exploration. */
type Extra = Row<'TreasureExpTask'>;
const TASK = 1;
const extras = (run: Run) => rowsOf(run, 'TreasureExpTask', 1);
const packOf = ({ id, recharge, rewards }: Extra) => ({ id, rechargeid: recharge, rewards });

/** Progress of a task, or whether an offer can still be bought. */
function extraState(context: Context, run: Run, deeds: Deeds, extra: Extra) {
  if (extra.type !== TASK) return packState(deeds, packOf(extra));
  const count = countSince(context, run, deeds, extra.deed);
  const status = rewardStatus(!!deeds.taken[extra.id], count >= extra.goal);
  return { proc: String(Math.min(count, extra.goal)), totalproc: String(extra.goal), status };
}

/** Gives the reward of a task, or sells an offer for items. Offers for money were paid before. */
function takeExtra(context: Context, run: Run, deeds: Deeds, extra: Extra): Granted {
  const isForMoney = !!extra.recharge;
  if (isForMoney) return claimPack(deeds, packOf(extra));
  const { status } = extraState(context, run, deeds, extra);
  need(status === (extra.type === TASK ? CLAIMABLE : OPEN), Text.NOT_REACHED);
  if (extra.cost) pay(context, extra.cost);
  deeds.taken[extra.id] = 1;
  return { row: extra.id, reward: extra.rewards };
}

/** The state of a place at which the player has found a prize. Clients read the prize's id from `proc`. */
const foundState = (prize: number) => ({ proc: String(prize), totalproc: '1', status: TAKEN });

/** `taken` has the found prizes by place. It also has the finished tasks and bought offers, by their id. */
function foundPrizes(run: Run, { taken }: Deeds) {
  const tasksAndOffers = extras(run);
  return Object.entries(taken).filter(([key]) => !tasksAndOffers.has(key));
}

/** Number of chapters whose best prize the player has found. */
const finishedChapters = ({ counters }: Deeds): number => counters.floor ?? 0;

/** The player digs at places, of which each holds one of the chapter's remaining prizes. */
onActivity(ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION, {
  /** The prizes that the player has dug up, the state of tasks and offers, and how many chapters he has finished. */
  show(context, run, deeds) {
    const prizes = foundPrizes(run, deeds).map(([place, prize]) => [place, foundState(prize)]);
    const tasksAndOffers = [...extras(run).values()].map((extra) => [extra.id, extraState(context, run, deeds, extra)]);
    return {
      rows: Object.fromEntries([...prizes, ...tasksAndOffers]),
      counters: { floor: finishedChapters(deeds) },
    };
  },
  /** Digs at a place, or takes the task or offer with this id. */
  claim(context, run, deeds, id) {
    const extra = extras(run).get(String(id));
    return extra ? takeExtra(context, run, deeds, extra) : dig(context, run, deeds, id);
  },
  sell(_context, run, deeds, product, [id]) {
    const extra = extras(run).get(id);
    return sellPack(deeds, extra && packOf(extra), product);
  },
});

/** Refuses if there is no such place, or if the player has not reached its chapter. A chapter has a place for each prize. */
function needOpenPlace(run: Run, deeds: Deeds, place: number): void {
  const chapter = chapterOf(place);
  const firstPlace = getRelChapterId(chapter, 1);
  const isInChapter = place >= firstPlace && place < firstPlace + prizesOf(run, chapter).length;
  const lastOpenChapter = finishedChapters(deeds) + 1;
  need(isInChapter && chapter <= lastOpenChapter, Text.NOT_OPEN);
}

/**
 * The player digs at a place of a chapter and finds one of the prizes that are left there. The best prize opens the next
 * chapter.
 */
function dig(context: Context, run: Run, deeds: Deeds, place: number): Granted {
  const { taken: prizeByPlace, counters } = deeds;
  needOpenPlace(run, deeds, place);
  need(!prizeByPlace[place], Text.CLAIMED);
  const chapter = chapterOf(place);
  const foundIds = Object.values(prizeByPlace);
  const prizesLeft = prizesOf(run, chapter).filter(({ id }) => !foundIds.includes(id));
  pay(context, setting(Setting.DIG_COST));
  const prize = prizesLeft[Math.floor(Math.random() * prizesLeft.length)];
  prizeByPlace[place] = prize.id;
  if (prize.grade === BEST_GRADE) counters.floor = chapter;
  return { row: place, reward: prize.rewards };
}
