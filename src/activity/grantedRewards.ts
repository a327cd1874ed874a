import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from './ActivityInfo';
import { tablesOf } from './activityRows';
import { starCardReward } from './starCards';

type RewardRow = Partial<Record<'rewards' | 'freeRewards' | 'payRewards', unknown>>;

function rowOf(activity: ActivityInfo, id: number): RewardRow | undefined {
  return tablesOf(activity)
    .map((table) => TemplateReader.getTemplateById(table, id) as RewardRow | undefined)
    .find(Boolean);
}

/** What a row gives: as it was chosen, as the operators wrote it, or as its table says. */
export function grantedReward(activity: ActivityInfo, rowId: number): string {
  const chosen = activity.tempRewards.get(rowId);
  if (chosen !== undefined) return chosen;
  const card = TemplateReader.getTemplateById(TemplateReader.StarCard, rowId);
  if (card) return starCardReward(card);
  if (activity.panel === ACTIVITY_TAB.ACTIVITY_LATELOG) {
    // Ten times the day's row, and one more for the reward of those who have paid.
    const day = rowOf(activity, Math.floor(rowId / 10));
    return String((rowId % 10 ? day?.payRewards : day?.freeRewards) ?? '');
  }
  const text = String(activity.getGMReward(rowId)?.rewards ?? rowOf(activity, rowId)?.rewards ?? '').split('|')[0];
  return activity.isGM ? ComFunConfig.formate(text, ...activity.aryGMReplace) : text;
}
