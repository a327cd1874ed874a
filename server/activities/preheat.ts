import { dayBuff, isDailyReward } from '../../src/activity/preheatRules';
import { dayOfRun } from '../../src/core/day';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { hasBegun, missionState } from './dayMissions';
import { claimPack, packState, sellPack } from './packs';
import { isRunning, rowsOf, type Run, runOf } from './schedule';
import { CLAIMABLE, type RunProgress, runProgressOf, onActivity, rewardStatus, type Granted } from './state';
import { attributesOf, VIP_LEVEL } from '../player/attributes';
import { onBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { afterEachReply } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { isSeasonOn, seasonRow } from '../core/season';
import { existingRow, type Row, row, setting } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';

// Days before a season: daily rewards, missions, a shop, and a bonus that changes every day

type Mission = Row<'OpenceleMission'>;
const missions = (run: Run) => [...rowsOf(run, 'OpenceleMission').values()];
const offers = (run: Run) => [...rowsOf(run, 'OpenceleShop', 1).values()];
const packOf = ({ id, rechargeid, item }: Row<'OpenceleShop'>) => ({ id, rechargeid, rewards: item });

/** State of a mission or daily reward. Some daily rewards are only for players with a VIP level. */
function stateOf(context: Context, run: Run, progress: RunProgress, mission: Mission) {
  if (!isDailyReward(mission)) return missionState(context, run, progress, mission);
  const hasVipLevel = attributesOf(context.player)[VIP_LEVEL] >= (mission.vip || 0);
  const isClaimable = hasVipLevel && hasBegun(mission, run, context.now);
  return { status: rewardStatus(!!progress.taken[mission.id], isClaimable) };
}

onActivity(PanelManageIdx.ACTIVITY_CROSS_SERVER_TASK, {
  show: (context, run, progress) => ({
    rows: Object.fromEntries([
      ...missions(run).map((mission) => [mission.id, stateOf(context, run, progress, mission)] as const),
      ...offers(run).map((offer) => [offer.id, packState(progress, packOf(offer))] as const),
    ]),
  }),
  result: (context, run) => ({
    missionRecords: Object.fromEntries(
      missions(run)
        .filter((mission) => !isDailyReward(mission))
        .map((mission) => [mission.id, missionState(context, run, runProgressOf(context.player, run), mission)]),
    ),
  }),
  /** Buys an offer of the shop, or claims the reward of a mission or day. */
  claim(context, run, progress, id) {
    const offer = offers(run).find((candidate) => candidate.id === id);
    if (offer) return buyOffer(context, run, progress, offer);
    const mission = missions(run).find((candidate) => candidate.id === id);
    need(mission && stateOf(context, run, progress, mission).status === CLAIMABLE, Text.NOT_REACHED);
    progress.taken[id] = 1;
    return { row: id, reward: mission.rewards };
  },
  sell(context, run, progress, product, [id]) {
    const offer = offers(run).find((candidate) => candidate.id === Number(id));
    need(offer && hasBegun(offer, run, context.now), Text.NOT_REACHED);
    return sellPack(progress, packOf(offer), product);
  },
});

/**
 * Sells an offer for gold or items, or gives a pack that was already paid for with money. `progress` is what the player
 * has bought and done in this `run` of the activity.
 */
function buyOffer(context: Context, run: Run, progress: RunProgress, offer: Row<'OpenceleShop'>): Granted {
  const { id, rechargeid: product, cost, item } = offer;
  const isSoldForMoney = product > 0;
  if (isSoldForMoney) return claimPack(progress, packOf(offer));
  need(hasBegun(offer, run, context.now), Text.NOT_REACHED);
  need(!progress.taken[id], Text.SOLD_OUT);
  pay(context, cost);
  progress.taken[id] = 1;
  return { row: id, reward: item };
}

// The bonuses of the day or season, which strengthen the heroes of all players

/** Plan of the activity that contains the bonus of the day. */
const BONUS_PLAN = 83;
const BONUS_SLICE = 'bonusOfDay';
/** Ids of the bonuses, such as "2003,2006". Older worlds hold a single id as a number. */
const noBonus = (): { buff: string | number } => ({ buff: 0 });

/** Ids of the bonuses that all players have now: before a season one for each day, then those of the season. */
function currentBonuses(context: Context): string | number {
  const run = runOf(context, existingRow('ACTIVITY_PLAN', BONUS_PLAN));
  const isBeforeSeason = run && isRunning(run, context.now);
  if (isBeforeSeason) return dayBuff(setting(Setting.BONUS_OF_DAY), dayOfRun(run.start, context.now) - 1);
  return isSeasonOn(context.server) ? seasonRow(context.server).buff : 0;
}

onBonus('heroes', (player) =>
  splitList(player.look(BONUS_SLICE, noBonus).buff)
    .map((id) => row('HBUFF', id)?.prop)
    .filter(Boolean)
    .join(','),
);

afterEachReply((context) => {
  const buff = currentBonuses(context);
  if (context.player.look(BONUS_SLICE, noBonus).buff === buff) return;
  context.player.slice(BONUS_SLICE, noBonus).buff = buff;
  sendHeroProps(context, Object.values(heroesOf(context.player)));
});
