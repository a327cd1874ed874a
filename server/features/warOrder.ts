/*
 * Runs an activity in which missions bring experience, experience brings levels, and levels open
 * free and paid awards. Its state is in the `counters`, `taken` and `records` of the player's
 * deeds. Claimed missions, the sale of the order and levels bought for gold all raise
 * `counters.level`, which the award handler reads through `holder`.
 */
import { type LevelRow, levelPrice, openAwards, priceList } from '../../src/activity/warOrder/warOrderRules';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { rowsOf, running, type Run } from '../activities/schedule';
import { CLAIMABLE, type Deeds, deedsOf, onActivity, OPEN, TAKEN, tellChanges } from '../activities/state';
import { since } from '../activities/steps';
import { GOLD } from '../attributes';
import type { Context } from '../Context';
import { on } from '../handlers';
import { need } from '../Refusal';
import { give, ITEM, pay, together } from '../rewards';
import { numberSetting, setting } from '../tables';

const PANEL = PanelManageIdx.ACTIVITY_WARORDER;
/**
 * Other code takes the last row as the highest level, so the rows must come in rising order of
 * `warlv`.
 */
const levels = (run: Run) => [...rowsOf(run, 'WarOrder_1').values()] as LevelRow[];
const goalOf = (times: unknown) => Number(splitList(times)[0] ?? 1);

function holder({ counters, records }: Deeds) {
  return { level: counters.level ?? 0, isBuy: !!counters.isBuy, records };
}

/** Experience counts within the level. */
function gain(run: Run, { counters }: Deeds, experience: number): void {
  counters.exp = (counters.exp ?? 0) + experience;
  for (;;) {
    // One gain can bring several levels. With 80 saved, 150 more and steps of 100 and 120, the 230
    // falls to 130 and then to 10. After the last level no row is found, and further experience
    // just adds up.
    const next = levels(run).find(({ warlv }) => warlv === (counters.level ?? 0) + 1);
    if (!next || counters.exp < next.warexp) break;
    counters.exp -= next.warexp;
    counters.level = next.warlv;
  }
}

function missions(context: Context, run: Run, deeds: Deeds) {
  return [...rowsOf(run, 'MISSION', 1).values()].map((mission) => {
    const [goal, count] = [goalOf(mission.times), since(context, run, deeds, mission.type)];
    // `taken` is asked first, because the count can still meet the goal after the claim.
    const status = deeds.taken[mission.id] ? TAKEN : count >= goal ? CLAIMABLE : OPEN;
    return { mission, state: { proc: String(Math.min(count, goal)), totalproc: String(goal), status } };
  });
}

onActivity(PANEL, {
  show: (context, run, deeds) => ({
    rows: Object.fromEntries(missions(context, run, deeds).map(({ mission, state }) => [mission.id, state])),
    counters: {
      level: deeds.counters.level ?? 0,
      exp: deeds.counters.exp ?? 0,
      isBuy: deeds.counters.isBuy ?? 0,
      buyLv: deeds.counters.buyLv ?? 0,
    },
  }),
  /** Its tasks bring experience. */
  claim(context, run, deeds, id) {
    const found = missions(context, run, deeds).find(({ mission }) => mission.id === id);
    // An unknown id finds no mission and fails here too.
    need(found?.state.status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    gain(run, deeds, found.mission.active);
    return { row: id, reward: found.mission.rewards };
  },
  sell(_context, run, deeds, product) {
    const { RECHARGE_ID_2130098: plain, RECHARGE_ID_2130128: withLevels } = GameDataConfig;
    // Both products set the same `isBuy`, so whoever has one cannot buy the other.
    need([plain, withLevels].includes(product.id) && !deeds.counters.isBuy, Text.BOUGHT);
    return {
      name: run.plan.name,
      credit() {
        deeds.counters.isBuy = 1;
        const top = levels(run).at(-1)!.warlv;
        // The added levels stop at the top one and leave `exp` as it is.
        if (product.id === withLevels)
          deeds.counters.level = Math.min((deeds.counters.level ?? 0) + numberSetting(Setting.LEVELS_WITH_ORDER), top);
      },
    };
  },
});

on('ProtoActivity_ActivityWarOrderGetRewardReq', ({ activityId, awardId }, context) => {
  const run = running(context, activityId, PANEL);
  const deeds = deedsOf(context.player, run);
  const rows = levels(run);
  // Without an `awardId` all open awards are claimed at once.
  const open = rows.flatMap((row) => openAwards(row, holder(deeds))).filter((one) => !awardId || one === awardId);
  need(open.length, Text.NOT_REACHED);
  const rewardOf = (award: number) => {
    // An award's id is its row's id times ten plus a digit: 120 is the free reward of row 12, 121
    // the paid one.
    const row = rows.find(({ id }) => id === Math.floor(award / 10))!;
    return award % 10 ? row.payrewards : row.freerewards;
  };
  const rewardStr = together(open.map(rewardOf));
  // `holder` passes these records to `openAwards` on the next request, so each claimed award must
  // be noted here.
  deeds.records.push(...open);
  give(context, rewardStr);
  tellChanges(context, run);
  return { rewardStr };
});

on('ProtoActivity_ActivityWarOrderBuyLvReq', ({ activityId, level: count }, context) => {
  const run = running(context, activityId, PANEL);
  const { counters } = deedsOf(context.player, run);
  const bought = counters.buyLv ?? 0;
  const top = levels(run).at(-1)!.warlv;
  // Two limits apply: the levels bought for gold in this run, and the top level. With 3 bought and
  // a limit of 5, two more are possible if the top leaves room.
  need(count > 0 && bought + count <= numberSetting(Setting.LEVELS_FOR_GOLD) && (counters.level ?? 0) + count <= top);
  // The price depends on the levels bought before, not on the level reached.
  pay(context, `${ITEM}:${GOLD}:${levelPrice(priceList(setting(Setting.LEVEL_PRICES)), bought, count)}`);
  Object.assign(counters, { buyLv: bought + count, level: (counters.level ?? 0) + count });
  tellChanges(context, run);
  return { activityId };
});
