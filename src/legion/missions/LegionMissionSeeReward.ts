import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { LegionMissionSeeRewardParam } from './missionRecords';

/** Items "type:id:count" whose pictures stand for the normal and the perfect rewards. */
const CHESTS = ['3:30255:1', '3:30258:1'];
const EARNED = 1;

/** Rewards of a mission when some of its cities are done, and when all are. */
export class LegionMissionSeeReward extends QF_Window<'Legion/win_box_infor'> {
  constructor() {
    super('Legion/win_box_infor');
  }

  /** Shows both sets of rewards, or only the normal one if the mission has no perfect one. */
  override onDisplay(record: LegionMissionSeeRewardParam): boolean {
    super.onDisplay(record);
    const list = this.view.getChild('lis_box');
    const rewardSets = [
      [record.normalReward, record.normalState],
      [record.perfectReward, record.perfectState],
    ] as const;
    list.itemRenderer = (index, item: UiOf<'Legion/win_box_infor.lis_box_item'>) => {
      const [rewards, state] = rewardSets[index];
      item.setPage('c_state', state !== EARNED);
      item.setPage('c_type', index);
      ComSlot.setComSlot(item.getChild('com_icon'), CHESTS[index], false).setOnClick(false);
      fillRewards(item.getChild('list_rewards'), rewards);
    };
    list.numItems = record.perfectReward ? rewardSets.length : 1;
    return true;
  }
}
