import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { mergeRewards } from '../core/mergeRewards';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { rewardsFor } from '../recruit/events/callOfHeroes';
import { ActivityFeedbackLogic } from './ActivityFeedbackLogic';
import type { ActivityInfo } from './ActivityInfo';
import { type ActivityRow, tablesOf, rowById } from './activityRows';
import { starCardReward } from './starCards';

const { LIMITRECUIT, HERORECUIT } = ActivityDefineType;

/** Reward of a row. Several tables of an activity may contain the same id, some of them without a reward. */
function tableRewardOf(activity: ActivityInfo, id: number): string {
  const rows = tablesOf(activity).map((table) => TemplateReader.getTemplateById(table, id) as ActivityRow | undefined);
  const rowWithReward = rows.find((row) => row?.rewards) ?? rows.find((row) => row?.item);
  return [rowWithReward?.rewards_hero, rowWithReward?.rewards ?? rowWithReward?.item].filter(Boolean).join(',');
}

/**
 * What an activity gives for an id, which names a row of its table or another award: "reward", or "reward|box,box" if
 * the player can choose a box.
 */
export function contentOf(activity: ActivityInfo, id: number): string {
  // Star cards are not in the table of the activity.
  const starCard = starCardOf(activity, id);
  if (starCard) return starCardReward(starCard);
  switch (activity.panel) {
    // The contents of these packs change during the activity.
    case ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK:
      return ActivityFeedbackLogic.inst.packOf(activity, id);
    // Each day has a free and a paid reward, with an id for each.
    case ACTIVITY_TAB.ACTIVITY_LATELOG:
      return dayReward(activity, id);
    default: {
      // The operators can replace the reward that is in the table.
      const operatorsReward = activity.getGMReward(id)?.rewards;
      return fillPlaceholders(activity, operatorsReward ?? tableRewardOf(activity, id));
    }
  }
}

/** The star card with this id, if the activity is a recruitment event: only these events give star cards. */
function starCardOf({ temActivityDefine: define }: ActivityInfo, id: number) {
  const isRecruitment = [LIMITRECUIT, HERORECUIT].includes(Number(define.type));
  return isRecruitment ? TemplateReader.getTemplateById(TemplateReader.StarCard, id) : undefined;
}

/**
 * Fills the placeholders in a reward. In a hero recruitment event, they mean items of the featured hero. In other
 * activities, they mean what the operators feature, or else the activity's own item.
 */
function fillPlaceholders({ aryGMReplace: featured, temActivityDefine: define }: ActivityInfo, reward: string): string {
  if (Number(define.type) === HERORECUIT) return rewardsFor(reward);
  return ComFunConfig.formate(reward, ...(featured.length ? featured : [define.itemid]));
}

/** Reward for logging in on a day. `awardId` is ten times the id of the day's row, plus 1 for the paid reward. */
function dayReward(activity: ActivityInfo, awardId: number): string {
  const day = rowById(activity, Math.floor(awardId / 10));
  const isPaid = awardId % 10 !== 0;
  return String((isPaid ? day?.payRewards : day?.freeRewards) ?? '');
}

/** The reward that the player has requested last from each activity. */
const lastClaims = new WeakMap<ActivityInfo, { award: string; reward: string }>();

/**
 * Remembers the requested reward until the reply arrives. The row alone does not show how often it was claimed, or which
 * of its rewards the player has chosen.
 */
export function rememberClaim(activity: ActivityInfo, award: number, reward: string, count: number): void {
  const allRewards = mergeRewards(Array.from({ length: count }, () => reward));
  lastClaims.set(activity, { award: String(award), reward: allRewards });
}

/**
 * Reward that the player has just received from a row. Some servers send the whole reward, others only the chosen box.
 */
export function grantedReward(activity: ActivityInfo, id: number): string {
  const sentReward = activity.tempRewards.get(id) ?? '';
  const [fixedReward, boxes] = contentOf(activity, id).split('|');
  const isWholeReward = splitList(sentReward).length > splitList(boxes).length;
  if (isWholeReward) return sentReward;
  // Award ids begin with the row id: award 1005 claims row 1 five times.
  const lastClaim = lastClaims.get(activity);
  const claimedReward = lastClaim?.award.startsWith(String(id)) && lastClaim.reward;
  return [claimedReward || fixedReward, sentReward].filter(Boolean).join(',');
}
