import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { rewardsFor } from '../recruit/events/callOfHeroes';
import { ActivityFeedbackLogic } from './ActivityFeedbackLogic';
import type { ActivityInfo } from './ActivityInfo';
import { type ActivityRow, tablesOf } from './activityRows';
import { starCardReward } from './starCards';

const { LIMITRECUIT, HERORECUIT } = ActivityDefineType;

/** Reward of a row. Several tables of an activity may contain the same id, some of them without a reward. */
function tableRewardOf(activity: ActivityInfo, id: number): string {
  const rows = tablesOf(activity).map((table) => TemplateReader.getTemplateById(table, id) as ActivityRow | undefined);
  const row = rows.find((one) => one?.rewards) ?? rows.find((one) => one?.item);
  return [row?.rewards_hero, row?.rewards ?? row?.item].filter(Boolean).join(',');
}

/**
 * Reward of a row as defined by the operators or the tables: "reward", or "reward|box,box" if the player can choose a
 * box.
 */
export function contentOf(activity: ActivityInfo, id: number): string {
  const { panel, aryGMReplace, temActivityDefine: define } = activity;
  const type = Number(define.type);
  const card = [LIMITRECUIT, HERORECUIT].includes(type) && TemplateReader.getTemplateById(TemplateReader.StarCard, id);
  if (card) return starCardReward(card);
  if (panel === ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK) return ActivityFeedbackLogic.inst.packOf(activity, id);
  if (panel === ACTIVITY_TAB.ACTIVITY_LATELOG) {
    // The id is ten times the id of the day's row, plus 1 for the paid reward.
    const day = TemplateReader.getTemplateById(tablesOf(activity)[0], Math.floor(id / 10)) as ActivityRow | undefined;
    return String((id % 10 ? day?.payRewards : day?.freeRewards) ?? '');
  }
  const text = activity.getGMReward(id)?.rewards ?? tableRewardOf(activity, id);
  if (type === HERORECUIT) return rewardsFor(text);
  return ComFunConfig.formate(text, ...(aryGMReplace.length ? aryGMReplace : [define.itemid]));
}

/**
 * Reward that the player has just received from a row. Some servers send the whole reward, others only the chosen box.
 */
export function grantedReward(activity: ActivityInfo, id: number): string {
  const sentReward = activity.tempRewards.get(id) ?? '';
  const [fixed, boxes] = contentOf(activity, id).split('|');
  if (splitList(sentReward).length > splitList(boxes).length) return sentReward;
  return [activity.rewardOfClaim(id) || fixed, sentReward].filter(Boolean).join(',');
}
