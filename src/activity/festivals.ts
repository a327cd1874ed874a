import { ActivityDefineType } from '../core/ActivityDefineType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';
import { firstRows, rowById } from './activityRows';
import { getDataByDefineType, getDataByPanelID } from './heldActivities';
import { isStart } from './runningActivities';

const FORTUNES = [20108, 20109, 20110, 20111, 20112];
/** Slots mark rewards with this fourth field as extra. */
const EXTRA = -1;

/**
 * What a festival adds to rewards, ready to be put behind them: ",type:id:count:-1".
 * @param plain without the mark
 */
export function getActivityHolidayWelfare(plain = false): string {
  const activity = getDataByDefineType(ActivityDefineType.HOLIDAYWELFARE);
  if (!activity?.isShow || !isStart(activity.activityId)) return '';
  const extras = splitList(firstRows(activity)[0]?.top);
  return extras.map((extra) => `,${extra.split(':').slice(0, 3).join(':')}${plain ? '' : `:${EXTRA}`}`).join('');
}

/** The five fortunes are there, and their activity runs. */
export function getFortunueFive(): boolean {
  const activity = getDataByPanelID(PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE);
  return !!activity && isStart(activity.activityId) && FORTUNES.every((id) => CharData.getResValue(id) > 0);
}

export function getServerMissionReward(chapter: number): string {
  const activity = getDataByDefineType(ActivityDefineType.SERVER_MISSION);
  return String((activity && rowById(activity, chapter)?.rewards) ?? '');
}
