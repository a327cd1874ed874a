import { ActivityDefineType } from '../core/ActivityDefineType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';
import { firstRows, rowById } from './activityRows';
import { getDataByDefineType, getDataByPanelID } from './heldActivities';
import { isStart } from './runningActivities';

const FORTUNE_CARD_IDS = [20108, 20109, 20110, 20111, 20112];
/** Fourth field of a reward text, "type:id:count:-1": the reward's icon is then marked as an extra. */
const EXTRA = -1;

/**
 * Extra rewards during a festival, as text that can be appended to other rewards: ",type:id:count:-1".
 * @param plain leaves out the fourth field, which marks a reward as extra
 */
export function getActivityHolidayWelfare(plain = false): string {
  const activity = getDataByDefineType(ActivityDefineType.HOLIDAYWELFARE);
  if (!activity?.isShow || !isStart(activity.activityId)) return '';
  const extraRewards = splitList(firstRows(activity)[0]?.top);
  return extraRewards
    .map((extra) => {
      const reward = extra.split(':').slice(0, 3).join(':');
      return plain ? `,${reward}` : `,${reward}:${EXTRA}`;
    })
    .join('');
}

/**
 * Whether the player owns all five fortune cards (items that are combined into a reward) while their activity is
 * running.
 */
export function getFortunueFive(): boolean {
  const activity = getDataByPanelID(PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE);
  return !!activity && isStart(activity.activityId) && FORTUNE_CARD_IDS.every((id) => CharData.getResValue(id) > 0);
}

/** Extra reward for a chapter of the server missions while their activity is running. */
export function getServerMissionReward(chapter: number): string {
  const activity = getDataByDefineType(ActivityDefineType.SERVER_MISSION);
  return String((activity && rowById(activity, chapter)?.rewards) ?? '');
}
