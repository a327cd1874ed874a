import {
  type LevelRow,
  levelsGained,
  openAwards,
  paidAward,
  priceList,
  rowOfAward,
  TASKS_ORDER,
  termsOf,
} from '../../src/activity/warOrder/warOrderRules';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { purchaseCost } from '../../src/core/purchaseCost';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { rowsOf, needRunning, type Run } from './schedule';
import { CLAIMABLE, type RunProgress, runProgressOf, type Granted, onActivity, OPEN, rewardStatus } from './state';
import { sendActivityChanges } from './activityChanges';
import { countSince } from './steps';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { Deed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, pay, mergeRewards } from '../player/rewards';
import { numberSetting, type Row, setting } from '../core/tables';

// War orders: the player earns experience, and each level that he reaches has a free reward and a paid one. There are
// two kinds. One has tasks, whose rewards bring experience. The others count the points of the daily tasks as
// experience, and have a shop.
//
// The player's state is in the `counters` of his progress, with the names that clients know: `level` and `exp`, `isBuy`
// for the paid rewards, and `buyLv` for the levels that he has bought. `records` lists the claimed rewards of levels.
// `taken` marks the tasks whose reward was claimed, and counts how often each offer of the shop was bought.

const PANEL = PanelManageIdx.ACTIVITY_WARORDER;

onActivity(PANEL, {
  /** The level of the war order, and its tasks or the offers of its shop. */
  show(context, run, progress) {
    countTaskPoints(context, run, progress);
    const { level = 0, exp = 0, isBuy = 0, buyLv = 0 } = progress.counters;
    const rows = [
      ...tasksOf(context, run, progress).map(({ task, state }) => [task.id, state]),
      ...shopOffers(run).map((offer) => [offer.id, { leftnum: leftOf(offer, context, progress), status: OPEN }]),
    ];
    return { rows: Object.fromEntries(rows), counters: { level, exp, isBuy, buyLv } };
  },
  /** The war order with tasks pays a reward for each task. All other war orders have a shop in place of tasks. */
  claim(context, run, progress, id) {
    if (!isTasksOrder(run)) return buyOffer(context, run, progress, id);
    const found = tasksOf(context, run, progress).find(({ task }) => task.id === id);
    need(found?.state.status === CLAIMABLE, Text.NOT_REACHED);
    progress.taken[id] = 1;
    addExperience(run, progress, found.task.active);
    return { row: id, reward: found.task.rewards };
  },
  owed: (_context, run, progress) => claimableAwards(run, progress).map((award) => rewardOf(run, award)),
  /**
   * Sells the paid rewards of all levels. There are two products: these rewards alone, and a dearer one that also
   * raises the level.
   */
  sell(_context, run, { counters }, product) {
    const { products, levelsWithOrder } = termsOf(run.define.id);
    need(products.includes(product.id) && !counters.isBuy, Text.BOUGHT);
    const { level = 0 } = counters;
    const [, productWithLevels] = products;
    const raisesLevel = product.id === productWithLevels;
    const extraLevels = raisesLevel ? levelsGained(levels(run), level, numberSetting(levelsWithOrder)) : 0;
    // At the highest level, the dearer product would bring nothing more than the other one.
    const bringsNothingMore = raisesLevel && !extraLevels;
    return {
      name: run.plan.name,
      // The reason why the sale is refused.
      closed: bringsNothingMore ? Text.SOLD_OUT : undefined,
      // Runs when the player has paid.
      credit() {
        counters.isBuy = 1;
        counters.level = level + extraLevels;
      },
    };
  },
});

// Levels and their rewards

const levels = (run: Run) => [...rowsOf(run, 'WarOrder_1').values()] as LevelRow[];

/** Adds experience, and raises the level as often as it suffices. Each level counts its experience from 0. */
function addExperience(run: Run, { counters }: RunProgress, experience: number): void {
  counters.exp = (counters.exp ?? 0) + experience;
  for (;;) {
    const nextLevel = levels(run).find(({ warlv }) => warlv === (counters.level ?? 0) + 1);
    if (!nextLevel || counters.exp < nextLevel.warexp) break;
    counters.exp -= nextLevel.warexp;
    counters.level = nextLevel.warlv;
  }
}

on('ProtoActivity_ActivityWarOrderGetRewardReq', ({ activityId, awardId }, context) => {
  const run = needRunning(context, activityId, PANEL);
  const progress = runProgressOf(context.player, run);
  const awards = claimableAwards(run, progress).filter((award) => !awardId || award === awardId);
  need(awards.length, Text.NOT_REACHED);
  const rewardStr = mergeRewards(awards.map((award) => rewardOf(run, award)));
  progress.records.push(...awards);
  give(context, rewardStr);
  sendActivityChanges(context, run);
  return { rewardStr };
});

/** Ids of all rewards of levels that the player can claim. */
const claimableAwards = (run: Run, { counters, records }: RunProgress) =>
  levels(run).flatMap((levelRow) =>
    openAwards(levelRow, { level: counters.level ?? 0, isBuy: !!counters.isBuy, records }),
  );

/** The reward that is claimed with this award id. */
function rewardOf(run: Run, award: number): string {
  const { id, payrewards, freerewards } = levels(run).find((level) => level.id === rowOfAward(award))!;
  return award === paidAward(id) ? payrewards : freerewards;
}

/** Sells levels of the war order for gold. */
on('ProtoActivity_ActivityWarOrderBuyLvReq', ({ activityId, level: count }, context) => {
  const run = needRunning(context, activityId, PANEL);
  const { counters } = runProgressOf(context.player, run);
  const terms = termsOf(run.define.id);
  const boughtBefore = counters.buyLv ?? 0;
  const highestLevel = levels(run).at(-1)!.warlv;
  const isForSale = boughtBefore + count <= numberSetting(terms.levelsForGold);
  need(count > 0 && isForSale && (counters.level ?? 0) + count <= highestLevel);
  pay(context, `${ITEM}:${GOLD}:${purchaseCost(priceList(setting(terms.prices)), boughtBefore, count)}`);
  Object.assign(counters, { buyLv: boughtBefore + count, level: (counters.level ?? 0) + count });
  sendActivityChanges(context, run);
  return { activityId };
});

// Tasks

const isTasksOrder = ({ define }: Run) => define.id === TASKS_ORDER;

/** The tasks of the war order with the player's progress. Only one war order has tasks. */
function tasksOf(context: Context, run: Run, progress: RunProgress) {
  if (!isTasksOrder(run)) return [];
  return [...rowsOf(run, 'MISSION', 1).values()].map((task) => {
    const goal = Number(splitList(task.times)[0] ?? 1);
    const count = countSince(context, run, progress, task.type);
    const status = rewardStatus(!!progress.taken[task.id], count >= goal);
    return { task, state: { proc: String(Math.min(count, goal)), totalproc: String(goal), status } };
  });
}

/** War orders without tasks get experience for the points of the daily tasks. */
function countTaskPoints(context: Context, run: Run, progress: RunProgress): void {
  if (isTasksOrder(run)) return;
  const points = countSince(context, run, progress, Deed.EARNED_POINTS);
  // The points that were already added as experience.
  const { counted: pointsBefore = 0 } = progress.counters;
  progress.counters.counted = points;
  if (points > pointsBefore) addExperience(run, progress, points - pointsBefore);
}

// Shop

/** The offers of the shop. The war order with tasks has none. */
const shopOffers = (run: Run) => (isTasksOrder(run) ? [] : [...rowsOf(run, 'WarOrderShop_1', 1).values()]);

/** Sells an offer of the war order's shop. Some offers need a level of the war order. */
function buyOffer(context: Context, run: Run, progress: RunProgress, id: number): Granted {
  const offer = shopOffers(run).find((candidate) => candidate.id === id);
  need(offer && leftOf(offer, context, progress) > 0, Text.SOLD_OUT);
  need((progress.counters.level ?? 0) >= offer.warorderlv, Text.NOT_REACHED);
  pay(context, offer.price);
  progress.taken[id] = purchasesOf(offer, context, progress) + 1;
  progress.counters[`day_${id}`] = gameDay(context.now);
  return { row: id, reward: offer.rewards };
}

/** Value of `type` for offers whose limit is per day. */
const RESET_DAILY = 1;

/** How often the player has bought an offer: today if its limit is reset every day, otherwise ever. */
function purchasesOf({ id, type }: Row<'WarOrderShop_1'>, { now }: Context, { taken, counters }: RunProgress): number {
  // Game day of the last purchase.
  const wasBoughtToday = counters[`day_${id}`] >= gameDay(now);
  return type === RESET_DAILY && !wasBoughtToday ? 0 : (taken[id] ?? 0);
}

/** How often an offer can still be bought. */
const leftOf = (offer: Row<'WarOrderShop_1'>, context: Context, progress: RunProgress) =>
  offer.time - purchasesOf(offer, context, progress);
