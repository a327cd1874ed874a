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

/** Several tables of an activity may have the same ids, and not all of them give something. */
function givenBy(activity: ActivityInfo, id: number): string {
  const rows = tablesOf(activity).map((table) => TemplateReader.getTemplateById(table, id) as ActivityRow | undefined);
  const row = rows.find((one) => one?.rewards) ?? rows.find((one) => one?.item);
  return [row?.rewards_hero, row?.rewards ?? row?.item].filter(Boolean).join(',');
}

/** What a row holds, as its operators or its table say: "reward", or "reward|box,box" where the player chooses from boxes. */
export function contentOf(activity: ActivityInfo, id: number): string {
  const { panel, aryGMReplace, temActivityDefine: define } = activity;
  const type = Number(define.type);
  const card = [LIMITRECUIT, HERORECUIT].includes(type) && TemplateReader.getTemplateById(TemplateReader.StarCard, id);
  if (card) return starCardReward(card);
  if (panel === ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK) return ActivityFeedbackLogic.inst.packOf(activity, id);
  if (panel === ACTIVITY_TAB.ACTIVITY_LATELOG) {
    // Ten times the day's row, and one more for the reward of those who have paid.
    const day = TemplateReader.getTemplateById(tablesOf(activity)[0], Math.floor(id / 10)) as ActivityRow | undefined;
    return String((id % 10 ? day?.payRewards : day?.freeRewards) ?? '');
  }
  const text = activity.getGMReward(id)?.rewards ?? givenBy(activity, id);
  if (type === HERORECUIT) return rewardsFor(text);
  return ComFunConfig.formate(text, ...(aryGMReplace.length ? aryGMReplace : [define.itemid]));
}

/** What a row has just given. Some servers tell all of it, others only what the player has chosen. */
export function grantedReward(activity: ActivityInfo, id: number): string {
  const told = activity.tempRewards.get(id) ?? '';
  const [fixed, boxes] = contentOf(activity, id).split('|');
  if (splitList(told).length > splitList(boxes).length) return told;
  return [activity.askedFor(id) || fixed, told].filter(Boolean).join(',');
}
