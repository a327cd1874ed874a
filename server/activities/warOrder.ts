import {
  type LevelRow,
  levelsGained,
  openAwards,
  priceList,
  TASKS_ORDER,
  termsOf,
} from '../../src/activity/warOrder/warOrderRules';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { purchaseCost } from '../../src/core/purchaseCost';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { rowsOf, needRunning, type Run } from './schedule';
import { CLAIMABLE, type Deeds, deedsOf, type Granted, onActivity, OPEN, TAKEN, sendActivityChanges } from './state';
import { countSince } from './steps';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { Deed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, pay, mergeRewards } from '../player/rewards';
import { numberSetting, type Row, setting } from '../core/tables';

const PANEL = PanelManageIdx.ACTIVITY_WARORDER;
const RESET_DAILY = 1;
const levels = (run: Run) => [...rowsOf(run, 'WarOrder_1').values()] as LevelRow[];
const goalOf = (times: unknown) => Number(splitList(times)[0] ?? 1);

function holderOf({ counters, records }: Deeds) {
  return { level: counters.level ?? 0, isBuy: !!counters.isBuy, records };
}

/** Adds experience. It is counted from the beginning of the current level. */
function addExperience(run: Run, { counters }: Deeds, experience: number): void {
  counters.exp = (counters.exp ?? 0) + experience;
  for (;;) {
    const next = levels(run).find(({ warlv }) => warlv === (counters.level ?? 0) + 1);
    if (!next || counters.exp < next.warexp) break;
    counters.exp -= next.warexp;
    counters.level = next.warlv;
  }
}

const isTasksOrder = ({ define }: Run) => define.id === TASKS_ORDER;

function missions(context: Context, run: Run, deeds: Deeds) {
  if (!isTasksOrder(run)) return [];
  return [...rowsOf(run, 'MISSION', 1).values()].map((mission) => {
    const goal = goalOf(mission.times);
    const count = countSince(context, run, deeds, mission.type);
    const status = deeds.taken[mission.id] ? TAKEN : count >= goal ? CLAIMABLE : OPEN;
    return { mission, state: { proc: String(Math.min(count, goal)), totalproc: String(goal), status } };
  });
}

const goods = (run: Run) => (isTasksOrder(run) ? [] : [...rowsOf(run, 'WarOrderShop_1', 1).values()]);

/** How often an offer can still be bought. Some limits are reset every day. */
function leftOf({ id, time, type }: Row<'WarOrderShop_1'>, { now }: Context, { taken, counters }: Deeds): number {
  if (type === RESET_DAILY && !(counters[`day_${id}`] >= gameDay(now))) return time;
  return time - (taken[id] ?? 0);
}

/** War orders without tasks get experience for the points of the daily tasks. */
function countTaskPoints(context: Context, run: Run, deeds: Deeds): void {
  if (isTasksOrder(run)) return;
  const points = countSince(context, run, deeds, Deed.EARNED_POINTS);
  const { counted = 0 } = deeds.counters;
  deeds.counters.counted = points;
  if (points > counted) addExperience(run, deeds, points - counted);
}

onActivity(PANEL, {
  show(context, run, deeds) {
    countTaskPoints(context, run, deeds);
    const { level = 0, exp = 0, isBuy = 0, buyLv = 0 } = deeds.counters;
    const rows = [
      ...missions(context, run, deeds).map(({ mission, state }) => [mission.id, state]),
      ...goods(run).map((offer) => [offer.id, { leftnum: leftOf(offer, context, deeds), status: OPEN }]),
    ];
    return { rows: Object.fromEntries(rows), counters: { level, exp, isBuy, buyLv } };
  },
  /** The war order with tasks pays a reward for each task. All other war orders have a shop in place of tasks. */
  claim(context, run, deeds, id) {
    if (!isTasksOrder(run)) return buyOffer(context, run, deeds, id);
    const found = missions(context, run, deeds).find(({ mission }) => mission.id === id);
    need(found?.state.status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    addExperience(run, deeds, found.mission.active);
    return { row: id, reward: found.mission.rewards };
  },
  owed: (_context, run, deeds) => openAwardsOf(run, deeds).map((award) => rewardOf(run, award)),
  sell(_context, run, deeds, product) {
    const { offers, levelsWithOrder } = termsOf(run.define.id);
    const [plain, withLevels] = offers;
    need([plain, withLevels].includes(product.id) && !deeds.counters.isBuy, Text.BOUGHT);
    const { level = 0 } = deeds.counters;
    const gained = product.id === withLevels ? levelsGained(levels(run), level, numberSetting(levelsWithOrder)) : 0;
    return {
      name: run.plan.name,
      // Refuse the product with levels if the player has already reached the highest level: the cheaper product without
      // levels brings the same.
      closed: product.id === withLevels && !gained ? Text.SOLD_OUT : undefined,
      credit() {
        deeds.counters.isBuy = 1;
        deeds.counters.level = level + gained;
      },
    };
  },
});

const openAwardsOf = (run: Run, deeds: Deeds) => levels(run).flatMap((row) => openAwards(row, holderOf(deeds)));

function rewardOf(run: Run, award: number): string {
  const row = levels(run).find(({ id }) => id === Math.floor(award / 10))!;
  return award % 10 ? row.payrewards : row.freerewards;
}

function buyOffer(context: Context, run: Run, deeds: Deeds, id: number): Granted {
  const offer = goods(run).find((one) => one.id === id);
  need(offer && leftOf(offer, context, deeds) > 0, Text.SOLD_OUT);
  need((deeds.counters.level ?? 0) >= offer.warorderlv, Text.NOT_REACHED);
  pay(context, offer.price);
  const remaining = leftOf(offer, context, deeds) - 1;
  deeds.taken[id] = offer.time - remaining;
  deeds.counters[`day_${id}`] = gameDay(context.now);
  return { row: id, reward: offer.rewards };
}

on('ProtoActivity_ActivityWarOrderGetRewardReq', ({ activityId, awardId }, context) => {
  const run = needRunning(context, activityId, PANEL);
  const deeds = deedsOf(context.player, run);
  const open = openAwardsOf(run, deeds).filter((one) => !awardId || one === awardId);
  need(open.length, Text.NOT_REACHED);
  const rewardStr = mergeRewards(open.map((award) => rewardOf(run, award)));
  deeds.records.push(...open);
  give(context, rewardStr);
  sendActivityChanges(context, run);
  return { rewardStr };
});

on('ProtoActivity_ActivityWarOrderBuyLvReq', ({ activityId, level: count }, context) => {
  const run = needRunning(context, activityId, PANEL);
  const { counters } = deedsOf(context.player, run);
  const terms = termsOf(run.define.id);
  const bought = counters.buyLv ?? 0;
  const top = levels(run).at(-1)!.warlv;
  need(count > 0 && bought + count <= numberSetting(terms.levelsForGold) && (counters.level ?? 0) + count <= top);
  pay(context, `${ITEM}:${GOLD}:${purchaseCost(priceList(setting(terms.prices)), bought, count)}`);
  Object.assign(counters, { buyLv: bought + count, level: (counters.level ?? 0) + count });
  sendActivityChanges(context, run);
  return { activityId };
});
